/*
 * Offers the sticker catalogue to the app and decides whether the picture addresses in a message
 * are ones that its sender may use. Stickers come in groups, some of which take a VIP rank, and a
 * further set shows two people and takes enough closeness between them. The route builds the whole
 * list with lock details for what the caller can't use yet. isSticker applies the same limits to a
 * message, so a locked sticker is also refused when its addresses are sent directly.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { MicEmojiType, ResType } from '#proto/core/enums_pb';
import { Emoji, type StickerFeatureSchema, StickerStatus } from '#proto/emoji/emoji_pb';
import type { PowerEmoji } from '#proto/messenger/basic_contents_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { closenessOf, levelFor, PAIR_STICKERS } from '#server/contacts/intimacy';
import { pairEffectUrl } from '#server/pictures/effects';
import { type Motion, motionNames } from '#server/pictures/motions';
import { movingPictureUrl, pictureUrl, sceneUrl } from '#server/pictures/pictures';
import { standingOf } from '#server/profile/standing';
import { seatStickersIn, stage } from '#server/room/emojis';
import { webLink } from '#server/web/webLink';

/** With a key for GIPHY, the app asks that service itself. */
const { GIPHY_API_KEY } = process.env;
/**
 * Without a key no address passes. The pattern is anchored at both ends and demands https and a
 * giphy.com media host, so an address that merely contains that name further on doesn't match.
 */
export const isFromGiphy = (address: string): boolean =>
  Boolean(GIPHY_API_KEY) && /^https:\/\/(?:media\d*|i)\.giphy\.com\/[\w./-]+(?:\?[\w=&.%-]*)?$/.test(address);

interface Group {
  name: string;
  /** The VIP rank that it takes */
  vip?: number;
  /** Stands on the tab */
  icon: string;
  /**
   * Maps a picture's name to the motion it is shown with. The name serves both for the picture
   * addresses and, with hyphens turned into spaces, as the sticker's label.
   */
  stickers: Readonly<Record<string, Motion>>;
}

