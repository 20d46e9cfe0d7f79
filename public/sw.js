// Starts the app without a network. The page itself is always asked for anew, so no old version can stay: what is kept
// of it, and the files that it names, only serve when there is no answer.

const kept = 'vemo';
/** Where the page waits that came last, until its version has started once. */
const newest = '/newest';
const longestWaitMs = 4000;

const isBuiltFile = (url) => url.origin === location.origin && url.pathname.startsWith('/assets/');

/** Waits until all of it has come. What came is shown also where there is no room to keep it. */
async function keep(cache, request, answer) {
  try {
    await cache.put(request, answer.clone());
  } catch (error) {
    if (error.name !== 'QuotaExceededError') throw error;
  }
}

async function openPage(request) {
  const cache = await caches.open(kept);
  const old = await cache.match('/');
  try {
    const fresh = await fetch(request, old && { signal: AbortSignal.timeout(longestWaitMs) });
    if (fresh.ok) await keep(cache, newest, fresh);
    return fresh;
  } catch (error) {
    if (old) return old;
    throw error;
  }
}

async function openBuiltFile(request) {
  const cache = await caches.open(kept);
  const found = await cache.match(request);
  if (found) return found;
  const fresh = await fetch(request);
  if (fresh.ok) await keep(cache, request, fresh);
  return fresh;
}

/**
 * A start has come to its end: from now on this version serves without a network, and the files of the one before go.
 * Those of the very first start, which ran before this worker, come from the browser's own cache.
 */
async function keepStart(addresses) {
  const cache = await caches.open(kept);
  const files = addresses.filter((address) => isBuiltFile(new URL(address)));
  const page = (await cache.match(newest)) ?? (await fetch('/'));
  const text = await page.clone().text();
  const [, script] = /<script type="module"[^>]* src="([^"]+)"/.exec(text) ?? [];
  if (!files.some((address) => address.endsWith(script))) return; // a newer version, which hasn't started yet
  await Promise.all(files.map(async (address) => (await cache.match(address)) ?? cache.add(address)));
  const old = await cache.match('/');
  await cache.put('/', page);
  if (!old || (await old.text()) === text) return;
  const isOld = ({ url }) => isBuiltFile(new URL(url)) && !files.includes(url);
  await Promise.all((await cache.keys()).filter(isOld).map((request) => cache.delete(request)));
}

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('message', (event) => {
  const { start, notice } = event.data;
  event.waitUntil(start ? keepStart(start) : showNotice(notice));
});

/** Tells among the notices of the device, also while the app is closed, unless the person has the app before them in another tab: that one tells. */
async function showNotice({ title, ...options }) {
  const windows = await self.clients.matchAll({ type: 'window' });
  if (windows.some(({ visibilityState }) => visibilityState === 'visible')) return;
  await self.registration.showNotification(title, options);
}

self.addEventListener('push', (event) => event.waitUntil(showNotice(event.data.json())));

/** Somebody has tapped a notice: the app comes back, and opens what it was about. */
async function openNotice({ notification }) {
  notification.close();
  const [window] = await self.clients.matchAll({ type: 'window' });
  if (!window) return self.clients.openWindow(`/#/${notification.data}`);
  window.postMessage({ open: notification.data });
  return window.focus();
}

self.addEventListener('notificationclick', (event) => event.waitUntil(openNotice(event)));
self.addEventListener('fetch', (event) => {
  const { request } = event;
  const url = new URL(request.url);
  if (request.method !== 'GET') return;
  if (request.mode === 'navigate' && url.pathname === '/') event.respondWith(openPage(request));
  else if (isBuiltFile(url)) event.respondWith(openBuiltFile(request));
});
