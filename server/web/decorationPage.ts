/*
 * Shows the store of decorations together with what the person owns, and lets them wear or buy
 * one. The catalogue gives the items, and the wardrobe table adds days left and whether each is
 * worn. Buying pays through the wallet and then fills the wardrobe, both in one transaction.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { DecorationType } from '#proto/core/enums_pb';
import type { Question } from '#server/base/json';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { decorationOf, decorations } from '#server/profile/decorations';
import { giveDecoration, wear } from '#server/profile/wardrobe';
import { balanceOf, moveCoins } from '#server/wallet/wallet';

/**
 * How long a purchase lasts. The text "Each lasts for 30 days." below repeats the number, so
 * change both together.
 */
const DAYS = 30;

/**
 * Sets the order on the page. Decorations of a type that isn't listed here don't appear.
 */
const kinds: readonly [DecorationType, string][] = [
  [DecorationType.HEADWEAR, 'Avatar frame'],
  [DecorationType.CHAT_BUBBLE, 'Chat bubble'],
  [DecorationType.RIDE, 'Ride'],
  [DecorationType.COLOR_NICKNAME, 'Colored name'],
  [DecorationType.DATA_CARD_BACKGROUND, 'Card background'],
  [DecorationType.MIC_WAVE_ANIMATION, 'Bright voice'],
  [DecorationType.CHANNEL_BACKGROUND, 'Room background'],
];
const texts = [
  'Decorations',
  'Store',
  'You have nothing here yet.',
  'Wear',
  'Take off',
  'Not enough coins',
  'Each lasts for 30 days.',
  'Network error',
  'Cancel',
  'Confirm',
] as const;

/** What somebody has to wear, and what else there is. */
export function describeDecorations(service: Service, uid: bigint, { language }: { language: string }) {
  // What has run out is left out here, so it shows as not owned.
  const owned = service.database.all<{ decoration: bigint; ends_at: bigint; worn: bigint }>(
    'SELECT decoration, ends_at, worn FROM wardrobe WHERE uid = ? AND ends_at > ?',
    [uid, service.now()],
  );
  const itemOf = ({ id, name, picture, colours, price, vip }: (typeof decorations)[number]) => {
    const own = owned.find(({ decoration }) => Number(decoration) === id);
    // Rounded up, so that one hour left still counts as 1 day. What isn't owned has no days at
    // all, and JSON drops the field.
    const daysLeft = own && Math.ceil((Number(own.ends_at) - service.now()) / DAY_MS);
    return { id, name: named(name, language), picture, colours: colours?.[1], price, vip, isWorn: Boolean(own?.worn), daysLeft };
  };
  return {
    texts: textsIn(language, texts),
    coins: Number(balanceOf(service, uid)),
    kinds: kinds.map(([type, name]) => ({
      type,
      name: named(name, language),
      // What lies behind a room is chosen there.
      isWorn: type !== DecorationType.CHANNEL_BACKGROUND,
      items: decorations.filter((decoration) => decoration.type === type).map(itemOf),
    })),
  };
}

/**
 * Only a true value puts it on; anything else, a missing one included, takes it off.
 */
export function wearDecoration(service: Service, uid: bigint, { id, isWorn }: Question<'id' | 'isWorn'>) {
  wear(service, uid, Number(id), isWorn === true);
  return {};
}

export function buyDecoration(service: Service, uid: bigint, { id, requestId }: Question<'id'>) {
  const decoration = decorationOf(Number(id));
  // Covers an unknown id as well as a decoration without a price or with a price of 0.
  if (!decoration?.price) throw refusal(Code.NotFound, 'NOT_SOLD', 'This isn’t sold here');
  const { price, id: bought } = decoration;
  service.database.transaction(() => {
    // The bill reads this reason: "decoration 12" puts the payment under Decorations and finds the
    // name by the 12. The price comes from the catalogue, not from the page.
    moveCoins(service, { requestId: `decoration ${uid} ${requestId}`, from: uid, amount: price, reason: `decoration ${bought}` });
    giveDecoration(service, uid, bought, DAYS);
  });
  return {};
}
