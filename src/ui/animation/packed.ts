import { unzipSync } from 'fflate';
import { fetchBytes, type OpenPlayer } from './player';

const isOwn = (path: string) => !/(^|\/)\.|__macosx\//i.test(path);

/** The film in an archive, wherever it lies. Without one, the archive is a Lottie file with its pictures. */
export function filmIn(archive: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  const paths: string[] = [];
  const look = ({ name }: { name: string }) => {
    if (isOwn(name)) paths.push(name);
    return false; // unpacks nothing yet
  };
  unzipSync(archive, { filter: look });
  const film = paths.find((path) => /\.mp4$/i.test(path)) ?? paths.find((path) => /\.vap$/i.test(path));
  return film === undefined ? undefined : unzipSync(archive, { filter: ({ name }) => name === film })[film]!.slice();
}

/** Plays what an archive holds. */
export const openPlayer: OpenPlayer = async (host, address, options) => {
  const archive = await fetchBytes(address, options.scope);
  const film = filmIn(archive);
  const unpacked = URL.createObjectURL(new Blob([film ?? archive]));
  try {
    return await (await (film ? import('./video') : import('./lottie'))).openPlayer(host, unpacked, options);
  } finally {
    URL.revokeObjectURL(unpacked);
  }
};
