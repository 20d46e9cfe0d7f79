import type { ComponentChildren } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { createScope } from '#core/scope';
import { frameRights } from '#platform/webFrame';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import type { Action } from './action';
import { createChrome } from './chrome';
import { createWebPage } from './webPage';

interface PageFrameProps {
  address: string;
  /** Another number asks the page to fetch anew what it shows. */
  changes?: number;
  /** What the page may tell or ask besides what all may, by the names that it uses */
  actions?: Readonly<Record<string, Action>>;
  /** Takes a function that runs one of the page's own, by its name. */
  remote?: { current: ((name: string) => void) | undefined };
  /** Offered when it couldn't be loaded; without, nothing stands there then. */
  onRetry?: () => void;
  class?: string;
  /** What lies over the page, as soon as it can be seen. */
  children?: ComponentChildren;
}

/** A web page as a part of one of the app's own, with nothing around it. */
export function PageFrame({ address: path, changes = 0, actions, remote, onRetry, class: className, children }: PageFrameProps) {
  const address = new URL(path, serviceUrl('/')).href;
  const [{ web, scope }] = useState(() => {
    const scope = createScope('web frame');
    return { scope, web: createWebPage({ address, chrome: createChrome(address), scope, close() {}, actions }) };
  });
  const frame = useRef<HTMLIFrameElement>(null);
  useEffect(() => scope.end, []);
  if (remote) remote.current = web.call;
  useEffect(() => {
    if (changes) web.call('refetchPageData');
  }, [changes]);
  const state = web.state.value;
  if (state === 'failed' && onRetry)
    return <NetworkErrorView error={undefined} onRetry={onRetry} class={`grid place-items-center ${className}`} />;
  if (state !== 'loading' && state !== 'shown') return null;
  return (
    <>
      <iframe
        ref={frame}
        src={web.source.value}
        title={new URL(address).hostname}
        sandbox={frameRights(address)}
        referrerpolicy="strict-origin"
        class={`border-0 ${className}`}
        onLoad={() => frame.current && web.loaded(frame.current)}
      />
      {state === 'shown' && children}
    </>
  );
}
