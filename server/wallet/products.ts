/** What can be bought for money, under the name that the shop knows it by. */
export interface Product {
  id: string;
  coins: number;
  /** In US dollars */
  price: number;
  /** Gifts that come with it: which, and how many */
  gifts?: readonly (readonly [giftId: number, amount: number])[];
  /** For whoever has never bought anything */
  first?: boolean;
  /** What the same would cost otherwise */
  usualPrice?: number;
}

const firstOffer = (id: string, price: number, coins: number, gifts: Product['gifts']): Product => ({
  id: `first_${id}`,
  coins,
  price,
  gifts,
  first: true,
  usualPrice: price * 2,
});

const many = [
  [1, 20],
  [5, 5],
  [8, 1],
] as const;

export const products: readonly Product[] = [
  { id: 'coins_100', coins: 100, price: 0.99 },
  { id: 'coins_520', coins: 520, price: 4.99 },
  { id: 'coins_1050', coins: 1050, price: 9.99 },
  { id: 'coins_3200', coins: 3200, price: 29.99 },
  { id: 'coins_5400', coins: 5400, price: 49.99 },
  { id: 'coins_11000', coins: 11_000, price: 99.99 },
  firstOffer('small', 0.99, 150, [[1, 10]]),
  firstOffer('middle', 4.99, 800, [
    [1, 10],
    [5, 2],
  ]),
  firstOffer('large', 9.99, 1700, many),
  firstOffer('larger', 29.99, 4800, many),
  firstOffer('huge', 49.99, 8100, many),
  firstOffer('largest', 99.99, 16_500, many),
];

/** What the wallet sells: to who has never bought anything, more coins for the same money. */
export const soldTo = (isNew: boolean): (Product & { usualCoins: number | undefined })[] =>
  products
    .filter(({ first = false }) => first === isNew)
    .map((product) => ({
      ...product,
      usualCoins: isNew ? products.find(({ first, price }) => !first && price === product.price)?.coins : undefined,
    }));

export const productOf = (id: string): Product | undefined => products.find((product) => product.id === id);

export const priceText = (price: number): string => `US$${price.toFixed(2)}`;
