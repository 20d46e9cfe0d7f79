interface BurstWindow {
  count: number;
  start: number;
  last: number;
}
const windows = new Map<string, BurstWindow>();

const oftenCalled = new Set([
  '/Orvath.api.messenger.Messenger/SyncGroupMessage',
  '/Orvath.api.pay.Pay/VerifyPayOrder',
  '/Orvath.api.profile.Profile/GetUserCurrentDecoration',
]);

/** Messages leave one after the other as it is, and whoever comes out of a tunnel has many. */
const oneByOne = '/Orvath.api.messenger.Messenger/SendMessage';

export const forgetCounts = (): void => windows.clear();

/** Counts a call; true when its path is called too often: a few times within a second, or more within three. */
export function isBurst(path: string, now: number): boolean {
  if (path === oneByOne) return false;
  const [low, high] = oftenCalled.has(path) ? [15, 25] : [10, 15];
  const window = windows.get(path) ?? { count: 0, start: now, last: now };
  windows.set(path, window);

  if (now - window.start < 3000) window.count += 1;
  else if (now - window.last < 1000) Object.assign(window, { count: 2, start: window.last });
  else Object.assign(window, { count: 1, start: now });
  window.last = now;

  const span = now - window.start;
  return window.count >= high ? span <= 3000 : window.count >= low && span <= 1000;
}
