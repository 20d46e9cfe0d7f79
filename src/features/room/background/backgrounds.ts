import { computed, signal } from '@preact/signals';
import { shrinkIfNeeded } from '#core/files/shrink';
import { sendFile } from '#core/files/upload';
import { logWarn } from '#core/log';
import { isAnswerLost, ServiceError, unaryCall } from '#core/rpc';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { type ChannelBackground, type GetChannelBackgroundResp, PriceType } from '#proto/topic_channel/background_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Ground } from '../ground/ground';

/** So many days for so many coins */
export interface Offer {
  days: bigint;
  price: bigint;
}

/** Pictures that are on their way to the service, or there and not known to be paid: tried again, each is the same purchase. */
const sentPictures = new Map<string, Promise<string>>();

/** The pictures that can lie behind a room: those for everybody, and those that somebody has paid for. */
export function createBackgrounds({ id: channelId, info }: Pick<Ground, 'id' | 'info'>) {
  const answer = signal<GetChannelBackgroundResp | undefined>(undefined);
  const picked = signal<ChannelBackground | undefined>(undefined);
  const basic = computed(() => answer.value?.backgroundList ?? []);
  const own = computed(() => answer.value?.customBackground?.backgroundList ?? []);
  const current = computed(() => [...basic.value, ...own.value].find(({ selected }) => selected));
  const offers = (type: PriceType): Offer[] =>
    answer.peek()?.customBackground?.priceList.filter(({ priceType }) => priceType === type) ?? [];

  async function load(): Promise<void> {
    const request = { channelId, tabId: info.tabId.peek() };
    answer.value = await unaryCall(TopicChannel.method.getChannelBackground, request, { silent: true });
    picked.value = current.peek();
  }

  /** What is paid is paid: nobody shall take a list that didn't come for a payment that failed, and pay again. */
  const loadPaid = () => load().catch((error) => logWarn('channel_background', 'the list is as it was', error));

  async function sendPicture(picture: File): Promise<string> {
    const file = await shrinkIfNeeded(picture);
    const { uploadUrl, objectKey } = await unaryCall(TopicChannel.method.customChannelBackgroundUploadUrl, { channelId });
    await sendFile(file, uploadUrl, { retries: 4 });
    return objectKey;
  }

  return {
    /** Rooms for a game outside have the game's picture, and no choice. */
    isPossible: computed(() => answer.value?.enableSetting ?? false),
    /** Where more can be bought */
    store: computed(() => (answer.value?.displayMall ? answer.value.mallLink : '')),
    isLoaded: computed(() => answer.value !== undefined),
    basic,
    own,
    /** What the person looks at; the room has it once it is saved. */
    picked,
    isChanged: computed(() => picked.value !== undefined && picked.value !== current.value),
    load,
    toBuy: () => offers(PriceType.PRICE_TYPE_BUY),
    toRenew: () => offers(PriceType.PRICE_TYPE_RENEW),
    async save(): Promise<void> {
      const { decorationId, bgId } = picked.peek() ?? {};
      const request = { channelId, tabId: info.tabId.peek(), decorationId, bgId };
      info.background.value = (await unaryCall(TopicChannel.method.setChannelBackground, request)).imgUrl;
    },
    /** Sends a picture and pays for it. */
    async buy(picture: File, { days, price }: Offer): Promise<void> {
      const name = [currentUserId.peek(), channelId, picture.name, picture.size, picture.lastModified].join();
      const sending = sentPictures.get(name) ?? sendPicture(picture);
      sentPictures.set(name, sending);
      try {
        const imgUrl = await sending;
        await unaryCall(TopicChannel.method.payChannelBackground, { channelId, imgUrl, days, price }, { once: true });
        sentPictures.delete(name);
      } catch (error) {
        if (!(error instanceof ServiceError && isAnswerLost(error))) sentPictures.delete(name);
        throw error;
      }
      const before = own.peek();
      await loadPaid();
      if (own.peek() !== before) [picked.value] = own.peek();
    },
    async renew({ bgId }: ChannelBackground, { days, price }: Offer): Promise<void> {
      await unaryCall(TopicChannel.method.payChannelBackground, { channelId, bgId, days, price }, { once: true });
      await loadPaid();
    },
  };
}

export type Backgrounds = ReturnType<typeof createBackgrounds>;

const DAY = 86_400;
const HOUR = 3_600;

/** For how long a picture stays: "3 days", "5 hours", "20 min". */
export function timeLeft(end: bigint, now = correctedNow()): string {
  const left = Number(end) - Math.floor(now / 1000);
  if (left >= DAY) return lookupMessage('channel_bg_custom_remain_time_day', { day: Math.ceil(left / DAY) });
  if (left < HOUR) return lookupMessage('channel_bg_custom_remain_time_min', { min: Math.max(0, Math.ceil(left / 60)) });
  return lookupMessage('channel_bg_custom_remain_time_hour', { hour: Math.ceil(left / HOUR) });
}
