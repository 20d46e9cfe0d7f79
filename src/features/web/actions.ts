/*
 * Answers what web pages ask of the app, each request being a name with a JSON record. runAction
 * looks the name up in the table here, then in two further tables that are loaded on demand. An
 * action works on the asking page and its chrome, or on the app's session, room and wallet, and
 * gives JSON text or nothing. Results that come later, such as a payment's, go through
 * page.answer.
 */
import { type JsonObject, type JsonValue, toJsonString } from '@bufbuild/protobuf';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { clientHeaders } from '#core/rpc/headers';
import { accessToken, currentUserId } from '#core/session';
import { trackAction } from '#core/tracking/track';
import { appVersion } from '#core/version';
import { myUserInfo } from '#features/account';
import { currentRoom } from '#features/room';
import { payments } from '#features/wallet/payments';
import { currentLanguage } from '#l10n';
import { deviceId, deviceSystem } from '#platform/device';
import * as api from '#proto/js_api/js_api_pb';
import { GetIdTokenRespSchema, MiniGame } from '#proto/minigame/minigame_pb';
import { ActionLogSchema } from '#proto/vemo/base/base_pb';
import { showLocalizedToast } from '#ui/overlay';
import { type Action, type AskingPage, read, reply } from './action';
import { openLink, openWebPage } from './openWebPage';

/**
 * Unlike read, which throws on a value of the wrong kind, this turns it into undefined.
 */
const textOf = (value: JsonValue | undefined): string | undefined => (typeof value === 'string' ? value : undefined);

/**
 * btoa takes only characters up to 255, so the text becomes UTF-8 bytes first: "é" gives C3 A9 and
 * then "w6k=". The padding stays; only + and / are exchanged.
 */
const base64Url = (text: string) => {
  const bytes = String.fromCharCode(...new TextEncoder().encode(text));
  return btoa(bytes).replaceAll('+', '-').replaceAll('/', '_');
};

