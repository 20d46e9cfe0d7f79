import { logError, logInfo } from '#core/log';
import { openPage, openPages, routeStackContains } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { logPageVisits } from '#core/pages/visits';
import { provideHeader } from '#core/rpc/headers';
import { watch } from '#core/scope';
import { appScope, currentUserId } from '#core/session';
import { readRefreshToken } from '#features/account/session/refreshToken';
import { showAllTexts, startLanguage, wantedLanguage } from '#l10n';
import { browserHistory } from '#platform/browserHistory';
import { whenIdle } from '#platform/idle';
import { keepForOfflineStart } from '#platform/offlineStart';
import { addressesAtStart, connectHistory, openWhenReady } from './history';
import { homeFirst } from './homeFirst';
import { definitionOf, fetchPage } from './table';

/** What has to happen before the first page can be seen. What can wait is in `startLater`. */
export async function startApp(): Promise<void> {
  catchErrors();
  performance.setResourceTimingBufferSize(2000); // for `keepForOfflineStart`, past all the pictures
  // What the first page asks for comes in its language.
  provideHeader('Accept-Language', wantedLanguage);
  const showFirstPages = async () => {
    await runStartupStep('Init[GlobalInit]', restoreLogin);
    await runStartupStep('Init[Pages]', openFirstPages);
    // The logo stays until there is a page to see.
    await runStartupStep('Init[FirstPage]', () => fetchPage(currentUserId.peek() ? 'main' : 'login'));
  };
  // Side by side: the texts and the code of the first page are two requests.
  await Promise.all([runStartupStep('Init[Locale]', startLanguage), showFirstPages()]);
}

/** All that talks with the service is left for later when nobody is signed in: the welcome page can do without. */
async function restoreLogin() {
  if (!readRefreshToken()) return;
  void showAllTexts().catch(() => {}); // home will ask again
  (await import('#features/account/session/login')).restoreLogin();
}

/** What the first page doesn't need, one after the other while nobody waits for the app. */
export async function startLater(): Promise<void> {
  const step = (label: string, run: () => unknown) => whenIdle().then(() => runStartupStep(label, run));
  await step('Init[Grpc]', async () => (await import('./connections')).startConnections());
  await step('Init[Account]', async () => (await import('#features/account/session/startAccount')).startAccount(appScope));
  await step('Init[Hive]', async () => (await import('./stores')).startStores(appScope));
  await homeFirst();
  await step('Init[AllTexts]', showAllTexts);
  await step('Init[Errors]', async () => (await import('./reportError')).offerNewVersion(appScope));
  await step('Init[Mouse]', async () => (await import('#ui/dragStrips')).dragStrips());
  await step('Init[Room]', async () => (await import('#features/room/entry/lastRoom')).enterLastRoom());
  await step('Init[Praise]', async () => (await import('#features/room/praise/received')).tellOfPraise(appScope));
  await step('Init[Chat]', async () => (await import('#features/chat/start')).keepMessages(appScope));
  await step('Init[Session]', async () => (await import('./keepers')).keepSession(appScope));
  // Nobody waits for the pages that are opened most, and they open without a network, too.
  await step('Init[RoomPage]', () => currentUserId.peek() && fetchPage('channel_live'));
  await step('Init[Conversation]', () => currentUserId.peek() && fetchPage('chat'));
  await step('Init[Calls]', async () => (await import('#features/calls/calling')).keepCalls(appScope));
  await step('Init[Track]', async () => (await import('#core/tracking/track')).startTracking(appScope));
  await step('Init[Faults]', async () => (await import('./tellAboutFault')).answerFaultReports(appScope));
  await step('Init[ResConfig]', async () => (await import('#core/onceConfig')).getMainTabPosition());
  await step('Init[TopUp]', async () => (await import('#features/wallet/topUpPrompt')).answerShortBalances(appScope));
  await step('Init[Purchases]', async () => (await import('#features/wallet/payments')).followPurchases(appScope));
  await step('Init[Notices]', async () => (await import('#features/notices/notices')).showNotices(appScope));
  await step('Init[Banners]', async () => (await import('#features/world-banners/showWorldBanners')).showWorldBanners(appScope));
  await step('Init[GameInvite]', async () => (await import('#features/games/invitations/start')).showInvitations(appScope));
  await step('Init[Championship]', async () => {
    const { callToGames, tellOfTeam } = await import('#features/championship/callToGame');
    callToGames(appScope);
    tellOfTeam(appScope);
  });
  await step('Init[Shared]', async () => void (await import('#features/share/sharedIn')).offerSharedIn());
  await step('Init[Orders]', async () => (await import('#features/companions/orders/announceNewOrders')).announceNewOrders(appScope));
  await step('Init[Texts]', async () => (await import('#l10n/updates')).updateAppTranslations());
  if (import.meta.env.PROD) await step('Init[Offline]', keepForOfflineStart);
}

/** A step that fails is logged, and the next one follows. */
async function runStartupStep(label: string, step: () => unknown): Promise<void> {
  const begin = performance.now();
  try {
    await step();
    logInfo(label, `took ${Math.round(performance.now() - begin)} ms`);
  } catch (error) {
    logError(label, 'failed', error);
  }
}

function catchErrors() {
  const report = (error: unknown) =>
    import('./reportError').then((reporter) => reporter.reportError(error)).catch(() => logError('uncaught', 'error happen', error));
  addEventListener('error', (event) => void report(event.error ?? event.message));
  addEventListener('unhandledrejection', (event) => void report(event.reason));
}

function openFirstPages() {
  setPageDefinitions(definitionOf);
  const asked = addressesAtStart(browserHistory);
  connectHistory(browserHistory, appScope);
  logPageVisits(appScope);
  openWhenReady(asked, appScope);
  watch(appScope, () => {
    // Also when the sign-in ends, wherever that is: the way home then leads to the welcome page.
    const isOut = !currentUserId.value;
    queueMicrotask(() => {
      const isFirst = !openPages.peek().length;
      if (isOut ? !routeStackContains('login') : isFirst) void openPage('main', {}, isFirst ? { transition: 'none' } : {});
    });
  });
}
