import { deviceId } from './device';
import { type Shop, ShopError, type ShopProduct, type ShopPurchase } from './shop';

interface TestShopOptions {
  /** The service's address: "http://127.0.0.1:4000" */
  address(): string;
  language(): string;
  /** Asks the person to confirm, and tells them that it costs nothing. */
  confirm(product: ShopProduct): Promise<boolean>;
}

/** The shop of the local service: it sells everything and charges nothing. */
export function createTestShop({ address, language, confirm }: TestShopOptions): Shop {
  async function ask<T>(path: string, body?: object): Promise<T> {
    const request = body && { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) };
    const response = await fetch(`${address()}/test-shop/${path}`, request).catch(() => undefined);
    if (!response) throw new ShopError('unavailable');
    // A service without this shop may answer with a page of its own.
    if (!response.ok || !response.headers.get('content-type')?.includes('json')) throw new ShopError('failed');
    return response.json();
  }
  const products = (ids: readonly string[]) =>
    ask<ShopProduct[]>(`products?${new URLSearchParams({ ids: ids.join(','), language: language() })}`);
  const customer = deviceId();
  return {
    products,
    canSell: () =>
      products([]).then(
        () => true,
        () => false,
      ),
    async buy(product, orderId) {
      if (!(await confirm(product))) throw new ShopError('cancelled');
      return ask<ShopPurchase>('purchases', { customer, productId: product.id, orderId });
    },
    unfinished: () => ask<ShopPurchase[]>(`purchases?${new URLSearchParams({ customer })}`),
    finish: ({ token }) => ask('finished', { customer, token }),
  };
}
