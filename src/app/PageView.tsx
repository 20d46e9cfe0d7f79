import { useSignal } from '@preact/signals';
import type { ComponentType } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { untilArrived } from '#core/code/fetchCode';
import { logError } from '#core/log';
import type { OpenPage, PageProps } from '#core/pages';
import { showAllTexts } from '#l10n';
import { LoadingView } from '#ui/lists/StatePlaceholder';
import { PageNotice } from './PageNotice';

export type View = ComponentType<PageProps>;
/** Fetches the code of a page; a bundler makes a chunk of each. */
export type LoadView = () => Promise<{ default: View }>;

const loaded = new Map<LoadView, View>();

export async function loadView(name: string, load: LoadView): Promise<View> {
  const known = loaded.get(load);
  if (known) return known;
  // The welcome page finds its texts beside those of the app itself.
  const [view] = await Promise.all([load(), name !== 'login' && showAllTexts()]);
  loaded.set(load, view.default);
  return view.default;
}

/** So long a sheet waits for its code before it comes up, see `.awaited` in `layers.css`. */
const SHEET_WAITS_MS = 600;

interface PageViewProps {
  page: OpenPage;
  load: LoadView;
}

/** Draws a page as soon as its code is there. */
export function PageView({ page, load }: PageViewProps) {
  const view = useSignal(loaded.get(load));
  const failed = useSignal(false);
  const opened = useRef(performance.now());
  const isLate = useRef(false);

  const bring = async () => {
    try {
      const found = await loadView(page.name, load);
      isLate.current = performance.now() - opened.current > SHEET_WAITS_MS;
      view.value = found;
    } catch (error) {
      logError('pages', `the code of "${page.name}" could not be loaded`, error);
      failed.value = true;
      if (!page.scope.ended) throw error; // nobody waits for a page that was closed
    }
  };
  const retry = () => {
    failed.value = false;
    bring().catch(() => {}); // the notice is back then
  };
  // What the network or a busy device kept back comes by itself later: nobody has to ask for it.
  useLayoutEffect(() => void untilArrived(bring).catch(() => {}), [load]);

  // The page's place took the focus before there was a field in it to hand it on to.
  useLayoutEffect(() => {
    const place = document.activeElement;
    if (place?.classList.contains('layer')) place.querySelector<HTMLElement>('[autofocus]')?.focus();
  }, [view.value]);

  const Page = view.value;
  if (Page) {
    return (
      <>
        <Page parameters={page.parameters} scope={page.scope} page={page} />
        {isLate.current && <i class="awaited" hidden /> /* Without it, a sheet that is there already would come up again. */}
      </>
    );
  }
  if (failed.value) return <PageNotice kind="unloaded" onRetry={retry} />;
  return <LoadingView class="awaited grid size-full place-items-center" />;
}
