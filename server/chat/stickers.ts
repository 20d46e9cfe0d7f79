import type { MessageInitShape } from '@bufbuild/protobuf';
import { MicEmojiType, ResType } from '#proto/core/enums_pb';
import { Emoji, type StickerFeatureSchema, StickerStatus } from '#proto/emoji/emoji_pb';
import type { PowerEmoji } from '#proto/messenger/basic_contents_pb';
import { pairEffectUrl } from '#server/effects';
import { type Motion, movingPictureUrl, pictureUrl } from '#server/pictures';
import { seatStickers } from '#server/room/emojis';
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

/** What two people can do together */
const together = {
  Hug: 'smiling-face-with-hearts',
  Kiss: 'kiss-mark',
  Cheers: 'clinking-beer-mugs',
  Dance: 'musical-notes',
  'High five': 'raising-hands',
  Play: 'video-game',
  'Good night': 'zzz',
  'Well done': 'trophy',
};

type Addresses = Pick<PowerEmoji, 'thumbnailUrl' | 'detailImageUrl' | 'rawImageUrl' | 'staticImageUrl'> & { resourceUrl?: string };

/** Whether a message shows one of these stickers, and nothing from elsewhere. */
export function isSticker({ thumbnailUrl, detailImageUrl, rawImageUrl, staticImageUrl, resourceUrl }: Addresses): boolean {
  const icon = Object.values(together).find((each) => resourceUrl === pairEffectUrl(each));
  if (icon) return [thumbnailUrl, staticImageUrl].every((address) => address === pictureUrl(icon)) && !detailImageUrl && !rawImageUrl;
  const [, name = ''] = /^\/pictures\/([a-z-]+)\.svg$/.exec(staticImageUrl) ?? [];
  const motion = groups.map(({ stickers }) => stickers[name]).find(Boolean);
  const moving = motion && movingPictureUrl(name, motion);
  return !resourceUrl && [thumbnailUrl, detailImageUrl, rawImageUrl].every((address) => address === moving);
}

export function routes(router: Router) {
  const status = StickerStatus.STATUS_AVAILABLE;
  const pairs: MessageInitShape<typeof StickerFeatureSchema> = {
    type: MicEmojiType.TYPE_LOTTIE_INTIMACY,
    status,
    group: [
      {
        id: 100n,
        sort: 100,
        name: 'Together',
        tabIcon: pictureUrl('people-hugging'),
        status,
        stickerList: Object.entries(together).map(([name, icon], index) => ({
          stickerId: BigInt(10_000 + index),
          categoryId: 100n,
          name,
          staticImageUrl: pictureUrl(icon),
          dynamicImageUrl: pairEffectUrl(icon),
          status,
          resType: ResType.SR_LOTTIE,
        })),
      },
    ],
  };

  router.rpc(Emoji.method.batchGetStickerListByFeatures, ({ types }) => {
    const group = groups.map(({ name, icon, stickers }, place) => ({
      id: BigInt(place + 1),
      sort: place + 1,
      name,
      tabIcon: pictureUrl(icon),
      status,
      stickerList: Object.entries(stickers).map(([sticker, motion], index) => ({
        stickerId: BigInt((place + 1) * 100 + index),
        categoryId: BigInt(place + 1),
        name: sticker.replaceAll('-', ' '),
        staticImageUrl: pictureUrl(sticker),
        dynamicImageUrl: movingPictureUrl(sticker, motion),
        status,
        resType: ResType.SR_WEBP,
      })),
    }));
    return {
      features: [{ type: MicEmojiType.TYPE_NORMAL, group, status }, pairs, seatStickers].filter(({ type }) => types.includes(type!)),
    };
  });
}
