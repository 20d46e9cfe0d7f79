import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import sirv from 'sirv';
import { holderOf } from '#server/account/sessions';
import { named } from '#server/configuration/names';
import { play } from '#server/games/play';
import { answerJson, readJson } from '#server/json';
import type { Service } from '#server/service';
import { placeOrder } from '#server/wallet/orders';
import { priceText, products } from '#server/wallet/products';
import { balanceOf } from '#server/wallet/wallet';
import { describeRanking } from './ranking';

/** The app's own web pages: what the app shows inside itself, and may be changed without a new app. */
export const webPagesPath = '/omcCommonality/';

const files = sirv(join(import.meta.dirname, 'pages'), { dev: true });

/** What a page asks for as the person who looks at it; each gives the answer, or nothing when it can't. */
type Answer = (service: Service, uid: bigint, asked: Readonly<Record<string, unknown>>) => unknown;
const answers: Readonly<Record<string, Answer>> = {
  wallet: describeWallet,
  ranking: describeRanking,
  order: (service, uid, { productId }) => ({ orderId: placeOrder(service, uid, String(productId)) }),
};

const walletTexts = ['Wallet', 'Coins', 'Diamonds', 'Buy coins', 'Latest payments', 'This is a test shop: nothing is charged.'];

function describeWallet(service: Service, uid: bigint, { language }: Readonly<Record<string, unknown>>) {
  const payments = service.database.all<{ amount: bigint; to_uid: bigint | null; at: bigint }>(
    `SELECT amount, to_uid, at FROM payment WHERE currency = 'coin' AND (from_uid = ?1 OR to_uid = ?1) ORDER BY at DESC LIMIT 20`,
    [uid],
  );
  return {
    texts: Object.fromEntries(walletTexts.map((text) => [text, named(text, String(language))])),
    coins: Number(balanceOf(service, uid)),
    diamonds: Number(balanceOf(service, uid, 'diamond')),
    products: products.filter(({ first }) => !first).map(({ id, coins, price }) => ({ id, coins, price: priceText(price) })),
    payments: payments.map(({ amount, to_uid, at }) => ({ amount: Number(to_uid === uid ? amount : -amount), at: Number(at) })),
  };
}

export const serveWebPages = (service: Service) => async (request: IncomingMessage, response: ServerResponse) => {
  // The pages run apart from the app, without an address of their own, so their questions come from nowhere. Who asks
  // is told by the token alone.
  response.setHeader('Access-Control-Allow-Origin', '*');
  response.setHeader('Access-Control-Allow-Headers', 'Authorization, Content-Type');
  if (request.method === 'OPTIONS') return response.writeHead(204).end();

  const path = (request.url ?? '').slice(webPagesPath.length);
  if (path === 'play') {
    const answer = play(service, await readJson(request));
    return answer ? answerJson(response, answer) : answerJson(response, {}, 401);
  }
  if (path.startsWith('api/')) {
    const name = path.slice('api/'.length);
    const uid = holderOf(service, request.headers.authorization?.replace(/^Bearer /, '') ?? '');
    if (!uid) return answerJson(response, {}, 401);
    return Object.hasOwn(answers, name)
      ? answerJson(response, await answers[name]!(service, uid, await readJson(request)))
      : answerJson(response, {}, 404);
  }
  request.url = `/${path}`;
  response.setHeader('Content-Security-Policy', 'sandbox allow-scripts allow-forms allow-popups');
  return files(request, response, () => void response.writeHead(404).end());
};
