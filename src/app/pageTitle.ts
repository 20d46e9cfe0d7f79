/** Some take it from the service; a page without a heading is given up after this time. */
const PATIENCE_MS = 5000;

/**
 * Names a page that has just come on top by its heading, or by what is marked with `data-title`: for who hears the app, and for
 * the browser's tab and history. Returns how to stop waiting for it.
 */
export function nameByHeading(page: HTMLElement): () => void {
  function name(): boolean {
    const heading = page.querySelector<HTMLElement>('h1, [data-title]');
    const title = heading?.dataset.title || heading?.textContent?.trim();
    if (!title) return false;
    page.ariaLabel = title;
    document.title = title === 'Vemo' ? title : `${title} · Vemo`;
    return true;
  }
  if (name()) return () => {};
  document.title = 'Vemo';
  const observer = new MutationObserver(() => name() && observer.disconnect());
  observer.observe(page, { childList: true, subtree: true });
  const patience = setTimeout(() => observer.disconnect(), PATIENCE_MS);
  return () => {
    clearTimeout(patience);
    observer.disconnect();
  };
}
