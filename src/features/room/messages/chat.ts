import { create, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { anyUnpack } from '@bufbuild/protobuf/wkt';
import { computed, signal, untracked } from '@preact/signals';
import { shrinkIfNeeded } from '#core/files/shrink';
import { ossUploadFile } from '#core/files/upload';
import { logWarn } from '#core/log';
import { mentionTag, parseMentions } from '#core/mentions';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import type { RoomGame } from '#features/games/roomGame';
import { vipState } from '#features/profile/standing/vip';
import { type PictureSize, readPictureSize } from '#platform/pictureFiles';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelImMessageSchema, EmojiType } from '#proto/channel/chat_pb';
import type { QuickJoinChannelResp } from '#proto/channel/joining_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { type ChannelImMessageNotify, ChannelImMessageNotifySchema } from '#proto/channel/room_events_pb';
import { SenderSchema } from '#proto/channel/sender_pb';
import { CloseToTalk, MicMode, ResType } from '#proto/core/enums_pb';
import type { Sticker } from '#proto/emoji/emoji_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Beat } from '../beat';
import type { Roles } from '../roles/roles';
import type { OnRoomEvent } from '../roomEvents';
import type { RoomInfo } from '../roomInfo';
import type { Draw } from '../seats/draw';
import { type ChannelMessage, convertImMessage, type Notice } from './message';
import { createMessageList } from './messageList';
import { takeVipNotice } from './vipNotice';

interface Surroundings {
  on: OnRoomEvent;
  beat: Beat;
  scope: Scope;
  roles: Roles;
  info: RoomInfo;
  /** How the person came in. */
  joined: QuickJoinChannelResp;
  draw: Draw;
  game: Pick<RoomGame, 'isChatClosed'>;
}

type Content = NonNullable<MessageInitShape<typeof ChannelImMessageSchema>['content']>;

const CLIENT_ID = 'mmkv_key_message_client_id';

function nextClientId(): bigint {
  const id = preferenceStore.get(CLIENT_ID, 1);
  preferenceStore.set(CLIENT_ID, id + 1);
  return BigInt(id);
}

/** As many as the service keeps. */
const MOST_KEPT = 200;
const keyOf = (message: ChannelImMessageNotify) => String.fromCharCode(...toBinary(ChannelImMessageNotifySchema, message));

/** Not for the list: the seats and the top of the room show these. */
const shownElsewhere = ['micEmoji', 'genericMicEmoji', 'topicContent'];
function isLine({ message }: ChannelImMessageNotify): boolean {
  const { content } = message ?? {};
  if (content?.case === 'gangupBooking') return content.value.step.case !== 'invite';
  return !shownElsewhere.includes(content?.case ?? '');
}

const WIDEST = 120;
const STICKER_SIDE = 140;

/** What a chat can show of a sticker: the moving picture, or the still one of an animation that takes a player. */
function pictureOf({ resType, staticImageUrl, dynamicImageUrl }: Sticker): string {
  const isAnimation = resType === ResType.SR_LOTTIE || /\.(zip|json)(\?|$)/i.test(dynamicImageUrl);
  return (isAnimation && staticImageUrl) || dynamicImageUrl || staticImageUrl;
}

/** The size in which the chat shows a picture. */
async function shownSize(file: File): Promise<PictureSize> {
  const { width, height } = await readPictureSize(file);
  return width > WIDEST ? { width: WIDEST, height: Math.floor((height * WIDEST) / width) } : { width, height };
}

