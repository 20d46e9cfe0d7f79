import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { ConnectError } from '@connectrpc/connect';
import sirv from 'sirv';
import { findLanguage } from '#l10n/languageNames';
import { holderOf } from '#server/account/sessions';
import { createOnce } from '#server/base/answers';
import { LONGEST_ID } from '#server/base/caller';
import { type Asked, answerJson, readJson } from '#server/base/json';
import { refusalText } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { describeCards, drawCard, takeCardReward } from '#server/cards/cards';
import { describePlaymateWeek } from '#server/companions/week';
import { playerOf } from '#server/games/matches';
import { play } from '#server/games/play';
import { describeSeason } from '#server/games/seasons';
import { describeWheel, spinWheel } from '#server/games/wheel';
import { describeTalk, talkOf, writeToHelp } from '#server/help/talks';
import { searchOpponent, stopSearching } from '#server/room/battles/search';
import { placeOrder } from '#server/wallet/orders';
import { describeBattles } from './battlePage';
import { describeBeans, spendBeans, takeBeans } from './beansPage';
import { describeCinema } from './cinemaPage';
import { describeCloseness } from './closenessPage';
import { describeCouple } from './couplePage';
import { buyDecoration, describeDecorations, wearDecoration } from './decorationPage';
import { answerInvitation, describeHost, leaveHosts } from './hostPage';
import { describeLevels } from './levelsPage';
import { buyPremium, describePremium } from './premiumPage';
import { describeRanking } from './ranking';
import { describeCompanionRules, describeRelationRules, describeTournamentRules } from './rulesPages';
import { describeTasks, takeReward } from './tasksPage';
import { describeVip } from './vipPage';
import { describeWallet, exchangeCoins, spendIncome } from './walletPage';
import { lettersFolder, wholePage } from './wholePages';

/** The app's own web pages: what the app shows inside itself, and may be changed without a new app. */
export const webPagesPath = '/omcCommonality/';

const files = sirv(join(import.meta.dirname, 'pages'), { dev: true });
const letters = sirv(lettersFolder, { maxAge: 86400 });

/** What a page asks for as the person who looks at it; pages of help, also open to who can't sign in, as their conversation. */
type Answer = (service: Service, uid: bigint, asked: Asked & { language: string; requestId: string }) => unknown;

const answers = {
  wallet: describeWallet,
  ranking: describeRanking,
  couple: describeCouple,
  closeness: describeCloseness,
  exchange: exchangeCoins,
  spendIncome,
  host: describeHost,
  answerAgency: answerInvitation,
  leaveAgency: leaveHosts,
  levels: describeLevels,
  tasks: describeTasks,
  takeReward,
  beans: describeBeans,
  vip: describeVip,
  tournamentRules: describeTournamentRules,
  companionRules: describeCompanionRules,
  relationRules: describeRelationRules,
  takeBeans,
  spendBeans,
  battles: describeBattles,
  searchOpponent,
  stopSearching,
  decorations: describeDecorations,
  wear: wearDecoration,
  buyDecoration,
  premium: describePremium,
  buyPremium,
  playmateWeek: describePlaymateWeek,
  cinema: describeCinema,
  cards: describeCards,
  drawCard,
  takeCardReward,
  season: describeSeason,
  'game/wheel': describeWheel,
  'game/spin': spinWheel,
  'help/talk': describeTalk,
  'help/write': writeToHelp,
  order: (service, uid, { productId }) => ({ orderId: placeOrder(service, uid, String(productId)) }),
} satisfies Readonly<Record<string, Answer>>;

/** What each of them tells, and what it wants to know: the types of the pages come from here. */
export type Answers = { readonly [Name in keyof typeof answers]: ReturnType<(typeof answers)[Name]> };
export type Questions = {
  readonly [Name in keyof Answers]: { language?: string } & (Parameters<(typeof answers)[Name]> extends [unknown, unknown, infer Asked]
    ? Partial<Omit<Asked, 'requestId' | 'language'>>
    : unknown);
};

const isAnswer = (name: string): name is keyof Answers => Object.hasOwn(answers, name);

/** Texts, numbers and the like: no page asks with more, and the rest could break what reads it. */
const plain = (asked: Asked): Asked => Object.fromEntries(Object.entries(asked).filter(([, value]) => typeof value !== 'object'));

/** Answers as the app's methods do: a request that comes twice is done once, and a refusal says why in the person's language. */
function createAnswers(service: Service) {
  const once = createOnce(service);
  return async (name: string, uid: bigint, asked: Asked, response: ServerResponse) => {
    if (!isAnswer(name)) return answerJson(response, {}, 404);
    const requestId = String(asked.requestId || randomUUID()).slice(0, LONGEST_ID);
    const language = findLanguage([String(asked.language).slice(0, 10)]) ?? 'en';
    try {
      const answer = await once<unknown>({
        request: `${uid} page ${name} ${requestId}`,
        by: `${uid}`,
        run: () => answers[name](service, uid, { ...asked, requestId, language }),
        write: (value) => Buffer.from(JSON.stringify(value)),
        read: (kept) => JSON.parse(Buffer.from(kept).toString()),
      });
      return answerJson(response, answer);
    } catch (error) {
      if (!(error instanceof ConnectError)) throw error;
      return answerJson(response, { refusal: refusalText(error, language) }, 409);
    }
  };
}

const packed = promisify(gzip);

async function sendPage({ headers }: IncomingMessage, response: ServerResponse, page: string): Promise<void> {
  const isPacked = /\bgzip\b/.test(String(headers['accept-encoding']));
  response.writeHead(200, {
    'Content-Type': 'text/html; charset=utf-8',
    Vary: 'Accept-Encoding',
    ...(isPacked && { 'Content-Encoding': 'gzip' }),
  });
  response.end(isPacked ? await packed(page) : page);
}

export const serveWebPages = (service: Service) => {
  const answerAs = createAnswers(service);
  return async (request: IncomingMessage, response: ServerResponse) => {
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
      const token = request.headers.authorization?.replace(/^Bearer /, '') ?? '';
      // A game has a code of its own, which opens nothing but games; so has a conversation with help.
      const whose = name.startsWith('game/') ? playerOf : name.startsWith('help/') ? talkOf : holderOf;
      const uid = whose(service, token);
      if (!uid) return answerJson(response, {}, 401);
      return answerAs(name, uid, plain(await readJson(request)), response);
    }
    response.setHeader('Content-Security-Policy', "sandbox allow-scripts allow-forms allow-popups; frame-ancestors 'self'");
    const page = await wholePage(path.split('?', 1)[0]!, webPagesPath);
    if (page) return sendPage(request, response, page);
    const lettersPath = /^poppins(\/.*)$/.exec(path)?.[1];
    request.url = lettersPath ?? `/${path}`;
    return (lettersPath ? letters : files)(request, response, () => void response.writeHead(404).end());
  };
};
