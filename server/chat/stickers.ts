import { MicEmojiType, ResType } from '#proto/core/enums_pb';
import { Emoji, StickerStatus } from '#proto/emoji/emoji_pb';
import type { PowerEmoji } from '#proto/messenger/basic_contents_pb';
import { type Motion, movingPictureUrl, pictureUrl } from '#server/pictures';
import type { Router } from '#server/service';

interface Group {
  name: string;
  /** Stands on the tab */
  icon: string;
  stickers: Readonly<Record<string, Motion>>;
}

const groups: readonly Group[] = [
  {
    name: 'Moods',
    icon: 'partying-face',
    stickers: {
      'partying-face': 'bounce',
      'rolling-on-the-floor-laughing': 'shake',
      'smiling-face-with-hearts': 'beat',
      'face-blowing-a-kiss': 'sway',
      'smiling-face-with-sunglasses': 'sway',
      'star-struck': 'beat',
      'loudly-crying-face': 'shake',
      'face-with-steam-from-nose': 'shake',
      'exploding-head': 'beat',
      'sleeping-face': 'sway',
      'thinking-face': 'sway',
      'hugging-face': 'bounce',
    },
  },
  {
    name: 'Animals',
    icon: 'cat-face',
    stickers: {
      'grinning-cat-with-smiling-eyes': 'bounce',
      'smiling-cat-with-heart-eyes': 'beat',
      'weary-cat': 'shake',
      'dog-face': 'bounce',
      panda: 'sway',
      'rabbit-face': 'bounce',
      penguin: 'sway',
      'front-facing-baby-chick': 'bounce',
      unicorn: 'sway',
      'see-no-evil-monkey': 'shake',
      koala: 'sway',
      frog: 'bounce',
    },
  },
  {
    name: 'Party',
    icon: 'party-popper',
    stickers: {
      'party-popper': 'shake',
      'red-heart': 'beat',
      fire: 'beat',
      trophy: 'bounce',
      'video-game': 'shake',
      microphone: 'sway',
      'musical-notes': 'sway',
      headphone: 'beat',
      'birthday-cake': 'bounce',
      rocket: 'bounce',
      'glowing-star': 'beat',
      'clinking-glasses': 'shake',
    },
  },
];

/** Whether a message shows one of these stickers, and nothing from elsewhere. */
export function isSticker({ thumbnailUrl, detailImageUrl, rawImageUrl, staticImageUrl, resourceUrl }: PowerEmoji): boolean {
  const [, name = ''] = /^\/pictures\/([a-z-]+)\.svg$/.exec(staticImageUrl) ?? [];
  const motion = groups.map(({ stickers }) => stickers[name]).find(Boolean);
  const moving = motion && movingPictureUrl(name, motion);
  return !resourceUrl && [thumbnailUrl, detailImageUrl, rawImageUrl].every((address) => address === moving);
}

export function routes(router: Router) {
  router.rpc(Emoji.method.batchGetStickerListByFeatures, ({ types }) => {
    if (!types.includes(MicEmojiType.TYPE_NORMAL)) return { features: [] };
    const group = groups.map(({ name, icon, stickers }, place) => ({
      id: BigInt(place + 1),
      sort: place + 1,
      name,
      tabIcon: pictureUrl(icon),
      status: StickerStatus.STATUS_AVAILABLE,
      stickerList: Object.entries(stickers).map(([sticker, motion], index) => ({
        stickerId: BigInt((place + 1) * 100 + index),
        categoryId: BigInt(place + 1),
        name: sticker.replaceAll('-', ' '),
        staticImageUrl: pictureUrl(sticker),
        dynamicImageUrl: movingPictureUrl(sticker, motion),
        status: StickerStatus.STATUS_AVAILABLE,
        resType: ResType.SR_WEBP,
      })),
    }));
    return { features: [{ type: MicEmojiType.TYPE_NORMAL, group, status: StickerStatus.STATUS_AVAILABLE }] };
  });
}
