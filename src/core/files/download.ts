import { md5Hex } from '#core/digest';
import { logError } from '#core/log';
import { getFile, type TransferOptions } from '#platform/transfer';
import { listFolder, readFile, removeFiles, writeFiles } from './files';

const tag = 'MyUtil';
/** All below it can be fetched again, so it makes way when the device is full. */
const downloads = 'download';
type Progress = NonNullable<TransferOptions['onProgress']>;

const running = new Map<string, { result: Promise<string | undefined>; listeners: Set<Progress> }>();

/** Keeps the file of an address under a path, once for all who want it at a time. A failure is logged and gives nothing; the next call tries again. */
function keep(url: string, path: string, onProgress?: Progress): Promise<string | undefined> {
  let download = running.get(path);
  if (!download) {
    const listeners = new Set<Progress>();
    const tell: Progress = (done, total) => {
      for (const listener of listeners) listener(done, total);
    };
    const bring = async () => {
      if (!(await readFile(path))) await writeFiles([[path, await getFile(url, { onProgress: tell })]]);
    };
    const result = bring()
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
  return keep(url, `${downloads}/${md5Hex(url)}`, onProgress);
}

/** Keeps the file of an address as it is in a folder of that name, and gives its path; nothing, when it can't be had. */
export const downloadInto = (url: string, name: string): Promise<string | undefined> =>
  keep(url, `${downloads}/${name}/${url.split(/[?#]/, 1)[0]!.split('/').at(-1)}`);

/** Removes a folder of downloads, when a newer one has taken its place. */
export const dropDownload = (name: string): Promise<void> => removeFiles(`${downloads}/${name}`);

/** The folder of that name, if there is something in it. */
export async function existingDownloadPath(name: string): Promise<string | undefined> {
  const folder = `${downloads}/${name}`;
  return (await listFolder(folder)).length > 0 ? folder : undefined;
}

/** How many bytes of what was fetched lie on the device: songs, animations, sounds, pictures. */
export async function measureDownloads(): Promise<number> {
  let bytes = 0;
  for (const path of await listFolder(downloads)) bytes += (await readFile(path))?.size ?? 0;
  return bytes;
}

export const clearDownloads = (): Promise<void> => removeFiles(downloads);

/** Lets go of all that was fetched, one after the other, and tells how many bytes it was. What is needed again comes anew. */
export async function releaseDownloads(onProgress: (part: number) => void): Promise<number> {
  const paths = await listFolder(downloads);
  let bytes = 0;
  for (const [index, path] of paths.entries()) {
    bytes += (await readFile(path))?.size ?? 0;
    await removeFiles(path);
    onProgress((index + 1) / paths.length);
  }
  return bytes;
}
