import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { type ReadonlySignal, signal } from '@preact/signals';
import { shrinkIfNeeded } from '#core/files/shrink';
import { sendFile } from '#core/files/upload';
import { logWarn } from '#core/log';
import { mentionTag, parseMentions } from '#core/mentions';
import { fitIntoChat } from '#core/roomPictures';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type PictureSize, readPictureSize } from '#platform/pictureFiles';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelImMessageSchema, EmojiType } from '#proto/channel/chat_pb';
import { SenderSchema } from '#proto/channel/sender_pb';
import { ResType } from '#proto/core/enums_pb';
import type { Sticker } from '#proto/emoji/emoji_pb';
import type { Ground } from './ground';
import type { MessageList } from './messageList';

type Content = NonNullable<MessageInitShape<typeof ChannelImMessageSchema>['content']>;

const CLIENT_ID = 'mmkv_key_message_client_id';

function nextClientId(): bigint {
  const id = preferenceStore.get(CLIENT_ID, 1);
  preferenceStore.set(CLIENT_ID, id + 1);
  return BigInt(id);
}

const WIDEST = 120;
const STICKER_SIDE = 140;
const AGAIN_SIDE = 150;

/** A text above a picture, which everybody reads in their own language */
const titleOf = (key?: PlainMessageKey) => key && { namespace: 'messenger', id: key, defaultValue: lookupMessage(key) };

/** What a chat can show of a sticker: the moving picture, or the still one of an animation that takes a player. */
function pictureOf({ resType, staticImageUrl, dynamicImageUrl }: Sticker): string {
  const isAnimation = resType === ResType.SR_LOTTIE || /\.(zip|json)(\?|$)/i.test(dynamicImageUrl);
  return (isAnimation && staticImageUrl) || dynamicImageUrl || staticImageUrl;
}

/** The size in which the chat shows a picture. */
async function shownSize(file: File): Promise<PictureSize> {
  const { width, height } = await readPictureSize(file);
  return fitIntoChat(width > WIDEST ? { width: WIDEST, height: Math.floor((height * WIDEST) / width) } : { width, height });
}

type Needed = 'id' | 'joined' | 'roles' | 'scope';