/** The public chat of one room: what everybody writes, and what the room tells about itself. */
export function createChat(channelId: bigint, { on, beat, scope, roles, info, joined, draw, game }: Surroundings) {
  const list = createMessageList(beat);
  /** The name that the room knows the person by. */
  const myName = joined.enterEvent?.username ?? '';
  const mayGreet = joined.enterEvent?.enterWelcome?.welcomeUser ?? false;
  const previews = new Map<bigint, string>();
  const greeted = signal<ReadonlySet<bigint>>(new Set());
  const notice = (value: Notice) => list.add({ content: { case: 'notice', value } });
  /** What is known already, when it is fetched once more. */
  const heard: ChannelImMessageNotify[] = [];
  function hear(message: ChannelImMessageNotify) {
    heard.push(message);
    if (heard.length > MOST_KEPT) heard.shift();
  }

  on('channelImMessage', (push) => {
    hear(push);
    const flies = push.message?.content.case === 'flyText';
    if (isLine(push) && !flies) list.add(convertImMessage(push, roles.roleOf));
  });
  draw.onDrawn((micId) => notice({ about: 'drawResult', micId }));
  on('censorRejectEvent', ({ cliMsgId, msgCheckSum }) => {
    list.markFailed(cliMsgId, msgCheckSum);
    showLocalizedToast('channel_send_msg_fail_by_censor');
  });
  on('channelOperateAdmin', ({ operation }) => {
    if (operation.case !== 'addAdmin' && operation.case !== 'addSuperAdmin') return;
    const about = operation.case === 'addAdmin' ? 'admin' : 'superAdmin';
    const { targetUid, targetName: nickname } = operation.value;
    if (targetUid === currentUserId.peek()) notice({ about });
    else if (roles.isOwner.peek()) notice({ about, nickname });
  });
  on('channelOnlineEvent', ({ event }) => {
    const isMe = (uid: bigint) => uid === currentUserId.peek();
    if (event.case === 'enter' && !isMe(event.value.uid)) {
      list.add({ content: event });
      const { uid, username: nickname, enterWelcome } = event.value;
      if (enterWelcome?.firstEnter && mayGreet) list.add({ content: { case: 'newcomer', value: { uid, nickname } } });
    }
    if (event.case === 'kick' && !isMe(event.value.uid)) list.add({ content: event });
    if (event.case === 'closeToTalk') {
      const isClosed = event.value.closeToTalk === CloseToTalk.NOT_ALLOWED;
      if (isClosed) list.clear();
      notice({ about: isClosed ? 'chatClosed' : 'chatOpened' });
    }
    if (event.case === 'prohibitionOfFigure') {
      notice({ about: event.value.prohibitionOfFigure ? 'picturesForbidden' : 'picturesAllowed' });
    }
  });

  /** The room greets whoever comes in, below what was said before. */
  function greet() {
    list.putWelcome();
    const topic = info.topic.peek();
    if (topic && info.micMode.peek() !== MicMode.MINI_GAME_MODE) list.add({ content: { case: 'topic', value: topic } });
  }

  /** Asks for what was said while nothing could be pushed: before the person came, or while the connection was lost. */
  async function fetchMissed(): Promise<ChannelMessage[]> {
    const request = { channelId, policy: { policy: { case: 'initial', value: {} } } } as const;
    const { messages } = await unaryCall(Channel.method.pullMessage, request, { silent: true, signal: scope.signal });
    const known = heard.map(keyOf);
    return messages.flatMap(({ message }) => {
      const event = message && anyUnpack(message, ChannelNotifyMessageSchema)?.event;
      if (event?.case !== 'channelImMessage' || !isLine(event.value)) return [];
      const place = known.indexOf(keyOf(event.value));
      if (place >= 0) {
        known.splice(place, 1);
        return [];
      }
      hear(event.value);
      const { content } = event.value.message ?? {};
      if (content?.case === 'gifEmoji') content.value.needPlay = false;
      return convertImMessage(event.value, roles.roleOf);
    });
  }

  async function start() {
    try {
      list.addEarlier(await fetchMissed());
    } catch (error) {
      logWarn('channel_live_manager', 'no earlier messages', error);
    }
    if (scope.ended) return;
    greet();
    watch(scope, () => {
      // Known a moment after the start of the app.
      if (vipState.value.enabled && takeVipNotice()) untracked(() => list.add({ content: { case: 'vipNotice' } }));
      return undefined;
    });
  }
  const started = start();

  const send = (content: Content, extra: { cliMsgId?: bigint; msgChecksum?: Uint8Array } = {}) =>
    unaryCall(Channel.method.sendImMessage, { channelId, message: { content, ...extra } }, { signal: scope.signal });

  /** Shows the message at once, and marks it when it can't be sent. */
  async function sendWithPreview(preview: Content, finish: () => Promise<Content>): Promise<void> {
    const clientId = nextClientId();
    const checksum = new TextEncoder().encode(`${channelId} ${clientId} ${currentUserId.peek()}`);
    const { content } = create(ChannelImMessageSchema, { content: preview });
    if (!content.case || content.case === 'flyText' || content.case === 'localizableHtmlStringV2') return;
    const { gender, numerical, vipLevel, medals: medalListV2 } = joined.enterEvent ?? {};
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
    ...list,
    myName,
    notice,
    /** Pushes arrive again: what came before is fetched. */
    async catchUp() {
      await started;
      for (const message of await fetchMissed().catch(() => [])) list.add(message);
    },
    /** Managers may write in a closed chat too, but nobody while a game forbids it. */
    isOpenToMe: computed(() => !game.isChatClosed.value && (!info.isChatClosed.value || roles.isManager.value)),
    mayShowPictures: computed(() => !info.areFiguresProhibited.value || roles.isManager.value),

    /** Sends a text, to somebody by name when it mentions them. `flying` lets it cross the screen. */
    async sendText(text: string, { flying = false } = {}): Promise<void> {
      const mention = parseMentions(text).find((piece) => typeof piece !== 'string');
      if (typeof mention === 'object') {
        await send({ case: 'atText', value: { message: text, atUid: String(mention.uid), atNickname: mention.name } });
      } else {
        await send({ case: flying ? 'flyText' : 'text', value: { message: text } });
      }
    },
    greeted,
    /** Greets somebody who has never been in a room before, once. */
    async greet(uid: bigint, name: string, greeting: string): Promise<void> {
      if (greeted.peek().has(uid)) return;
      greeted.value = new Set(greeted.peek()).add(uid);
      const message = `${mentionTag(uid, name)} ${greeting}`;
      await send({ case: 'atText', value: { message, atUid: String(uid), atNickname: name } });
    },
    /** Tells the others how to find one in the game outside: by a name or number, or by the code of a team. */
    tellCode: (kind: 'gameId' | 'teamCode', copyString: string) => send({ case: kind, value: { copyString } }),
    /** Throws a die or shows a hand of rock, paper, scissors, for all to see. */
    play: (game: 'dice' | 'hands') => {
      const [imageId, results] = game === 'dice' ? ['1', 6] : ['2', 3];
      return send({ case: 'gifEmoji', value: { imageId, randomValue: Math.floor(Math.random() * results), needPlay: true } });
    },
    async sendSticker(sticker: Sticker): Promise<void> {
      const picture = pictureOf(sticker);
      const { staticImageUrl } = sticker;
      const addresses = { thumbnailUrl: picture, detailImageUrl: picture, rawImageUrl: picture, staticImageUrl };
      const value = { ...addresses, emojiType: EmojiType.EMOJI_STICKER_OFFICIAL, width: STICKER_SIDE, height: STICKER_SIDE };
      await sendWithPreview({ case: 'powerEmoji', value }, async () => ({ case: 'powerEmoji', value }));
    },
    /** An own picture as it is on this device, until it has come back. */
    previewOf: (clientId = 0n) => previews.get(clientId),
    async sendPicture(file: File): Promise<void> {
      const { width, height } = await shownSize(file).catch(() => ({ width: 0, height: 0 }));
      const preview = URL.createObjectURL(file);
      scope.own(() => URL.revokeObjectURL(preview));
      await sendWithPreview({ case: 'image', value: { image: preview, extraImage: preview, width, height } }, async () => {
        const picture = await shrinkIfNeeded(file);
        const imageSuffix = picture.type.replace('image/', '');
        const place = await unaryCall(Channel.method.applyUploadImImage, {
          channelId,
          imageSuffix,
          extraSize: { side: { case: 'width', value: WIDEST } },
        });
        const { success, error } = await ossUploadFile(picture, place.uploadUrl, { contentType: picture.type, signal: scope.signal });
        if (!success) throw error ?? new Error('the picture could not be uploaded');
        return { case: 'image', value: { image: place.downUrl, extraImage: place.extraUrl, width, height } };
      });
    },
  };
}

export type Chat = ReturnType<typeof createChat>;
