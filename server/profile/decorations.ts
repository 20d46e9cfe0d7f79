/*
 * Holds the catalogue of everything people can wear, and turns its entries into protocol records.
 * Small makers fill in what pieces of one kind have in common, the table lists the pieces, and a
 * map built from it once on loading serves lookups by number. A record's main address is the
 * archive with languages if there is one, else the animation, else the plain picture, while the
 * plain picture is also sent by itself. Texts are kept in English and translated only when a
 * record is made.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { DecorationType } from '#proto/core/enums_pb';
import type { NicknameColorsSetSchema } from '#proto/core/user_pb';
import { DecorationAttachmentType, type DecorationInfoSchema } from '#proto/decoration/decoration_pb';
import { named } from '#server/configuration/names';
import { skyEffectUrl } from '#server/pictures/effects';
import { badgePackageUrl, badgeUrl, coverUrl, pictureUrl } from '#server/pictures/pictures';

/** Something that people wear: number, kind, name, drawing. */
export interface Decoration {
  /**
   * Must be unique across all kinds, not just within one: the lookup map has a single entry for
   * each number, and a later piece would replace an earlier one.
   */
  id: number;
  type: DecorationType;
  /**
   * In English; decorationInfoOf looks up the translation by this text, so rewording it here also
   * changes what is looked up.
   */
  name: string;
  /** Its picture */
  picture: string;
  /** A Lottie animation, where it has one */
  animation?: string;
  /** An archive with its picture in each language, where words stand on it */
  inLanguages?: string;
  /** Of a name: for dark grounds, then for light ones */
  colours?: readonly [readonly string[], readonly string[]];
  /** The VIP rank that brings it */
  vip?: number;
  /** What a month with it costs, in coins */
  price?: number;
}

/**
 * Taken apart so that makers and table can use the bare names of the kinds.
 */
const { HEADWEAR, CHAT_BUBBLE, RIDE, COLOR_NICKNAME, AWARD_TAG, PERSONAL_MEDAL, COLOR_ID } = DecorationType;
const { DATA_CARD_BACKGROUND, MIC_WAVE_ANIMATION, PREMIUM_MEDAL, CHANNEL_BACKGROUND } = DecorationType;

/**
 * A frame has either a rank or a price: Starlight comes with VIP 1 and has no price, while Spring
 * has no rank and costs 299. Bubbles, rides and coloured names follow the same rule with their own
 * prices.
 */
const frame = (id: number, name: string, drawing: string, vip?: number): Decoration => ({
  id,
  type: HEADWEAR,
  name,
  picture: pictureUrl(`frame-${drawing}`),
  vip,
  price: vip ? undefined : 299,
});
/**
 * The drawing's name gets the prefix "bubble-", so "rose" is drawn from "bubble-rose".
 */
const bubble = (id: number, name: string, drawing: string, vip?: number): Decoration => ({
  id,
  type: CHAT_BUBBLE,
  name,
  picture: pictureUrl(`bubble-${drawing}`),
  vip,
  price: vip ? undefined : 199,
});
/**
 * The icon names both the still picture and the animation. The "/ride_" in the address matters
 * beyond this maker: an entrance with a partner swaps it for "/rides_" to get the animation for
 * two.
 */
const ride = (id: number, name: string, icon: string, vip?: number): Decoration => ({
  id,
  type: RIDE,
  name,
  picture: pictureUrl(icon),
  animation: `/effects/ride_${icon}.json`,
  vip,
  price: vip ? undefined : 599,
});
/**
 * All coloured names share one picture and differ in their colours, which need their "#" here,
 * unlike the hex colours given to cards, grounds and awards.
 */
const nameColours = (id: number, name: string, dark: readonly string[], light: readonly string[], vip?: number): Decoration => ({
  id,
  type: COLOR_NICKNAME,
  name,
  picture: pictureUrl('artist-palette'),
  colours: [dark, light],
  vip,
  price: vip ? undefined : 399,
});
/** What lies behind a person's card in rooms */
const card = (id: number, name: string, icon: string, colours: readonly [string, string]): Decoration => ({
  id,
  type: DATA_CARD_BACKGROUND,
  name,
  picture: coverUrl(icon, colours),
  price: 299,
});
/** What its owner can put behind the rooms they look after. It moves. */
const ground = (id: number, name: string, icon: string, colours: readonly [string, string]): Decoration => ({
  id,
  type: CHANNEL_BACKGROUND,
  name,
  picture: coverUrl(icon, colours, 'tall'),
  animation: skyEffectUrl(icon, colours),
  price: 499,
});
/**
 * Has neither rank nor price, so it can't be told from the catalogue how somebody comes by it.
 */
const medal = (id: number, name: string, icon: string): Decoration => ({
  id,
  type: PERSONAL_MEDAL,
  name,
  picture: pictureUrl(`medal-${icon}`),
});
/**
 * The name goes into the drawing itself, which is why an award also has an archive with languages.
 * That archive becomes the record's main address, and the picture stays as the plain one.
 */
const award = (id: number, name: string, icon: string, colours: readonly [string, string]): Decoration => ({
  id,
  type: AWARD_TAG,
  name,
  picture: badgeUrl(icon, colours, name),
  inLanguages: badgePackageUrl(icon, colours, name),
});

