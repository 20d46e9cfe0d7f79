/** How many bytes of files the app keeps on this device, so as to start and show them again without the network. */
export async function measureCache(): Promise<number> {
  if (!('caches' in globalThis)) return 0; // only pages with a secure address have them
  let bytes = 0;
  for (const name of await caches.keys()) {
    const cache = await caches.open(name);
    for (const request of await cache.keys()) bytes += (await (await cache.match(request))?.blob())?.size ?? 0;
  }
  return bytes;
}

/** Lets go of them all; what is needed again comes anew. */
export async function clearCache(): Promise<void> {
  if (!('caches' in globalThis)) return;
  for (const name of await caches.keys()) await caches.delete(name);
}
