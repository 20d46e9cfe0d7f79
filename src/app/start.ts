import { logError, logFatal, logInfo } from '#core/log';
import { openPage, openPages, routeStackContains } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { logPageVisits } from '#core/pages/visits';
import { provideHeader } from '#core/rpc/headers';
import { watch } from '#core/scope';
import { appScope, currentUserId } from '#core/session';
import { restoreLogin } from '#features/account/session/login';
import { currentLanguage, startLanguage } from '#l10n';
import { browserHistory } from '#platform/browserHistory';
import { keepForOfflineStart } from '#platform/offlineStart';
import { addressesAtStart, connectHistory, openAddress } from './history';
import { definitionOf } from './table';

/** What has to happen before the first page can be seen. What can wait is in `startLater`. */
export async function startApp(): Promise<void> {
  catchErrors();
  await runStartupStep('Init[GlobalInit]', restoreLogin);
  // What the first page asks for comes in its language.
  provideHeader('Accept-Language', () => currentLanguage.value);
  // Side by side: the texts and the code of the first page are two requests.
  await Promise.all([runStartupStep('Init[Locale]', startLanguage), runStartupStep('Init[Pages]', openFirstPages)]);
}

/** What the first page doesn't need. */
export async function startLater(): Promise<void> {
  await runStartupStep('Init[Hive]', async () => (await import('./stores')).startStores(appScope));
  await runStartupStep('Init[Grpc]', async () => (await import('./connections')).startConnections());
  await runStartupStep('Init[Account]', async () => (await import('#features/account/session/startAccount')).startAccount(appScope));
  await runStartupStep('Init[Track]', async () => (await import('#core/tracking/track')).startTracking(appScope));
  await runStartupStep('Init[ResConfig]', async () => (await import('#core/onceConfig')).getMainTabPosition());
  await runStartupStep('Init[Chat]', async () => (await import('#features/chat/start')).keepMessages(appScope));
  await runStartupStep('Init[Contacts]', async () => (await import('#features/contacts/start')).keepPeople(appScope));
  await runStartupStep('Init[Wallet]', async () => (await import('#features/wallet/balances')).startBalances(appScope));
  await runStartupStep('Init[TopUp]', async () => (await import('#features/wallet/topUpPrompt')).answerShortBalances(appScope));
  await runStartupStep('Init[Purchases]', async () => (await import('#features/wallet/payments')).followPurchases(appScope));
  await runStartupStep('Init[GameInvite]', async () => (await import('#features/games/invitations/start')).showInvitations(appScope));
  await runStartupStep('Init[Orders]', async () => (await import('#features/companions/newOrders')).announceNewOrders(appScope));
  await runStartupStep('Init[Texts]', async () => (await import('#l10n/updates')).updateAppTranslations());
  if (import.meta.env.PROD) await runStartupStep('Init[Offline]', keepForOfflineStart);
}

/** A step that fails is logged, and the next one follows. */
export async function runStartupStep(label: string, step: () => unknown, { critical = false } = {}): Promise<void> {
  const begin = performance.now();
  try {
    await step();
    logInfo(label, `took ${Math.round(performance.now() - begin)} ms`);
  } catch (error) {
    (critical ? logFatal : logError)(label, 'failed', error);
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
  openWhenReady(asked);
  watch(appScope, () => {
    // Also when the sign-in ends, wherever that is: the way home then leads to the welcome page.
    const isOut = !currentUserId.value;
    queueMicrotask(() => {
      if (isOut ? !routeStackContains('login') : !openPages.peek().length) void openPage('main');
    });
    return undefined;
  });
}

/** Opens what the address asks for once its way back is there: home, or the welcome page for a step of signing in. */
function openWhenReady(addresses: readonly string[]) {
  const waiting = new Set(addresses);
  watch(appScope, () => {
    const isHome = routeStackContains('main');
    const ready = [...waiting].filter((address) => (isHome || routeStackContains('login')) && address.startsWith('login/') !== isHome);
    for (const address of ready) waiting.delete(address);
    queueMicrotask(() => ready.forEach((address) => void openAddress(address)));
    return undefined;
  });
}
