/** Lets the app start without a network from now on: hands what this start needed to the service worker. */
export async function keepForOfflineStart(): Promise<void> {
  if (!('serviceWorker' in navigator)) return;
  await navigator.serviceWorker.register('/sw.js');
  const { active } = await navigator.serviceWorker.ready;
  active?.postMessage({ start: performance.getEntriesByType('resource').map((resource) => resource.name) });
}