/** Comes with a rank of the aristocracy, see premium.ts */
const premiumMedal = (id: number, name: string, colour: string): Decoration => ({
  id,
  type: PREMIUM_MEDAL,
  name,
  picture: pictureUrl(`medal-crown-${colour}`),
});

/**
 * The number of dark colours also decides on movement: Rainbow has four, more than the three a
 * still name may have, and is marked as animated; Sunset with its two is not. Entries written out
 * in full are of kinds that have no maker, or, like Legend, use a picture that their maker doesn't
 * draw.
 */
export const decorations: readonly Decoration[] = [
  frame(101, 'Spring', 'spring'),
  frame(102, 'Starlight', 'starlight', 1),
  frame(103, 'Ocean', 'ocean'),
  frame(104, 'Love', 'love'),
  frame(105, 'Campfire', 'campfire', 3),
  frame(106, 'Royal', 'royal', 5),
  bubble(201, 'Rose garden', 'rose'),
  bubble(202, 'Night sky', 'night', 2),
  bubble(203, 'Lagoon', 'lagoon'),
  bubble(204, 'Gold', 'gold', 6),
  ride(301, 'Scooter', 'motor-scooter'),
  ride(302, 'Racing car', 'racing-car', 3),
  ride(303, 'Flying saucer', 'flying-saucer', 5),
  ride(304, 'Rocket', 'rocket', 8),
  nameColours(401, 'Sunset', ['#FFB86B', '#FF6FA8'], ['#FF7A1A', '#FF2E7E']),
  nameColours(402, 'Aurora', ['#41FFBC', '#6FB7FF'], ['#00A86B', '#2F6BFF'], 4),
  nameColours(403, 'Rainbow', ['#FF8A8A', '#FFE27A', '#7DFFB2', '#8AB8FF'], ['#E5484D', '#E38B00', '#00935F', '#3B6FF5'], 7),
  medal(501, 'First song', 'microphone'),
  medal(502, 'Party host', 'party-popper'),
  medal(503, 'Good company', 'handshake'),
  medal(504, 'Winner', 'trophy'),
  award(601, 'Singer', 'musical-notes', ['7E4AFE', 'DD2470']),
  award(602, 'Star host', 'glowing-star', ['C25400', 'D02A22']),
  card(801, 'Ocean', 'water-wave', ['2F6BFF', '0CA6A6']),
  card(802, 'Starlight', 'glowing-star', ['4B2FD0', 'A03CC8']),
  card(803, 'Royal', 'crown', ['C25400', '8A2A86']),
  ground(1001, 'Northern lights', 'milky-way', ['0C7C86', '1B2A6B']),
  ground(1002, 'Fireworks', 'fireworks', ['2A1B6B', '7E2A6B']),
  ground(1003, 'Beach', 'beach-with-umbrella', ['1B7FA8', '2A66E5']),
  { id: 701, type: COLOR_ID, name: 'Special number', picture: pictureUrl('gem-stone') },
  { id: 851, type: MIC_WAVE_ANIMATION, name: 'Bright voice', picture: pictureUrl('speaker-high-volume'), vip: 4 },
  { id: 901, type: PREMIUM_MEDAL, name: 'Legend', picture: pictureUrl('medal-gem-stone'), vip: 9 },
  premiumMedal(911, 'Pearl', 'C9B79C'),
  premiumMedal(912, 'Ruby', 'D0315C'),
  premiumMedal(913, 'Sapphire', '2F5BD8'),
];

const byId = new Map(decorations.map((decoration) => [decoration.id, decoration]));
/**
 * Takes a bigint as well, since ids arrive so in messages. The conversion is needed because a Map
 * treats 101n and 101 as different keys. An unknown number gives undefined.
 */
export const decorationOf = (id: bigint | number): Decoration | undefined => byId.get(Number(id));

/** The colours that a name gets from it, if any. */
export const nameColoursOf = (decoration: Decoration | undefined): MessageInitShape<typeof NicknameColorsSetSchema> | undefined =>
  decoration?.colours && {
    darkNicknameColors: [...decoration.colours[0]],
    lightNicknameColors: [...decoration.colours[1]],
    isAnimated: decoration.colours[0].length > 3,
  };

/** The record of a decoration that somebody owns, or that is offered. Its times are in milliseconds here. */
export const decorationInfoOf = (
  { id, type, name, picture, inLanguages, animation, colours }: Decoration,
  { begin = 0, end = 0, language = 'en' }: { begin?: number; end?: number; language?: string } = {},
): MessageInitShape<typeof DecorationInfoSchema> => ({
  id: BigInt(id),
  decorationType: type,
  nameId: named(name, language),
  url: inLanguages ?? animation ?? picture,
  imgUrl: picture,
  decorationAttachmentType: animation ? DecorationAttachmentType.LOTTIE : DecorationAttachmentType.PICTURE,
  isAnimated: Boolean(animation),
  colorName: colours?.[1].join(),
  begin: BigInt(Math.floor(begin / 1000)),
  end: BigInt(Math.floor(end / 1000)),
});