/**
 * The position in this list gives each group its id and sort number, and goes into the ids of its
 * stickers. Inserting or reordering groups therefore renumbers what follows; a new one at the end
 * leaves the others alone.
 */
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
  {
    name: 'VIP stickers',
    vip: 1,
    icon: 'crown',
    stickers: {
      crown: 'bounce',
      'gem-stone': 'beat',
      'money-with-wings': 'sway',
      'smiling-face-with-halo': 'sway',
      'bottle-with-popping-cork': 'shake',
      ring: 'beat',
      lion: 'bounce',
      'racing-car': 'shake',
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

/** The VIP rank that a sticker takes */
export const rankForSticker = (name: string): number => groups.find(({ stickers }) => Object.hasOwn(stickers, name))?.vip ?? 0;

/**
 * Closeness is counted per pair and turned into a level, so the same person can have these
 * stickers with one friend and not with another.
 */
const hasPairStickers = (service: Service, uid: bigint, peer: bigint) => levelFor(closenessOf(service, uid, peer)) >= PAIR_STICKERS;

/** Whether a message shows a moving picture of this service, and nothing from elsewhere, or beyond the sender's rank. */
export function isSticker(
  service: Service,
  uid: bigint,
  { thumbnailUrl, detailImageUrl, rawImageUrl, staticImageUrl, resourceUrl }: Addresses,
  receiver = 0n,
): boolean {
  // All four addresses must come from GIPHY; a mix of GIPHY and local ones falls through and fails
  // the checks below. A resourceUrl is refused here, since it would point to an effect outside the
  // four checked addresses.
  if ([thumbnailUrl, detailImageUrl, rawImageUrl, staticImageUrl].every(isFromGiphy)) return !resourceUrl;
  // A pair sticker is recognized by its effect address alone. For "Hug" that is the effect made
  // from smiling-face-with-hearts.
  const icon = Object.values(together).find((each) => resourceUrl === pairEffectUrl(each));
  // Without a receiver the closeness is looked up for user 0.
  if (icon && !hasPairStickers(service, uid, receiver)) return false;
  // The effect carries the movement here, so both still addresses must be the plain picture and
  // the two for moving pictures must be empty.
  if (icon) return [thumbnailUrl, staticImageUrl].every((address) => address === pictureUrl(icon)) && !detailImageUrl && !rawImageUrl;
  // The name is taken from the still picture, as in /pictures/crown.svg, which gives "crown". An
  // address of another form leaves the name empty, and moving below then stays falsy.
  const [, name = ''] = /^\/pictures\/([a-z0-9-]+)\.svg$/.exec(staticImageUrl) ?? [];
  // For "crown" this is 1, so a sender at VIP level 0 is refused. A name in none of the groups
  // needs no rank.
  const needed = rankForSticker(name);
  if (needed && standingOf(service, uid).vipLevel < needed) return false;
  // Any motion is accepted for a picture, not just the one that the catalogue pairs with it, and
  // so is its scene.
  const known = [sceneUrl(name), ...motionNames.map((motion) => movingPictureUrl(name, motion))];
  const moving = name && known.find((address) => address === thumbnailUrl);
  // The thumbnail has picked one known address, and the other two must repeat it exactly. This
  // keeps a message from pairing a permitted thumbnail with a different large picture.
  return !resourceUrl && Boolean(moving) && [detailImageUrl, rawImageUrl].every((address) => address === moving);
}

/**
 * The address ends in an open parameter, to which pairsFor appends the other person's id.
 */
const closenessPage = '/omcCommonality/package/intimacy-relation/?fullScreen=2&friendid=';

/** Tells those below the rank where it can be had. */
const lockFor = ({ name, vip = 0 }: Pick<Group, 'name' | 'vip'>, level: number, language: string) =>
  vip > 0
    ? { locked: level < vip, bannerText: named(name, language), bannerJumpUrl: 'ombrel://vip_home', jumpUrl: 'ombrel://vip_home' }
    : undefined;

export function routes(router: Router, service: Service) {
  const status = StickerStatus.STATUS_AVAILABLE;

  /** Stickers that show two people, for those who are close enough. */
  function pairsFor(uid: bigint, peer: bigint, language: string): MessageInitShape<typeof StickerFeatureSchema> {
    const text = named('Come closer for stickers with both your faces', language);
    const jumpUrl = webLink(`${closenessPage}${peer}`);
    // Undefined means unlocked. The same object goes on the group and on each of its stickers, so
    // both show the same hint and lead to the same page.
    const lockInfo = hasPairStickers(service, uid, peer)
      ? undefined
      : { locked: true, notify: text, bannerText: text, bannerJumpUrl: jumpUrl, jumpUrl, btnActionText: named('Closeness', language) };
    // Ids run from 10000 for "Hug" to 10007 for "Well done", well away from those of the ordinary
    // groups, and follow the order of the entries above.
    const stickerList = Object.entries(together).map(([name, icon], index) => ({
      stickerId: BigInt(10_000 + index),
      categoryId: 100n,
      name: named(name, language),
      staticImageUrl: pictureUrl(icon),
      dynamicImageUrl: pairEffectUrl(icon),
      status,
      resType: ResType.SR_LOTTIE,
      lockInfo,
    }));
    return {
      type: MicEmojiType.TYPE_LOTTIE_INTIMACY,
      status,
      group: [
        { id: 100n, sort: 100, name: named('Together', language), tabIcon: pictureUrl('people-hugging'), status, lockInfo, stickerList },
      ],
    };
  }

  router.rpc(Emoji.method.batchGetStickerListByFeatures, ({ types, peerId }, context) => {
    const { vipLevel } = standingOf(service, callerOf(context));
    // Group ids start at 1, and a sticker's id is its group's id times 100 plus its position: the
    // first of "Animals" is 200, the third of "VIP stickers" 402. A group can hold 100 stickers
    // before its ids run into the next group's.
    const group = groups.map((one, place) => ({
      id: BigInt(place + 1),
      sort: place + 1,
      name: named(one.name, languageOf(context)),
      lockInfo: lockFor(one, vipLevel, languageOf(context)),
      tabIcon: pictureUrl(one.icon),
      status,
      stickerList: Object.entries(one.stickers).map(([sticker, motion], index) => ({
        minVipLv: one.vip,
        stickerId: BigInt((place + 1) * 100 + index),
        categoryId: BigInt(place + 1),
        name: sticker.replaceAll('-', ' '),
        staticImageUrl: pictureUrl(sticker),
        dynamicImageUrl: movingPictureUrl(sticker, motion),
        status,
        resType: ResType.SR_WEBP,
      })),
    }));
    // The stickers for seats in a room get their lock from the same VIP level as the groups above.
    const forSeats = seatStickersIn(languageOf(context), lockFor(stage, vipLevel, languageOf(context)));
    // All three features are built first and then narrowed to the types asked for, so a request
    // without types gets an empty list.
    return {
      features: [
        { type: MicEmojiType.TYPE_NORMAL, group, status },
        pairsFor(callerOf(context), peerId, languageOf(context)),
        forSeats,
      ].filter(({ type }) => types.includes(type!)),
    };
  });
}
