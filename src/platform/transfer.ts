export interface TransferOptions {
  /** Both in bytes. Not told when the other side doesn't say how much there is. */
  onProgress?: (done: number, total: number) => void;
  signal?: AbortSignal;
}

const STALL_MS = 20_000;

/** Ends a transfer in which nothing moves, however long the whole takes on a slow line. */
function watchStall(abort: () => void) {
  let timer = setTimeout(abort, STALL_MS);
  return {
    moved() {
      clearTimeout(timer);
      timer = setTimeout(abort, STALL_MS);
    },
    end: () => clearTimeout(timer),
  };
}
const stalled = () => new DOMException('nothing moved for too long', 'TimeoutError');

export interface PutAnswer {
  status: number;
  statusText: string;
  /** By which the file service finds this request in its own log. */
  requestId: string | null;
}
export interface PutOptions extends TransferOptions {
  /** Without one, none is sent. */
  contentType?: string;
}

/** Puts a file to an address. Only a missing answer is an error. */
export async function putFile(file: Blob, url: string, options: PutOptions = {}): Promise<PutAnswer> {
  const { contentType = '', signal } = options;
  signal?.throwIfAborted();
  const body = file.slice(0, file.size, contentType);
  if (typeof XMLHttpRequest !== 'undefined') return putWithProgress(body, url, options);
  const answer = await fetch(url, { method: 'PUT', body, signal });
  options.onProgress?.(file.size, file.size);
  return { status: answer.status, statusText: answer.statusText, requestId: answer.headers.get('x-oss-request-id') };
}

/** Of all that browsers offer, only this tells how far an upload is. */
function putWithProgress(body: Blob, url: string, { onProgress, signal }: PutOptions): Promise<PutAnswer> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const fail = (reason: unknown) => {
      reject(reason);
      request.abort();
    };
    const stall = watchStall(() => fail(stalled()));
    const cancel = () => fail(signal?.reason);
    signal?.addEventListener('abort', cancel);
    request.upload.onprogress = ({ loaded, total }) => {
      stall.moved();
      onProgress?.(loaded, total);
    };
    request.onload = () =>
      resolve({ status: request.status, statusText: request.statusText, requestId: request.getResponseHeader('x-oss-request-id') });
    request.onerror = () => reject(new TypeError('the connection failed'));
    request.onloadend = () => {
      stall.end();
      signal?.removeEventListener('abort', cancel);
    };
    request.open('PUT', url);
    request.send(body);
  });
}

const TRIES = 3;

/** What doesn't begin to come is asked for anew: a song may still be recorded then, or a line have died unnoticed. */
async function beginToGet(url: string, signal: AbortSignal, tries = TRIES): Promise<Response> {
  const abort = new AbortController();
  const stall = watchStall(() => abort.abort(stalled()));
  try {
    return await fetch(url, { signal: AbortSignal.any([signal, abort.signal]) });
  } catch (error) {
    if (!abort.signal.aborted || signal.aborted || tries === 1) throw error;
  } finally {
    stall.end();
  }
  return beginToGet(url, signal, tries - 1);
}

/** Gets a whole file; any answer but a good one is an error. */
export async function getFile(url: string, { onProgress, signal }: TransferOptions = {}): Promise<Blob> {
  const abort = new AbortController();
  const answer = await beginToGet(url, signal ? AbortSignal.any([signal, abort.signal]) : abort.signal);
  if (!answer.ok) throw new Error(`${answer.status} ${answer.statusText}`);
  const stall = watchStall(() => abort.abort(stalled()));
  try {
    const total = Number(answer.headers.get('content-length')) || undefined;
    const parts: Uint8Array<ArrayBuffer>[] = [];
    let done = 0;
    const reader = answer.body?.getReader();
    for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
      parts.push(part.value);
      done += part.value.length;
      stall.moved();
      if (total) onProgress?.(Math.min(done, total), total);
    }
    return new Blob(parts, { type: answer.headers.get('content-type') ?? '' });
  } finally {
    stall.end();
  }
}