/** What a trusted web page may ask of the app, by the names that pages use. What comes in is read strictly. */
const actions: Readonly<Record<string, Action>> = {
  // A snapshot taken when asked. Country and nickname are empty while the person's own info isn't
  // there.
  getBaseInfo: () =>
    reply(api.GetBaseInfoResultSchema, {
      version: appVersion,
      token: accessToken.peek(),
      uid: currentUserId.peek(),
      languageCode: currentLanguage.peek(),
      countryCode: myUserInfo.peek()?.country ?? '',
      packageId: 'vemo',
      osType: 0,
      nickName: base64Url(myUserInfo.peek()?.nickname ?? ''),
      deviceId: deviceId(),
      osVersion: deviceSystem(),
      channel: 'web',
      metadata: clientHeaders(),
    }),

  // The outcome reaches the page through page.answer, not as this action's own answer. Without a
  // product nothing is started.
  async inAppPay(asked, page) {
    const { productId, orderId } = read(api.PaymentActionSchema, asked);
    if (!productId) return void showLocalizedToast('wallet_pay_product_id_empty');
    await payments.startPay(productId, orderId, (result) => page.answer(reply(api.PaymentResultSchema, result)));
    return undefined;
  },

  // A failed call isn't caught here and rejects the promise of runAction.
  async gameLogin(asked) {
    const { cpId, gameId } = read(api.GameLoginActionSchema, asked);
    return toJsonString(GetIdTokenRespSchema, await unaryCall(MiniGame.method.getIdToken, { cpId: Number(cpId), gameId: Number(gameId) }));
  },

  // The page begins below what covers the top of the screen.
  getMarginTop: () => reply(api.GetMarginTopResultSchema, { marginTop: 0 }),
  setFullScreen: (asked, { chrome }) => void chrome.setFullScreen(read(api.SetFullScreenSchema, asked).fullScreen),
  setTitleBar: (asked, { chrome }) => void chrome.setTitleBar(read(api.SetTitleBarSchema, asked)),
  setRightButton({ action = null, buttonIconUrl }, { chrome }) {
    // The action is kept as JSON text, "null" when the page named none.
    chrome.rightButton.value = { icon: textOf(buttonIconUrl) ?? '', action: JSON.stringify(action) };
    return undefined;
  },
  setCloseButton(_, { chrome }) {
    chrome.hasCloseButton.value = true;
    return undefined;
  },
  interceptCurrentPage({ closeCurrentPage }, { chrome }) {
    // 1 turns the question before leaving on, any other value turns it off, and a missing one
    // changes nothing.
    if (closeCurrentPage !== undefined) chrome.asksToLeave.value = closeCurrentPage === 1;
    return undefined;
  },

  closeCurrentPage: (_, page) => void page.close(),
  closeToNewPage(asked, page) {
    const { url, closeCurrentPage } = read(api.CloseToNewPageActionSchema, asked);
    // The asking page is closed before the link opens. Nobody waits for the link, so code 0
    // doesn't tell whether it opened.
    if (closeCurrentPage === 1) page.close();
    if (url) void openLink(url);
    return reply(api.CloseToNewPageResultSchema, { code: 0 });
  },
  toNextWebView({ url }) {
    const address = textOf(url);
    // Takes full http(s) addresses and paths from the root; the rest is ignored, though the answer
    // is '0' all the same. /revenue/?page=wallet turns into /wallet/.
    if (address && /^(https?:\/\/|\/)/.test(address)) void openWebPage(address.replace('/revenue/?page=wallet', '/wallet/'));
    return reply(api.AddCalendarResultSchema, { code: '0' });
  },
  getLastRouteName: (_, { lastLink }) => reply(api.GetVoiceBallResultSchema, { result: lastLink }),

  async chooseSong(_, page) {
    const room = currentRoom.peek();
    // Without a room, or with karaoke off, the page stays open and only a toast appears.
    if (!room?.karaoke.isOn.peek()) {
      showLocalizedToast('channel_type_not_useful');
      return undefined;
    }
    // The web page goes first, so that the song sheet doesn't open beneath it.
    page.close();
    await (await import('#features/room-media/karaoke/SongSheet')).openSongSheet(room, 1);
    return undefined;
  },

  // A browser tells of no other apps.
  gotoThridApp(asked) {
    // Without an Android package id there is neither toast nor answer.
    if (!read(api.GotoThridAppActionSchema, asked).androidPackageId) return undefined;
    showLocalizedToast('no_find_thrid_app_tips');
    return reply(api.GotoThridAppResultSchema, { code: -1 });
  },
  getUsageAccess: () => reply(api.GetUsageAccessResultSchema, { result: '0' }),
  async getVoiceBall() {
    const { isBallOn } = await import('#features/quick-chats/ball');
    return reply(api.GetVoiceBallResultSchema, { result: isBallOn.peek() ? '1' : '0' });
  },

  getClientPerformance: (_, { timing }) => reply(api.GetClientPerformanceResultSchema, timing.toResult()),
  sendPagePerformanceTiming: (asked, { timing }) => void timing.add(asked),
  alSendTrack: (asked) => void trackAction(read(ActionLogSchema, asked)),
  sendDiamondAction: () => reply(api.SendDiamondResultSchema, {}),
  notifyPreloadSuccessAction: () => reply(api.NotifyPreloadSuccessResultSchema, {}),

  // An action that isn't text is logged as an empty line.
  writeLog: ({ action }) => void logInfo('H5Log', textOf(action) ?? ''),
  async walletPageLoadComplete() {
    await (await import('#features/wallet/firstTopUp')).offerFirstTopUp('wallet');
    return undefined;
  },
};

/** Does what a page asks, and gives the answer for it as JSON text, if there is one. */
export async function runAction(name: string, asked: JsonObject, page: AskingPage): Promise<string | undefined> {
  // The name comes from the page, so only own entries count: "toString" would otherwise find an
  // inherited function. The first table with the name wins, and the later ones are imported only
  // when the earlier lack it.
  if (Object.hasOwn(actions, name)) return actions[name]!(asked, page);
  const { gameActions } = await import('./gameActions');
  if (Object.hasOwn(gameActions, name)) return gameActions[name]!(asked, page);
  const { peopleActions } = await import('./peopleActions');
  if (Object.hasOwn(peopleActions, name)) return peopleActions[name]!(asked, page);
  logInfo('WebViewAction', `a page asked for "${name}", which isn't there`);
  return undefined;
}
