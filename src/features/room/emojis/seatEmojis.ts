import type { MessageInitShape } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelImMessageSchema } from '#proto/channel/chat_pb';
import { MicEmojiType, ResType } from '#proto/core/enums_pb';
import { Emoji, type Sticker, StickerListScene, type StickerListV2Group } from '#proto/emoji/emoji_pb';
import type { PictureName } from '#ui/pictures/names';
import type { Ground } from '../ground/ground';

/** Their pictures are many, so they come with the first emoji. */
const catalogue = () => import('./catalogue');

const STILL_MS = 2000;
const STICKER_MS = 3000;

/** What an emoji looks like while it plays. An animation tells itself when it has ended. */
type Look =
  | { kind: 'still' | 'moving'; picture: PictureName; lengthMs: number }
  | { kind: 'sticker'; address: string; isAnimation: boolean; lengthMs: number }
  | { kind: 'animation'; address: string };

export type SeatEmoji = Look & {
  /** Tells one playing from the next. */
  readonly key: number;
};

/**
 * The emojis that play over people's seats. Each starts at once, in the place of the person's one before. Stickers are
 * larger, and the whole room watches them one after another.
 */
export function createSeatEmojis({ id: channelId, info, on, scope, seats }: Pick<Ground, 'id' | 'info' | 'on' | 'scope' | 'seats'>) {
  const playing = signal<ReadonlyMap<bigint, SeatEmoji>>(new Map());
  const offered = computed(() => info.more.value?.additionalChannelFeature?.micStickerConfig);
  const packs = signal<readonly StickerListV2Group[]>([]);
  let count = 0;

  function put(uid: bigint, emoji: SeatEmoji | undefined) {
    const next = new Map(playing.peek());
    if (emoji) next.set(uid, emoji);
    else next.delete(uid);
    playing.value = next;
  }
  /** The emoji has ended, unless a newer one has taken its place. */
  function end(uid: bigint, { key }: SeatEmoji) {
    if (playing.peek().get(uid)?.key === key) put(uid, undefined);
  }
  function play(uid: bigint, look: Look | undefined) {
    if (!uid || !look) return;
    const emoji = { ...look, key: ++count };
    put(uid, emoji);
    if (look.kind !== 'animation') setScopedTimeout(scope, () => end(uid, emoji), look.lengthMs);
  }

  async function playStill(uid: bigint, id: string) {
    const picture = (await catalogue()).stillPicture(id);
    play(uid, picture && { kind: 'still', picture, lengthMs: STILL_MS });
  }
  async function playMoving(uid: bigint, id: string) {
    const { movingPicture, isDownloaded } = await catalogue();
    const own = movingPicture(id);
    if (own) return play(uid, { kind: 'moving', picture: own.film, lengthMs: own.lengthMs });
    const address = isDownloaded(id) && offered.peek()?.micStickerInfoList.find((one) => one.id === id)?.url;
    play(uid, address ? { kind: 'animation', address } : undefined);
  }

  let fetching: Promise<void> | undefined;
  function loadPacks(): Promise<void> {
    fetching ??= unaryCall(
      Emoji.method.batchGetStickerListByFeatures,
      { types: [MicEmojiType.TYPE_MAGIC], scene: StickerListScene.STICKER_LIST_SCENE_MIC_MAGIC },
      { silent: true, signal: scope.signal },
    ).then(
      ({ features }) => {
        packs.value = features.flatMap(({ group }) => group);
      },
      (error) => {
        fetching = undefined;
        if (!scope.ended) logWarn('micEmoji', 'no stickers for seats', error);
      },
    );
    return fetching;
  }

  let waiting: { uid: bigint; id: string }[] = [];
  let shown: bigint | undefined;
  async function playNext() {
    if (shown !== undefined || !waiting.length) return;
    const [{ uid, id }, ...rest] = waiting as [(typeof waiting)[number], ...typeof waiting];
    waiting = rest;
    shown = uid;
    await loadPacks();
    if (scope.ended) return;
    const isSeated = seats.all.peek().some(({ micUid }) => micUid === uid);
    const sticker =
      isSeated && packs.peek().flatMap(({ stickerList }) => stickerList.find(({ stickerId }) => String(stickerId) === id) ?? [])[0];
    if (sticker) {
      const { dynamicImageUrl: address, resType } = sticker;
      play(uid, { kind: 'sticker', address, isAnimation: resType === ResType.SR_LOTTIE, lengthMs: STICKER_MS });
    }
    setScopedTimeout(
      scope,
      () => {
        shown = undefined;
        void playNext();
      },
      sticker ? STICKER_MS : 0,
    );
  }

  on('channelImMessage', ({ sender, message }) => {
    const { uid = 0n } = sender ?? {};
    const { content } = message ?? {};
    if (content?.case === 'genericMicEmoji') void playStill(uid, content.value.emojiId);
    if (content?.case !== 'micEmoji') return;
    const { type, emojiId: id } = content.value;
    if (type !== MicEmojiType.TYPE_MAGIC) return void playMoving(uid, id);
    waiting.push({ uid, id });
    void playNext();
  });

  const send = (content: MessageInitShape<typeof ChannelImMessageSchema>['content']) =>
    unaryCall(Channel.method.sendImMessage, { channelId, message: { content } }, { signal: scope.signal });
  const sendFromSeat = (value: { emojiId: string; type?: MicEmojiType; resType?: ResType }) =>
    send({ case: 'micEmoji', value: { ...value, micId: seats.mine.peek()?.micId } });

  return {
    playing,
    end,
    /** Lets an animation play over somebody on this screen alone. */
    celebrate: (uid: bigint, address: string) => play(uid, { kind: 'animation', address }),
    /** The emojis that the service offers for seats here. */
    offered,
    packs,
    loadPacks,
    /** Lets a still emoji play over oneself, for all to see. */
    sendStill: (emojiId: string) => send({ case: 'genericMicEmoji', value: { emojiId } }),
    sendMoving: (emojiId: string) => sendFromSeat({ emojiId }),
    sendSticker: ({ stickerId, resType }: Sticker) => sendFromSeat({ emojiId: String(stickerId), type: MicEmojiType.TYPE_MAGIC, resType }),
    /** The own last sticker is still to be seen. */
    isMineOnShow: () => [shown, ...waiting.map(({ uid }) => uid)].includes(currentUserId.peek()),
  };
}
