import { md5Hex } from '#core/digest';
import { logError } from '#core/log';
import { getFile, type TransferOptions } from '#platform/transfer';
import { listFolder, readFile, removeFiles, writeFiles } from './files';

const tag = 'MyUtil';
/** All below it can be fetched again, so it makes way when the device is full. */
const downloads = 'download';
type Progress = NonNullable<TransferOptions['onProgress']>;

const running = new Map<string, { result: Promise<string | undefined>; listeners: Set<Progress> }>();

/** Runs one download for all who want the same thing at a time. A failure is logged and gives nothing; the next call tries again. */
function once(path: string, onProgress: Progress | undefined, fetch: (onProgress: Progress) => Promise<unknown>) {
  let download = running.get(path);
  if (!download) {
    const listeners = new Set<Progress>();
    const tell: Progress = (done, total) => {
      for (const listener of listeners) listener(done, total);
    };
    const result = fetch(tell)
      .then(
        () => path,
        (error) => {
          logError(tag, `"${path}" could not be downloaded`, error);
          return undefined;
        },
      )
      .finally(() => running.delete(path));
    download = { result, listeners };
    running.set(path, download);
  }
  if (onProgress) download.listeners.add(onProgress);
  return download.result;
}

/** Keeps the file of an address on the device and gives its path; nothing, when it can't be had. */
export async function runDownload(url: string, onProgress?: Progress): Promise<string | undefined> {
  if (!url.trim()) return undefined;
  const path = `${downloads}/${md5Hex(url)}`;
  return once(path, onProgress, async (tell) => {
    if (!(await readFile(path))) await writeFiles([[path, await getFile(url, { onProgress: tell })]]);
  });
}

/** Keeps the file of an address as it is in a folder of that name, and gives its path; nothing, when it can't be had. */
export async function downInto(url: string, name: string): Promise<string | undefined> {
  const path = `${downloads}/${name}/${url.split(/[?#]/, 1)[0]!.split('/').at(-1)}`;
  return once(path, undefined, async (onProgress) => {
    if (!(await readFile(path))) await writeFiles([[path, await getFile(url, { onProgress })]]);
  });
}

/** Removes a folder of downloads, when a newer one has taken its place. */
export const dropDownload = (name: string): Promise<void> => removeFiles(`${downloads}/${name}`);

/** The folder of that name, if `downAndUnzip` has filled it. */
export async function existingDownloadPath(name: string): Promise<string | undefined> {
  const folder = `${downloads}/${name}`;
  return (await listFolder(folder)).length > 0 ? folder : undefined;
}

/**
 * Unpacks the zip file of an address into a folder and gives the folder's path; nothing, when it can't be had.
 * A filled folder is never fetched again: put a version or a digest of the address into its name.
 */
export async function downAndUnzip(url: string, name: string): Promise<string | undefined> {
  const known = await existingDownloadPath(name);
  if (known || !url.trim()) return known;
  const folder = `${downloads}/${name}`;
  return once(folder, undefined, async (onProgress) => {
    const [packed, { unzipSync }] = await Promise.all([getFile(url, { onProgress }), import('fflate')]);
    const entries = Object.entries(unzipSync(new Uint8Array(await packed.arrayBuffer())));
    const files = entries.filter(([entry]) => !entry.endsWith('/') && !/^\/|(^|[/\\])\.\.([/\\]|$)/.test(entry));
    if (files.length === 0) throw new Error('the package is empty');
    await writeFiles(
      files.map(([entry, bytes]) => [`${folder}/${entry}`, new Blob([bytes as Uint8Array<ArrayBuffer>], { type: typeOf(entry) })]),
    );
  });
}

/** Browsers show these only when told what they are. */
const typeOf = (name: string) => (name.endsWith('.svg') ? 'image/svg+xml' : name.endsWith('.json') ? 'application/json' : '');

/** The animation at the top of an unpacked folder. */
export async function findAnimationJson(folder: string): Promise<string | undefined> {
  const paths = await listFolder(folder);
  return paths.find((path) => path.includes('.json') && !path.slice(folder.length + 1).includes('/'));
}

export const clearDownloads = (): Promise<void> => removeFiles(downloads);
