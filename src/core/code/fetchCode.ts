import { defineEvent, postEvent } from '#core/events';
import { logWarn } from '#core/log';
import { ServiceError, StatusCode } from '#core/rpc/serviceError';
import { comebacks } from '#platform/connection/network';
import { hasJustTapped } from '#platform/tapped';

/** Somebody has tapped on what only a newer version of the app has the code of. */
export const codeOutdated = defineEvent('codeOutdated');

const LONGEST_MS = 30_000;
const notFound = 404;
const MISSING = 'code did not arrive';

/** Files that have arrived, or are on their way. */
const files = new Map<string, Promise<void>>();

/**
 * The build puts this around every `import()`. Browsers remember for good that a script failed, so it is asked for only when
 * all its files are there: then the next tap can work. It fails like a call, and is told like one; what nobody has tapped
 * for fails in silence.
 * @public
 */
export async function fetchCode<Module>(load: () => Promise<Module>, names: readonly string[] = []): Promise<Module> {
  const isTapped = hasJustTapped();
  try {
    await Promise.all(names.map((name) => fetchFile(new URL(name, document.baseURI).href)));
  } catch (cause) {
    const error = new ServiceError(StatusCode.unavailable, MISSING, { cause });
    const isOutdated = cause === notFound;
    error.muted = isOutdated || !isTapped;
    if (isOutdated && isTapped) postEvent(codeOutdated, undefined);
    throw error;
  }
  return load();
}

/** Whether only the network kept some code from arriving, so that another try may bring it. */
const canStillArrive = (error: unknown): boolean => error instanceof ServiceError && error.message === MISSING && error.cause !== notFound;

const PAUSE_MS = 3000;

/** Does something that needs code of its own, and tries again as long as only the network keeps that back. */
export async function untilArrived<Result>(work: () => Promise<Result>): Promise<Result> {
  for (;;) {
    try {
      return await work();
    } catch (error) {
      if (!canStillArrive(error)) throw error;
      logWarn('code', 'has not arrived yet, and is asked for again', error);
    }
    await pause();
  }
}

/** Until another try makes sense: after a moment, or as soon as the network is back. */
function pause(): Promise<void> {
  return new Promise((resolve) => {
    const known = comebacks.peek();
    const end = () => {
      clearTimeout(timer);
      stop();
      resolve();
    };
    const timer = setTimeout(end, PAUSE_MS);
    const stop = comebacks.subscribe((count) => count !== known && end());
  });
}

function fetchFile(address: string): Promise<void> {
  // What the page itself names is there, or nothing would run.
  if (!files.size)
    for (const named of document.querySelectorAll<HTMLScriptElement | HTMLLinkElement>(
      'script[src], link[rel=stylesheet], link[rel=modulepreload]',
    ))
      files.set('src' in named ? named.src : named.href, Promise.resolve());
  const known = files.get(address);
  if (known) return known;
  const coming = address.endsWith('.css') ? addStyles(address) : read(address);
  files.set(address, coming);
  coming.catch(() => files.delete(address));
  return coming;
}

async function read(address: string): Promise<void> {
  const response = await fetch(address, { signal: AbortSignal.timeout(LONGEST_MS) });
  if (!response.ok) throw response.status;
  await response.arrayBuffer();
}

async function addStyles(address: string): Promise<void> {
  await read(address);
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = address;
  await new Promise((resolve, reject) => {
    link.onload = resolve;
    link.onerror = reject;
    document.head.append(link);
  });
}
