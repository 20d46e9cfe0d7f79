/*
 * Lists all gifts with their prices and kinds; the other gift modules look them up here.
 * `giftCategories` is the source, and `surprises` is drawn from it once, on loading: the gifts
 * with neither a `type` nor a VIP rank, 20 at present. A plain gift added to a category therefore
 * also becomes a surprise and can be given in private conversations. `giftBox` stands outside the
 * categories, so it isn't listed with them, but `giftOf` still finds it.
 */
import { GiftLevel, GiftType } from '#proto/gift/gift_pb';

/** A gift: number, name, Fluent emoji, price in coins. Lucky ones may give back many times their price. */
export interface GiftData {
  /**
   * Must be unique, and must stay with its gift: backpack rows and the reasons of payments contain
   * it, so a number used again would turn what people own into something else.
   */
  id: number;
  name: string;
  icon: string;
  price: number;
  level: GiftLevel;
  /**
   * Left out for a plain gift. Setting it takes the gift out of `surprises`, and so out of the
   * gifts for private conversations.
   */
  type?: GiftType;
  /** Only people of this VIP rank and above may give it. */
  vip?: number;
  /** What a small sign on it says */
  mark?: 'hot' | 'new';
}
/**
 * Short names that keep each gift below on one line.
 */
const { LOW, MIDDLE, HIGH } = GiftLevel;
/**
 * These names don't follow those of the enum: GIFT_TYPE_LUCKY is FORTUNE here, as the fortune
 * cookie has it, while LUCKY stands for GIFT_TYPE_BACK_COINS_MYSTERY, as with the clover. Compare
 * with the enum's own names when using these types in other files.
 */
const {
  GIFT_TYPE_CP: COUPLE,
  GIFT_TYPE_LUCKY: FORTUNE,
  GIFT_TYPE_BACK_COINS_MYSTERY: LUCKY,
  GIFT_TYPE_MYSTERY: MYSTERY,
  GIFT_TYPE_SELF_OPEN: BOX,
  GIFT_TYPE_LUCKY_MYSTERY: WISH,
} = GiftType;

// biome-ignore format: one line for each gift
export const giftCategories: readonly { name: string; gifts: readonly GiftData[] }[] = [
  {
    name: 'Hot',
    gifts: [
      { id: 1, name: 'Rose', icon: 'rose', price: 1, level: LOW },
      { id: 2, name: 'Lollipop', icon: 'lollipop', price: 5, level: LOW },
      { id: 3, name: 'Applause', icon: 'clapping-hands', price: 9, level: LOW },
      { id: 4, name: 'Ice cream', icon: 'ice-cream', price: 10, level: LOW },
      { id: 5, name: 'Coffee', icon: 'hot-beverage', price: 19, level: LOW },
      { id: 6, name: 'Kiss', icon: 'kiss-mark', price: 29, level: LOW },
      { id: 7, name: 'Teddy bear', icon: 'teddy-bear', price: 66, level: LOW, mark: 'hot' },
      { id: 8, name: 'Bouquet', icon: 'bouquet', price: 99, level: LOW },
      { id: 9, name: 'Birthday cake', icon: 'birthday-cake', price: 199, level: MIDDLE },
      { id: 10, name: 'Microphone', icon: 'studio-microphone', price: 299, level: MIDDLE },
      { id: 11, name: 'Crown', icon: 'crown', price: 520, level: MIDDLE },
      { id: 12, name: 'Fireworks', icon: 'firework', price: 999, level: MIDDLE, mark: 'new' },
      { id: 240060, name: 'Heart', icon: 'heart-with-ribbon', price: 10, level: LOW },
      { id: 51, name: 'Love letter', icon: 'love-letter', price: 99, level: LOW, type: COUPLE },
      { id: 52, name: 'Two hearts', icon: 'two-hearts', price: 214, level: MIDDLE, type: COUPLE },
    ],
  },
  {
    name: 'Luxury',
    gifts: [
      { id: 21, name: 'Ring', icon: 'ring', price: 1314, level: MIDDLE },
      { id: 22, name: 'Sailboat', icon: 'sailboat', price: 2999, level: MIDDLE },
      { id: 23, name: 'Racing car', icon: 'racing-car', price: 5200, level: HIGH },
      { id: 24, name: 'Unicorn', icon: 'unicorn', price: 8888, level: HIGH },
      { id: 25, name: 'Castle', icon: 'castle', price: 13140, level: HIGH },
      { id: 26, name: 'Dragon', icon: 'dragon', price: 20000, level: HIGH },
      { id: 27, name: 'Rocket', icon: 'rocket', price: 33333, level: HIGH },
    ],
  },
  {
    name: 'VIP',
    gifts: [
      { id: 31, name: 'Champagne', icon: 'bottle-with-popping-cork', price: 188, level: LOW, vip: 1 },
      { id: 32, name: 'Diamond', icon: 'gem-stone', price: 666, level: MIDDLE, vip: 3 },
      { id: 33, name: 'Peacock', icon: 'peacock', price: 6666, level: HIGH, vip: 6 },
      { id: 34, name: 'Galaxy', icon: 'ringed-planet', price: 16888, level: HIGH, vip: 9 },
    ],
  },
  {
    name: 'Lucky',
    gifts: [
      { id: 41, name: 'Clover', icon: 'four-leaf-clover', price: 10, level: LOW, type: LUCKY },
      { id: 42, name: 'Lucky star', icon: 'glowing-star', price: 50, level: LOW, type: LUCKY },
      { id: 43, name: 'Magic ball', icon: 'crystal-ball', price: 200, level: MIDDLE, type: LUCKY },
      { id: 44, name: 'Slot machine', icon: 'slot-machine', price: 500, level: HIGH, type: LUCKY },
      { id: 47, name: 'Fortune cookie', icon: 'fortune-cookie', price: 20, level: LOW, type: FORTUNE },
      { id: 45, name: 'Magic hat', icon: 'top-hat', price: 99, level: LOW, type: MYSTERY },
      { id: 46, name: 'Magic wand', icon: 'magic-wand', price: 199, level: LOW, type: WISH },
    ],
  },
];

/** It is only found in a backpack, and holds gifts. */
export const giftBox: GiftData = { id: 61, name: 'Gift box', icon: 'wrapped-gift', price: 0, level: LOW, type: BOX };

/** What comes out of boxes and hats: the dearer, the rarer. */
export const surprises: readonly GiftData[] = giftCategories.flatMap(({ gifts }) =>
  gifts.filter(({ type, vip }) => type === undefined && !vip),
);

/**
 * Takes a bigint too, as numbers from the database and from messages may be one; without the
 * conversion, `===` would never match. If two gifts shared a number, the first in the list would
 * win, and an unknown number gives undefined. It hands out the listed object itself, which is what
 * lets `surprises.includes` recognise a gift found this way.
 */
export const giftOf = (id: number | bigint): GiftData | undefined =>
  [...giftCategories.flatMap((category) => category.gifts), giftBox].find((gift) => gift.id === Number(id));
