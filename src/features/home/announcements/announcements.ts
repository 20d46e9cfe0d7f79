import { create, fromBinary, fromJsonString, toJsonString } from '@bufbuild/protobuf';
import { runDownload } from '#core/files/download';
import { readFile } from '#core/files/files';
import { openPage, topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { preferenceStore } from '#core/store/settings';
import { type OpenScreenAdMeta as Announcement, App, OpenScreenAdListSchema } from '#proto/app/app_pb';

const KEY = 'APP_OPENSCREEN_AD';
const onceADay: HowOften = { key: 'splash_ads_last_shown', nights: 1 };
/** An answer that takes longer holds nobody up: what may be over isn't told then. The service may set another limit. */
const CHECK_MS = 1000;
const CHECK_LIMIT = 'open_screen_time';
/** Later, people are looking at home already. */
const LATEST_MS = 5000;

/** What is told when the app starts, kept on the device with its pictures: a start waits for nothing. */
export async function refreshAnnouncements(): Promise<void> {
  if (!currentUserId.peek()) return;
  const { config } = await unaryCall(App.method.getAppConfigure, { keys: [KEY] }, { silent: true });
  const told = config[KEY] ? fromBinary(OpenScreenAdListSchema, config[KEY]) : create(OpenScreenAdListSchema);
  preferenceStore.set(CHECK_LIMIT, Number(told.openScreenTime));
  const advertisement = told.advertisement.sort((one, other) => one.priority - other.priority);
  for (const { imageUrl } of advertisement) if (!(await runDownload(new URL(imageUrl, location.href).href))) return;
  if (!advertisement.length) return preferenceStore.set('splashAds', undefined);
  preferenceStore.set('splashAds', toJsonString(OpenScreenAdListSchema, create(OpenScreenAdListSchema, { advertisement })));
}

/** The one whose turn it is: from `turn` on, or else from the beginning. */
export function nextAnnouncement(list: readonly Announcement[], turn: number, now = Date.now()): Announcement | undefined {
  const current = list.filter(({ endAt }) => Number(endAt) * 1000 > now);
  return current.find(({ priority }) => priority >= turn) ?? current[0];
}

function keptAnnouncements(): readonly Announcement[] {
  const kept = preferenceStore.get('splashAds', '');
  return kept ? fromJsonString(OpenScreenAdListSchema, kept, { ignoreUnknownFields: true }).advertisement : [];
}

async function isStillValid({ check, adId }: Announcement): Promise<boolean> {
  if (!check) return true;
  const timeoutMs = preferenceStore.get(CHECK_LIMIT, 0) || CHECK_MS;
  const asked = unaryCall(App.method.checkOpenScreenAds, { adIds: [adId] }, { silent: true, timeoutMs });
  return asked.then(({ isValidMap }) => isValidMap[`${adId}`] === true).catch(() => false);
}

/** Once a day, whoever opens the app at home is told something first. */
export async function showAnnouncement(): Promise<void> {
  const isHome = () => currentUserId.peek() > 0n && topPage.peek()?.name === 'main';
  const list = keptAnnouncements();
  const announcement = nextAnnouncement(list, preferenceStore.get('adPriority', 1));
  if (!announcement || !isHome() || !isDue(onceADay) || !(await isStillValid(announcement)) || !isHome()) return;
  const [picture] = await Promise.all([
    runDownload(new URL(announcement.imageUrl, location.href).href).then((path) => readFile(path ?? '')),
    import('./AnnouncementPage'), // so that nothing white comes before it
  ]);
  if (!picture || !isHome() || performance.now() > LATEST_MS) return;
  noteShown(onceADay);
  preferenceStore.set('adPriority', announcement.priority < (list.at(-1)?.priority ?? 0) ? announcement.priority + 1 : 1);
  void openPage('splash_ads', { announcement, picture }, { transition: 'none' });
}
