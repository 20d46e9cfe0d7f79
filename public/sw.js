// Starts the app without a network. The page itself is always asked for anew, so no old version can stay: what is kept
// of it, and the files that it names, only serve when there is no answer.

const kept = 'vemo';
const longestWaitMs = 4000;

const isBuiltFile = (url) => url.origin === location.origin && url.pathname.startsWith('/assets/');

async function openPage(request) {
  const cache = await caches.open(kept);
  const old = await cache.match('/');
  try {
    const fresh = await fetch(request, old && { signal: AbortSignal.timeout(longestWaitMs) });
    if (fresh.ok) await keepPage(fresh.clone(), old);
    return fresh;
  } catch (error) {
    if (old) return old;
    throw error;
  }
}

/** A new version brings its own files; those of the old one go. */
async function keepPage(fresh, old) {
  const text = await fresh.clone().text();
  if (old && (await old.clone().text()) !== text) await caches.delete(kept);
  await (await caches.open(kept)).put('/', fresh);
}

async function openBuiltFile(request) {
  const cache = await caches.open(kept);
  const found = await cache.match(request);
  if (found) return found;
  const fresh = await fetch(request);
  if (fresh.ok) await cache.put(request, fresh.clone());
  return fresh;
}

/** The first start ran before this worker: its files come from the browser's own cache. */
async function keepStart(addresses) {
  const cache = await caches.open(kept);
  const files = addresses.filter((address) => isBuiltFile(new URL(address)));
  await Promise.all(['/', ...files].map(async (address) => (await cache.match(address)) ?? cache.add(address)));
}

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('message', (event) => {
  const { start, notice } = event.data;
  event.waitUntil(start ? keepStart(start) : showNotice(notice));
});

/** Tells among the notices of the device, unless the person has the app before them in another tab: that one tells. */
async function showNotice({ title, ...options }) {
  const windows = await self.clients.matchAll({ type: 'window' });
  if (windows.some(({ visibilityState }) => visibilityState === 'visible')) return;
  await self.registration.showNotification(title, options);
}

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
