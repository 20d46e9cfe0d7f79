import type { MessageInitShape } from '@bufbuild/protobuf';
import type { MicStickerConfigSchema } from '#proto/channel/joining_pb';
import { MicEmojiType, ResType } from '#proto/core/enums_pb';
import { type StickerFeatureSchema, type StickerLockInfoSchema, StickerStatus } from '#proto/emoji/emoji_pb';
import { named } from '#server/configuration/names';
import { soloEffectUrl } from '#server/pictures/effects';
import { movingPictureUrl, pictureUrl } from '#server/pictures/pictures';

/**
 * Those that come with the app, which knows them by their number from 1. Each is called by the letter for it: screen
 * readers say that in everybody's language.
 */
const builtIn = (letters: string) => letters.split(' ').map((letter, index) => ({ id: String(index + 1), name: { defaultValue: letter } }));
const still = builtIn('😇 😅 🥳 😎 🥰 🤤 😬 😁 ❤️ 😂 🤣 👍 😳 🤒 😏 🤩 😲 😭 🙃 🙌');
const moving = builtIn('🤣 🥰 🤮 🤭 💪 😭 💡 😅 😘 😚 🤔 😏 🤬 😆 🐽 😑 😂 🙏 💔 👋');

/** What the service adds to them, by the name of its drawing. */
const animations = {
  rocket: 'Rocket',
  'party-popper': 'Hooray',
  fire: 'On fire',
  'hundred-points': 'Hundred points',
  microphone: 'My song',
};

const stickers = {
  'clapping-hands': ['Applause', 'shake'],
  crown: ['Crown', 'beat'],
  'kiss-mark': ['Kiss', 'beat'],
  trophy: ['Winner', 'shake'],
  'birthday-cake': ['Birthday', 'bounce'],
  ghost: ['Boo', 'sway'],
  balloon: ['Balloon', 'sway'],
  'glowing-star': ['Star', 'beat'],
  rocket: ['Rocket', 'film'],
  'party-popper': ['Hooray', 'film'],
} as const;

/** The emojis that people can let play over their seats. */
export const seatEmojisIn = (language: string): MessageInitShape<typeof MicStickerConfigSchema> => ({
  generalMicStickerList: still,
  micStickerInfoList: [
    ...moving,
    ...Object.entries(animations).map(([icon, name]) => ({
      id: `lt-${icon}`,
      url: soloEffectUrl(icon),
      iconUrl: pictureUrl(icon),
      name: { defaultValue: named(name, language) },
    })),
  ],
});

const FIRST_STICKER = 20_000;

/** Large stickers for seats, which a room watches one after another: for people of this VIP rank. */
export const stage = { name: 'VIP stickers', vip: 2 } as const;

export const seatStickersIn = (
  language: string,
  lockInfo: MessageInitShape<typeof StickerLockInfoSchema> | undefined,
): MessageInitShape<typeof StickerFeatureSchema> => ({
  type: MicEmojiType.TYPE_MAGIC,
  status: StickerStatus.STATUS_AVAILABLE,
  group: [
    {
      id: 200n,
      sort: 200,
      name: named(stage.name, language),
      lockInfo,
      tabIcon: pictureUrl('performing-arts'),
      status: StickerStatus.STATUS_AVAILABLE,
      stickerList: Object.entries(stickers).map(([icon, [name, motion]], index) => ({
        stickerId: BigInt(FIRST_STICKER + index),
        categoryId: 200n,
        name: named(name, language),
        staticImageUrl: pictureUrl(icon),
        dynamicImageUrl: motion === 'film' ? soloEffectUrl(icon) : movingPictureUrl(icon, motion),
        status: StickerStatus.STATUS_AVAILABLE,
        resType: motion === 'film' ? ResType.SR_LOTTIE : ResType.SR_WEBP,
        minVipLv: stage.vip,
      })),
    },
  ],
});

const isBuiltIn = (id: string) => still.some((emoji) => emoji.id === id);

/** Whether somebody of this VIP rank can play the emoji over a seat. */
export const isSeatEmoji = (id: string, type = MicEmojiType.TYPE_UNKNOWN, vipLevel = 0): boolean =>
  type === MicEmojiType.TYPE_MAGIC
    ? vipLevel >= stage.vip && Number(id) >= FIRST_STICKER && Number(id) < FIRST_STICKER + Object.keys(stickers).length
    : isBuiltIn(id) || (id.startsWith('lt-') && Object.hasOwn(animations, id.slice(3)));
