/**
 * What another app has handed to this one, which was opened for it. The names stand in the web app's manifest. By now the
 * address bar shows where the person is; the browser still knows the address that was opened.
 */
export function sharedInText(): string {
  const [opened] = performance.getEntriesByType('navigation');
  const query = new URL(opened?.name ?? location.href).searchParams;
  const parts = ['shared_text', 'shared_url'].flatMap((name) => query.get(name)?.trim() || []);
  return [...new Set(parts)].join(' ');
}
