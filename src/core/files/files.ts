import type { Scope } from '#core/scope';
import { deviceStore } from '#platform/deviceStore';

// Files live in the origin's own store rather than its file system: every browser can write there, and a folder arrives whole or not at all.
const keyOf = (path: string) => `file/${path}`;

export async function readFile(path: string): Promise<Blob | undefined> {
  return (await deviceStore.get(keyOf(path))) as Blob | undefined;
}

/** Writes all of the files or none. */
export function writeFiles(files: Iterable<readonly [path: string, content: Blob]>): Promise<void> {
  return deviceStore.write(Array.from(files, ([path, content]) => [keyOf(path), content]));
}

/** The paths of all files in a folder and below it, in order of their names. */
export async function listFolder(folder: string): Promise<string[]> {
  return (await deviceStore.keys(keyOf(`${folder}/`))).map((key) => key.slice(keyOf('').length));
}

/** Removes a file, or a folder with all that is in it. */
export async function removeFiles(path: string): Promise<void> {
  const paths = [path, ...(await listFolder(path))];
  await deviceStore.write(paths.map((each) => [keyOf(each), undefined]));
}

/** An address under which a picture, a sound or a video on this device can be shown, until the scope ends. */
export async function fileAddress(path: string, scope: Scope): Promise<string | undefined> {
  const file = await readFile(path);
  if (!file || scope.ended) return undefined;
  const address = URL.createObjectURL(file);
  scope.own(() => URL.revokeObjectURL(address));
  return address;
}
