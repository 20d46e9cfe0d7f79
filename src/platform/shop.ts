/** Something that the device's shop sells, as it describes it. */
export interface ShopProduct {
  id: string;
  title: string;
  description: string;
  /** With its currency: "US$0.99" */
  price: string;
}

export interface ShopPurchase {
  /** The shop's own name for it, with which the service asks the shop whether it was paid. */
  token: string;
  productId: string;
  /** The service's order, as it was handed over with the purchase. */
  orderId: string;
}

/** Why the shop sold nothing. */
export class ShopError extends Error {
  constructor(readonly reason: 'cancelled' | 'unavailable' | 'failed') {
    super(`the shop says: ${reason}`);
  }
}

/**
 * The shop through which a device takes money. It may charge, and the app may close before it hears of it: so each
 * purchase stays in `unfinished` until the app has called `finish`.
 */
export interface Shop {
  canSell(): Promise<boolean>;
  products(ids: readonly string[]): Promise<ShopProduct[]>;
  /** Lets the person pay. Fails with a `ShopError` when they don't. */
  buy(product: ShopProduct, orderId: string): Promise<ShopPurchase>;
  unfinished(): Promise<ShopPurchase[]>;
  finish(purchase: ShopPurchase): Promise<void>;
}
