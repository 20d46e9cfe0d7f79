import { type ReadonlySignal, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { createNewMark, type NewMark } from '#core/store/newMark';
import { preferenceStore } from '#core/store/settings';
import { MicEmojiType, ResType } from '#proto/core/enums_pb';
import { Emoji, type Sticker, StickerListScene, type StickerListV2Group } from '#proto/emoji/emoji_pb';
import { Emoji as StickerKind } from '#proto/messenger/basic_contents_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Slots } from '#ui/animation/slots';
import { avatarUrl } from '#ui/pictures/addresses';
import { sendMessage } from '../sending/sending';
import type { ChatPeer } from '../store/session';

const groups = signal<readonly StickerListV2Group[]>([]);
/** The stickers on offer, in the order of their tabs. They stay from the last conversation until new ones have come. */
export const stickerGroups: ReadonlySignal<readonly StickerListV2Group[]> = groups;

const { STICKER_LIST_SCENE_CHANNEL_SCREEN, STICKER_LIST_SCENE_IM_GROUP, STICKER_LIST_SCENE_IM_SINGLE } = StickerListScene;
const sceneOf = (peer: ChatPeer | undefined) =>
  !peer ? STICKER_LIST_SCENE_CHANNEL_SCREEN : peer.type === PeerType.GROUP ? STICKER_LIST_SCENE_IM_GROUP : STICKER_LIST_SCENE_IM_SINGLE;

/** Without a peer they are those for rooms. */
export async function loadStickers(peer?: ChatPeer): Promise<void> {
  const scene = sceneOf(peer);
  const types = [MicEmojiType.TYPE_OFFICIAL, MicEmojiType.TYPE_NORMAL];
  // Those that show two people have no place among many.
  if (scene === STICKER_LIST_SCENE_IM_SINGLE) types.push(MicEmojiType.TYPE_LOTTIE_INTIMACY);
  try {
    const { features } = await unaryCall(Emoji.method.batchGetStickerListByFeatures, { types, peerId: peer?.id, scene }, { silent: true });
    const known = features.filter((feature) => types.includes(feature.type));
    groups.value = known.flatMap(({ group }) => group).sort((a, b) => a.sort - b.sort);
  } catch (error) {
    logWarn('stickers', 'the list can not be had', error);
  }
}

/** The stickers that show both people, once they are open to them */
export const openPairGroup = (): StickerListV2Group | undefined =>
  groups.peek().find(({ stickerList, lockInfo }) => stickerList.some(isForTwo) && !lockInfo?.locked);

const lastGroupIn = (place: 'chat' | 'room') => (place === 'room' ? 'channel_screen_emoji_group' : 'im_sticker_group');
/** The group that the person looked at last there, which opens first */
export const lastGroup = (place: 'chat' | 'room'): bigint => preferenceStore.get(lastGroupIn(place), 0n);
export const keepLastGroup = (place: 'chat' | 'room', id: bigint): void => preferenceStore.set(lastGroupIn(place), id);

/** A group is new until it has been opened. */
export const markOf = ({ id }: StickerListV2Group): NewMark => createNewMark(`imStickerRedPoint_${id}`, { ofDevice: true });

const SIDE = 140;

/** Whether a sticker shows two people with their own faces. */
export const isForTwo = ({ resType }: Sticker): boolean => resType === ResType.SR_LOTTIE;

/** The faces that take the places in an animation for two. */
export const facesOf = (left: bigint, right: bigint): Slots => ({
  img_0: { image: avatarUrl('user', left, ''), round: true },
  img_1: { image: avatarUrl('user', right, ''), round: true },
});

/** `height` is told of one that isn't square: 0.5 is half as high as wide. */
export function sendSticker(peer: ChatPeer, sticker: Sticker, height = 1): Promise<boolean> {
  const { staticImageUrl, dynamicImageUrl } = sticker;
  const size = { staticImageUrl, width: SIDE, height: Math.round(SIDE * height) };
  const value = isForTwo(sticker)
    ? { ...size, emojiType: StickerKind.EMOJI_LOTTIE_INTIMACY, thumbnailUrl: staticImageUrl, resourceUrl: dynamicImageUrl }
    : {
        ...size,
        emojiType: sticker.resType === ResType.SR_GIF ? StickerKind.EMOJI_GIPHY : StickerKind.EMOJI_STICKER_OFFICIAL,
        thumbnailUrl: dynamicImageUrl,
        detailImageUrl: dynamicImageUrl,
        rawImageUrl: dynamicImageUrl,
      };
  return sendMessage(peer, { content: { case: 'powerEmoji', value } });
}
