import { logError, logInfo } from '#core/log';
import { openPage, openPages, routeStackContains } from '#core/pages';
import { firstTabKey, homeTabs, selectHomeTab } from '#core/pages/home';
import { setPageDefinitions } from '#core/pages/navigation';
import { logPageVisits } from '#core/pages/visits';
import { provideHeader } from '#core/rpc/headers';
import { watch } from '#core/scope';
import { appScope, currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { readRefreshToken } from '#features/account/session/refreshToken';
import { showAllTexts, startLanguage, wantedLanguage } from '#l10n';
import { browserHistory } from '#platform/browserHistory';
import { addressesAtStart, connectHistory, openWhenReady } from './history';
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
  // While home fills. Nothing is fetched for it when there is nothing to tell.
  if (preferenceStore.get('splashAds', '')) {
    void runStartupStep('Init[SplashAds]', async () => (await import('#features/home/announcements/announcements')).showAnnouncement());
  }
}

/** All that talks with the service is left for later when nobody is signed in: the welcome page can do without. */
async function restoreLogin() {
  if (!readRefreshToken()) return;
  void showAllTexts().catch(() => {}); // home will ask again
  const [login, home] = await Promise.all([import('#features/account/session/login'), import('#features/home/lastVisit')]);
  void home.prepareVisits();
  login.restoreLogin();
}

/** A step that fails is logged, and the next one follows. */
export async function runStartupStep(label: string, step: () => unknown): Promise<void> {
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
  selectHomeTab(homeTabs[preferenceStore.get(firstTabKey, 0)] ?? '');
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
