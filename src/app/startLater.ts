import { untilArrived } from '#core/code/fetchCode';
import { topPage } from '#core/pages';
import { FRAME_METER } from '#core/performance';
import { watch } from '#core/scope';
import { appScope, currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { showAllTexts } from '#l10n';
import { whenIdle } from '#platform/idle';
import { keepForOfflineStart } from '#platform/offlineStart';
import { homeFirst } from './homeFirst';
import { runStartupStep } from './start';
import { fetchPage } from './table';

/** Much works only with these: what the network doesn't bring is asked for until it has come. */
async function step(label: string, run: () => unknown): Promise<void> {
  await whenIdle();
  await runStartupStep(label, () => untilArrived(async () => run()));
}

const isToldSomething = () => topPage.value?.name === 'splash_ads';

const signedIn = () => new Promise<void>((done) => void currentUserId.subscribe((uid) => uid && done()));
const keepStart = () => step('Init[Offline]', keepForOfflineStart);

/** Leads on from home: to what waits for the person, or back into their room. What they are told at the start, they see to its end. */
async function leadOn(): Promise<void> {
  const telling = appScope.child('announcement');
  await new Promise<void>((done) => void watch(telling, () => void (isToldSomething() || done()))).finally(telling.end);
  await step('Init[Jump]', async () => void (await import('./jump')).checkPushRoute());
  await step('Init[Room]', async () => (await import('#features/room/entry/lastRoom')).enterLastRoom());
}

/** What the first page doesn't need, one after the other while nobody waits for the app. */
export async function startLater(): Promise<void> {
  void step('Init[Errors]', async () => (await import('./reportError')).offerNewVersion(appScope)); // soon there is much that can fail
  await step('Init[Grpc]', async () => (await import('./connections')).startConnections());
  await step('Init[Account]', async () => (await import('#features/account/session/startAccount')).startAccount(appScope));
  await step('Init[Hive]', async () => (await import('./stores')).startStores(appScope));
  await homeFirst();
  if (import.meta.env.PROD) await step('Init[LastLook]', async () => (await import('./keepLastLook')).keepLastLook(appScope));
  await step('Init[TimeZone]', async () => (await import('./connections')).tellTimeZone());
  await step('Init[AllTexts]', showAllTexts);
  const leading = currentUserId.peek() ? leadOn() : undefined;
  if (!isToldSomething()) await leading;
  await step('Init[Mouse]', async () => (await import('#ui/pages/dragStrips')).dragStrips());
  await step('Init[Pictures]', async () => (await import('#ui/pictures/latePictures')).askForLatePictures(appScope));
  await step('Init[Track]', async () => (await import('#core/tracking/track')).startTracking(appScope));
  if (!currentUserId.peek()) {
    // All that follows is of rooms, chats and friends: a newcomer's phone has enough to fetch.
    if (import.meta.env.PROD) await keepStart();
    await signedIn();
    await homeFirst();
  }
  await step('Init[Praise]', async () => (await import('#features/room/praise/received')).tellOfPraise(appScope));
  await step('Init[Chat]', async () => (await import('#features/chat/start')).keepMessages(appScope));
  await step('Init[Session]', async () => (await import('./keepers')).keepSession(appScope));
  // Nobody waits for the pages that are opened most, and they open without a network, too.
  await step('Init[RoomPage]', () => fetchPage('channel_live'));
  await step('Init[Conversation]', () => fetchPage('chat'));
  await step('Init[Calls]', async () => (await import('#features/calls/calling')).keepCalls(appScope));
  await step('Init[Faults]', async () => (await import('./tellAboutFault')).answerFaultReports(appScope));
  await step('Init[ResConfig]', async () => (await import('#core/onceConfig')).getMainTabPosition());
  await step('Init[TopUp]', async () => (await import('#features/wallet/topUpPrompt')).answerShortBalances(appScope));
  await step('Init[Purchases]', async () => (await import('#features/wallet/payments')).followPurchases(appScope));
  await step('Init[Notices]', async () => (await import('#features/notices/notices')).showNotices(appScope));
  await step('Init[Banners]', async () => (await import('#features/world-banners/showWorldBanners')).showWorldBanners(appScope));
  await step('Init[GameInvite]', async () => (await import('#features/games/invitations/start')).showInvitations(appScope));
  await step('Init[Championship]', async () => (await import('#features/championship/match/callToGame')).callToGames(appScope));
  await step('Init[TeamNews]', async () => (await import('#features/championship/match/teamNews')).tellOfTeam(appScope));
  await leading; // a sheet over an announcement would keep the person from it
  await step('Init[Shared]', async () => (await import('#features/share/sharedIn')).receiveShared(appScope));
  await step('Init[Orders]', async () => (await import('#features/companions/orders/announceNewOrders')).announceNewOrders(appScope));
  await step('Init[Hired]', async () => (await import('#features/companions/application/tellAnswer')).tellAnswer(appScope));
  await step('Init[NextAds]', async () => (await import('#features/home/announcements/announcements')).refreshAnnouncements());
  await step('Init[Updates]', async () => void (await import('#features/profile/settings/updates')).checkUpdate());
  await step('Init[Texts]', async () => (await import('#l10n/updates')).updateAppTranslations());
  if (preferenceStore.get(FRAME_METER, false)) await step('Init[FrameMeter]', async () => (await import('./frameMeter')).showFrameMeter());
  if (import.meta.env.PROD) await keepStart();
}
