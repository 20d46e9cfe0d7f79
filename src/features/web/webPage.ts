import { signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { type Scope, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { coins } from '#features/wallet/balances';
import { isOnline } from '#platform/connection/network';
import { connectFrame, type FrameLine, hasOwnOrigin } from '#platform/webFrame';
import { JsApiBaseSchema } from '#proto/js_api/js_api_pb';
import { CoinUpdateEventSchema } from '#proto/pay/pay_pb';
import { type Action, type AskingPage, read } from './action';
import { runAction } from './actions';
import { withAppParameters } from './appParameters';
import type { WebChrome } from './chrome';
import { openLink } from './openWebPage';
import { createPageTiming } from './pageTiming';
import { isTrusted } from './trustedPages';

const log = 'WebViewAction';
const LEAVE_MS = 3000;
const SETTLED_MS = 500;

/** Pages of the app that web pages send people to, and what they call them when these come back */
const returns = [
  ['ombrel://gameORCGuide', 'ocr'],
  ['ombrel://mySettingUsageStats', 'usage'],
] as const;

/** Games may say these without anything around them. */
const bareNames: readonly string[] = ['pay', 'closeGame', 'getGameBaseInfo', 'gameLoaded', 'gameRecharge', 'destroy'];

type Posted = { channel: unknown; text: unknown };
const isPosted = (message: unknown): message is Posted => typeof message === 'object' && message !== null && 'channel' in message;
const isObject = (value: unknown): value is Record<string, never> => typeof value === 'object' && value !== null && !Array.isArray(value);

const answers = (address: string) =>
  fetch(address, { mode: 'no-cors' }).then(
    () => true,
    () => false,
  );

interface WebPageOptions {
  address: string;
  chrome: WebChrome;
  scope: Scope;
  close(): void;
  /** What this page may tell or ask besides, by the names that it uses */
  actions?: Readonly<Record<string, Action>>;
}

/** A web page inside the app, and what it may ask of it. */
export function createWebPage({ address, chrome, scope, close, actions = {} }: WebPageOptions) {
  const state = signal<'asking' | 'loading' | 'shown' | 'failed'>('asking');
  /** The address that the frame gets */
  const source = signal(address);
  /** Links in the page have led on: "back" leads there first. */
  const hasMoved = signal(false);
  let mayAsk = false;
  let line: FrameLine | undefined;
  let isLeft = (_answer: boolean) => {};
  let lastLink = '';
  let settling: Scope | undefined;
  const timing = createPageTiming(currentUserId.peek());
  const pictures = new Map<string, File>();

  async function act(text: string) {
    const isBare = bareNames.includes(text);
    const asked: unknown = isBare ? { clientFunName: text } : JSON.parse(text);
    if (!isObject(asked)) throw new Error('no object');
    const { clientFunName: name, jsFunName } = read(JsApiBaseSchema, asked);
    logInfo(log, `dispatchAction,funName:${name}`);
    const answer = (json: string) => {
      // A page names the function that takes the answer; it is called there, never evaluated.
      if (jsFunName && !scope.ended) line?.post({ call: jsFunName, value: json });
    };
    const page: AskingPage = { address, chrome, timing, pictures, close, answer, lastLink };
    const given = await (Object.hasOwn(actions, name) ? actions[name]!(asked, page) : runAction(name, asked, page));
    // Who says no more than a name has one function for all answers, and expects no text.
    if (isBare && given !== undefined) line?.post({ call: 'dozazozuCallback', values: [name, JSON.parse(given)] });
    else if (given !== undefined) answer(given);
  }

  function receive(message: unknown) {
    if (scope.ended || !isPosted(message) || typeof message.text !== 'string') return;
    const { channel, text } = message;
    const failed = (error: unknown) => logWarn(log, `"${channel}" of a page came to nothing`, error);
    if (channel === 'Action') act(text).catch(failed);
    else if (channel === 'WillPop') isLeft(text !== 'false');
    else if (channel === 'Router') {
      lastLink = text;
      openLink(text).catch(failed);
    }
  }

  // Known before the page is there, so that nothing else can come into the frame meanwhile and get the line.
  isTrusted(address).then(
    async (answer) => {
      // Without a network the frame would show the browser's own words, and keep them.
      if (!isOnline.peek() && !(await answers(address))) {
        state.value = 'failed';
        return;
      }
      mayAsk = answer;
      if (!answer && new URL(address).origin !== new URL(serviceUrl('/')).origin) chrome.showHost();
      timing.mark('app_webview_init_success_time');
      timing.mark('app_html_begin_request_time');
      source.value = withAppParameters(address, answer);
      state.value = 'loading';
    },
    (error) => {
      logWarn(log, 'nobody tells which pages are trusted', error);
      state.value = 'failed';
    },
  );

  /**
   * A page in the frame has been loaded. What the first one leads to is a stranger, and may not ask. Who comes back to it
   * gets a new line where the browser can tell that it is the same house.
   */
  function loaded(frame: HTMLIFrameElement) {
    timing.mark('app_html_load_success');
    const isFirst = state.value === 'loading';
    if (!isFirst) hasMoved.value = true;
    if (mayAsk && !scope.ended && (isFirst || hasOwnOrigin(address))) {
      line?.close();
      line = connectFrame(frame, address, receive);
    }
    state.value = 'shown';
  }
  scope.own(() => {
    timing.leave();
    line?.close();
  });
  // Games and the wallet show how many coins the person has, and they may change while a page is open.
  subscribePush(CoinUpdateEventSchema, () => line?.post({ call: 'walletUpdate', value: { userId: Number(currentUserId.peek()) } }), scope);
  if (new URL(address).searchParams.get('canUpdateCurrentCoin') === '1') {
    const tellCoins = (coin: number) => {
      line?.post({ call: 'moneyChange', value: `{"coin":${coin.toFixed(Number.isInteger(coin) ? 1 : 2)}}` });
      line?.post({ call: 'updateCoin' });
    };
    scope.own(coins.subscribe(tellCoins));
  }

  let asking: Promise<boolean> | undefined;
  /** The page may want to keep the person, but not for longer than a moment. Who goes back twice meanwhile gets one answer. */
  function mayLeave(): Promise<boolean> {
    if (!line) return Promise.resolve(true);
    if (!asking) {
      line.post({ ask: 'hookWillPop' });
      asking = new Promise<boolean>((resolve) => {
        isLeft = resolve;
        setTimeout(() => resolve(true), LEAVE_MS);
      }).finally(() => {
        asking = undefined;
      });
    }
    return asking;
  }

  /** Runs a function of the page, if it has one of this name. */
  const call = (name: string) => line?.post({ call: name, value: '' });

  /** Tells the page that it is covered, or seen again: once it stays so, it also hears from where the person comes back. */
  function setSeen(isSeen: boolean) {
    line?.post({ event: isSeen ? 'QyPageShow' : 'QyPageHide' });
    settling?.end();
    settling = isSeen ? scope.child('seen again') : undefined;
    if (settling) setScopedTimeout(settling, tellReturn, SETTLED_MS);
  }
  async function tellReturn() {
    const backFrom = returns.find(([link]) => lastLink.startsWith(link))?.[1] ?? 'unknown';
    const exInfo = backFrom === 'ocr' ? (await import('#features/profile/strength/strengthCheck')).checkState.peek() : '';
    line?.post({ event: 'QyPageShowCustomEvent', detail: { backFrom, exInfo } });
  }

  return { state, source, hasMoved, loaded, mayLeave, call, setSeen };
}