/** What the person says in a room. */
export function createSending(
  { id: channelId, joined, roles, scope }: Pick<Ground, Needed>,
  list: Pick<MessageList, 'add' | 'markFailed'>,
) {
  /** The name that the room knows the person by. */
  const myName = joined.peek().enterEvent?.username ?? '';
  const previews = new Map<bigint, string>();
  const spoken = signal(0);
  const greeted = signal<ReadonlySet<bigint>>(new Set());

  const send = (content: Content, extra: { cliMsgId?: bigint; msgChecksum?: Uint8Array } = {}) =>
    unaryCall(Channel.method.sendImMessage, { channelId, message: { content, ...extra } }, { signal: scope.signal, once: true });

  /** What could not be sent, and the number that it keeps: it may have been said all the same. */
  const unsent = new Map<string, bigint>();

  /** Says something once, also when it is sent again after a failure. The same words sent twice are said twice. */
  async function say(content: Content): Promise<void> {
    spoken.value = spoken.peek() + 1;
    const words = JSON.stringify(content);
    const cliMsgId = unsent.get(words) ?? nextClientId();
    unsent.delete(words);
    try {
      await send(content, { cliMsgId });
    } catch (error) {
      unsent.set(words, cliMsgId);
      throw error;
    }
  }

  /** Shows the message at once, and marks it when it can't be sent. */
  async function sendWithPreview(preview: Content, finish: () => Promise<Content>): Promise<void> {
    spoken.value = spoken.peek() + 1;
    const clientId = nextClientId();
    const checksum = new TextEncoder().encode(`${channelId} ${clientId} ${currentUserId.peek()}`);
    const { content } = create(ChannelImMessageSchema, { content: preview });
    if (!content.case || content.case === 'flyText' || content.case === 'localizableHtmlStringV2') return;
    const { gender, numerical, vipLevel, medals: medalListV2 } = joined.peek().enterEvent ?? {};
    const sender = create(SenderSchema, { uid: currentUserId.peek(), nickname: myName, gender, numerical, vipLevel, medalListV2 });
    if (content.case === 'image') previews.set(clientId, content.value.image);
    list.add({ content, sender, role: roles.mine.peek(), clientId, checksum, state: 'sending' });
    try {
      await send(await finish(), { cliMsgId: clientId, msgChecksum: checksum });
    } catch (error) {
      logWarn('channel_live_manager', 'send msg fail', error);
      list.markFailed(clientId);
      throw error;
    }
  }

  return {
    myName,
    /** How often the person has said something here */
    spoken: spoken as ReadonlySignal<number>,
    /** Sends a text, to somebody by name when it mentions them. `flying` lets it cross the screen. */
    async sendText(text: string, { flying = false } = {}): Promise<void> {
      const mention = parseMentions(text).find((piece) => typeof piece !== 'string');
      if (typeof mention === 'object') {
        await say({ case: 'atText', value: { message: text, atUid: String(mention.uid), atNickname: mention.name } });
      } else {
        await say({ case: flying ? 'flyText' : 'text', value: { message: text } });
      }
    },
    greeted,
    /** Greets somebody who has never been in a room before, once. */
    async greet(uid: bigint, name: string, greeting: string): Promise<void> {
      if (greeted.peek().has(uid)) return;
      greeted.value = new Set(greeted.peek()).add(uid);
      const message = `${mentionTag(uid, name)} ${greeting}`;
      try {
        await say({ case: 'atText', value: { message, atUid: String(uid), atNickname: name } });
      } catch (error) {
        greeted.value = new Set([...greeted.peek()].filter((known) => known !== uid));
        throw error;
      }
    },
    /** Tells the others how to find one in the game outside: by a name or number, or by the code of a team or a link into it. */
    tellCode: (kind: 'gameId' | 'teamCode' | 'teamLink', text: string) =>
      say(kind === 'teamLink' ? { case: kind, value: { teamLink: text } } : { case: kind, value: { copyString: text } }),
    /** Throws a die or shows a hand of rock, paper, scissors, for all to see. */
    play: (game: 'dice' | 'hands') => {
      const [imageId, results] = game === 'dice' ? ['1', 6] : ['2', 3];
      return say({ case: 'gifEmoji', value: { imageId, randomValue: Math.floor(Math.random() * results), needPlay: true } });
    },
    async sendSticker(sticker: Sticker, height = 1): Promise<void> {
      const picture = pictureOf(sticker);
      const { staticImageUrl } = sticker;
      const addresses = { thumbnailUrl: picture, detailImageUrl: picture, rawImageUrl: picture, staticImageUrl };
      const value = {
        ...addresses,
        emojiType: sticker.resType === ResType.SR_GIF ? EmojiType.EMOJI_GIPHY : EmojiType.EMOJI_STICKER_OFFICIAL,
        width: STICKER_SIDE,
        height: Math.round(STICKER_SIDE * height),
      };
      await sendWithPreview({ case: 'powerEmoji', value }, async () => ({ case: 'powerEmoji', value }));
    },
    /** An own picture as it is on this device, until it has come back. */
    previewOf: (clientId = 0n) => previews.get(clientId),
    /** `heading` is the key of a text above it, which everybody reads in their own language. */
    async sendPicture(file: File, heading?: PlainMessageKey): Promise<string> {
      let address = '';
      const { width, height } = await shownSize(file).catch(() => ({ width: 0, height: 0 }));
      const preview = URL.createObjectURL(file);
      scope.own(() => URL.revokeObjectURL(preview));
      const title = titleOf(heading);
      await sendWithPreview({ case: 'image', value: { image: preview, extraImage: preview, width, height, title } }, async () => {
        const picture = await shrinkIfNeeded(file);
        const imageSuffix = picture.type.replace('image/', '');
        const place = await unaryCall(Channel.method.applyUploadImImage, {
          channelId,
          imageSuffix,
          extraSize: { side: { case: 'width', value: WIDEST } },
        });
        await sendFile(picture, place.uploadUrl, { signal: scope.signal });
        address = place.downUrl;
        return { case: 'image', value: { image: address, extraImage: place.extraUrl, width, height, title } };
      });
      return address;
    },
    /** Shows a picture again that was sent before. */
    async sendPictureAgain(address: string, heading?: PlainMessageKey): Promise<void> {
      const [width, height] = [AGAIN_SIDE, AGAIN_SIDE];
      const value = { image: address, extraImage: address, width, height, title: titleOf(heading) };
      await sendWithPreview({ case: 'image', value }, async () => ({ case: 'image', value }));
    },
  };
}
