/*
 * Plays the part of an app shop over HTTP: it lists products, records purchases and marks them
 * finished. The app first places an order, then buys here with the order's id and gets a token,
 * which `creditPurchase` looks up through `purchaseOf`. No coins move here.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { answerJson, readJson } from '#server/base/json';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { priceText, productOf } from './products';

/**
 * Stands where a phone's shop stands, and charges nothing. Like such a shop it knows the device of its customer, not
 * the account in the app, and keeps each purchase until the app has finished with it.
 */
export const testShopPath = '/test-shop/';

/**
 * The fields are named like the columns, because rows of `test_purchase` are read straight into
 * this type.
 */
export interface TestPurchase {
  token: string;
  order_id: string;
  product: string;
}

/** What the shop itself says of a purchase. */
export const purchaseOf = ({ database }: Service, token: string): TestPurchase | undefined =>
  database.get<TestPurchase>('SELECT token, order_id, product FROM test_purchase WHERE token = ?', [token]);

/** One purchase for each order: a second tap buys nothing more. */
function buyAtTestShop({ database, now }: Service, customer: string, product: string, orderId: string): TestPurchase | undefined {
  const isOrdered = database.get('SELECT 1 FROM pay_order WHERE id = ?', [orderId]);
  // Whether the product is the one that was ordered isn't compared here; `creditPurchase` does
  // that.
  if (!customer || !isOrdered || !productOf(product)) return undefined;
  // On a second tap the unique `order_id` conflicts, and the new token is dropped.
  database.run('INSERT INTO test_purchase (token, customer, order_id, product, at) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING', [
    randomUUID(),
    customer,
    orderId,
    product,
    now(),
  ]);
  // Reads the row that counts, which may be from the first tap. Another customer with the same
  // order finds none.
  return database.get<TestPurchase>('SELECT token, order_id, product FROM test_purchase WHERE order_id = ? AND customer = ?', [
    orderId,
    customer,
  ]);
}

const described = ({ token, order_id, product }: TestPurchase) => ({ token, orderId: order_id, productId: product });
/**
 * Input can be of any type: what isn't text becomes empty, and long text is cut to 100 characters.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value.slice(0, 100) : '');

export const serveTestShop = (service: Service) => async (request: IncomingMessage, response: ServerResponse) => {
  // The host is there only because `URL` can't parse a bare path without a base.
  const { pathname, searchParams } = new URL(request.url ?? '', 'http://shop');
  const { database } = service;
  // `GET /test-shop/products` becomes `GET products`.
  const asked = `${request.method} ${pathname.slice(testShopPath.length)}`;
  if (asked === 'GET products') {
    const language = searchParams.get('language') ?? 'en';
    // Ids that aren't sold are dropped without an error.
    const found = (searchParams.get('ids') ?? '').split(',').flatMap((id) => productOf(id) ?? []);
    const title = (coins: number) => `${coins} ${named('Coins', language)}`;
    const description = named('This is a test shop: nothing is charged.', language);
    return answerJson(
      response,
      found.map(({ id, coins, price }) => ({ id, title: title(coins), description, price: priceText(price) })),
    );
  }
  if (asked === 'GET purchases') {
    // Purchases stay in this list until finished, so an app that was interrupted can find its
    // tokens again.
    const open = database.all<TestPurchase>('SELECT token, order_id, product FROM test_purchase WHERE customer = ? AND finished = 0', [
      textOf(searchParams.get('customer')),
    ]);
    return answerJson(response, open.map(described));
  }
  if (asked === 'POST purchases') {
    const { customer, productId, orderId } = await readJson(request);
    const purchase = buyAtTestShop(service, textOf(customer), textOf(productId), textOf(orderId));
    return purchase ? answerJson(response, described(purchase)) : answerJson(response, {}, 400);
  }
  if (asked === 'POST finished') {
    const { customer, token } = await readJson(request);
    // The row stays, so a finished purchase can still be reported again. The answer is the same if
    // nothing matched.
    database.run('UPDATE test_purchase SET finished = 1 WHERE token = ? AND customer = ?', [textOf(token), textOf(customer)]);
    return answerJson(response, {});
  }
  return answerJson(response, {}, 404);
};
