import { unzipSync, zipSync } from 'fflate';
import { fetchBytes, type OpenPlayer, type Player } from './player';

const isOwn = (path: string) => !/(^|\/)\.|__macosx\//i.test(path);

/** The film in an archive goes first, wherever it lies, then an SVGA. Without either it is a Lottie file with its pictures. */
const kinds = [
  { ending: /\.mp4$/i, load: () => import('./video') },
  { ending: /\.vap$/i, load: () => import('./video') },
  { ending: /\.json$/i, load: () => import('./lottie') },
  { ending: /\.svga$/i, load: () => import('./svga') },
];
/** What rides are made of: the animal or car, and what is around it. Each plays by itself, the first one below. */
const parts = [/(^|\/)decorate[^/]*\//i, /(^|\/)pet[^/]*\//i];
/** Descriptions beside an animation, which are none */
const isSettings = (path: string) => /(^|\/)(config|vapc)\.json$/i.test(path);

/** The files of an archive that play, and what they are. */
export function playableIn(archive: Uint8Array): { path: string; kind: (typeof kinds)[number] }[] {
  const paths: string[] = [];
  const look = ({ name }: { name: string }) => {
    if (isOwn(name) && !isSettings(name)) paths.push(name);
    return false; // unpacks nothing yet
  };
  unzipSync(archive, { filter: look });
  const best = (among: readonly string[]) => {
    for (const kind of kinds) {
      const path = among.find((each) => kind.ending.test(each));
      if (path) return [{ path, kind }];
    }
    return [];
  };
  const ofParts = parts.flatMap((part) => best(paths.filter((path) => part.test(path))));
  return ofParts.length ? ofParts : best(paths);
}

/** Plays what an archive holds; of several parts each in a layer of its own, until the last one ends. */
export const openPlayer: OpenPlayer = async (host, address, options) => {
  const archive = await fetchBytes(address, options.scope);
  const playable = playableIn(archive);
  if (!playable.length) throw new Error('the archive holds no animation');
  let left = playable.length;
  const onEnd = () => {
    if (--left === 0) options.onEnd();
  };
  const players: Player[] = [];
  for (const { path, kind } of playable) {
    const layer = document.createElement('div');
    if (playable.length > 1) {
      layer.style.cssText = 'position:absolute;inset:0';
      host.append(layer);
      options.scope.own(() => layer.remove());
    }
    // A Lottie file finds its pictures beside it in the archive.
    const isLottie = path.endsWith('.json');
    const folder = path.slice(0, path.lastIndexOf('/') + 1);
    const wanted = ({ name }: { name: string }) => (isLottie ? name.startsWith(folder) && !isSettings(name) : name === path);
    const files = unzipSync(archive, { filter: wanted });
    const unpacked = URL.createObjectURL(new Blob([isLottie ? zipSync(files, { level: 0 }).slice() : files[path]!.slice()]));
    try {
      const { openPlayer: open } = await kind.load();
      players.push(await open(playable.length > 1 ? layer : host, unpacked, { ...options, onEnd }));
    } finally {
      URL.revokeObjectURL(unpacked);
    }
  }
  return {
    play() {
      for (const player of players) player.play();
    },
    pause() {
      for (const player of players) player.pause();
    },
  };
};
