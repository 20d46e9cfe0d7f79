/**
 * When several offers wait for the person to rest, the first of these comes first: what is soon gone, then what helps
 * with what they do here, and what wants their money last. Offers without a place in this list are the `others`.
 */
const order = [
  'luckyBag',
  'call',
  'films',
  'roomTitle',
  'karaoke',
  'favourite',
  'gameId',
  'teamLink',
  'gameCard',
  'ball',
  'praise',
  'nextRound',
  'others',
  'beans',
  'gifts',
  'firstTopUp',
  'topUpPage',
] as const;

export type OfferName = (typeof order)[number];

export const placeOf = (name: OfferName = 'others'): number => order.indexOf(name);
