import { signal } from '@preact/signals';
import { database, runDbSafely } from '#core/database/database';
import { md5Hex } from '#core/digest';
import { readFile, removeFiles, writeFiles } from '#core/files/files';
import { logError } from '#core/log';
import { sessionScope } from '#core/session';

/** A song that the person keeps on this device for rooms. */
export interface OwnSong {
  id: string;
  name: string;
  singer: string;
  path: string;
}

const TAG = 'local_music';
const columns = 'music_hash AS id, music_name AS name, music_singer AS singer, music_path AS path';

/** Empty until they are looked for, and again for the next person on this device. */
export const ownSongs = signal<readonly OwnSong[]>([]);

/** Looks what is there. Songs whose files have gone are forgotten, once `unlist` has taken them off the room's list. */
export async function loadOwnSongs(unlist: (ids: readonly string[]) => Promise<unknown>): Promise<void> {
  const before = ownSongs.peek();
  const kept = await runDbSafely(TAG, () => database.all<OwnSong>(`SELECT ${columns} FROM channel_local_music ORDER BY rowid`), []);
  const isThere = await Promise.all(kept.map(async ({ path }) => Boolean(await readFile(path))));
  if (!ownSongs.peek().length) sessionScope().own(forgetAll);
  // Some may have come in while this looked.
  const added = ownSongs.peek().filter((song) => !before.includes(song) && !kept.some(({ id }) => id === song.id));
  ownSongs.value = [...kept.filter((_, index) => isThere[index]), ...added];
  const lost = kept.filter((_, index) => !isThere[index]);
  if (!lost.length) return;
  await unlist(lost.map(({ id }) => id));
  for (const song of lost) await forget(song);
}

const forgetAll = () => {
  ownSongs.value = [];
};

const forget = ({ id }: OwnSong) =>
  runDbSafely(TAG, () => database.run('DELETE FROM channel_local_music WHERE music_hash = ?', [id]), undefined);

/** Title and artist as the file tells them, else as it is called. Nothing for a file that holds no sound. */
async function readSong(file: File): Promise<{ name: string; singer: string } | undefined> {
  const { ALL_FORMATS, BlobSource, Input } = await import('mediabunny');
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) });
  try {
    if (!(await input.getPrimaryAudioTrack())) return undefined;
    const { title, artist } = await input.getMetadataTags();
    return { name: title || file.name.replace(/\.[^.]+$/, ''), singer: artist ?? '' };
  } catch (error) {
    logError(TAG, `"${file.name}" is no song`, error);
    return undefined;
  } finally {
    input.dispose();
  }
}

/** Takes songs over from the device's files. Returns those that are new here, and the names of files that hold no song. */
export async function addOwnSongs(files: readonly File[]): Promise<{ added: OwnSong[]; refused: string[] }> {
  const added: OwnSong[] = [];
  const refused: string[] = [];
  for (const file of files) {
    const tags = await readSong(file);
    if (!tags) {
      refused.push(file.name);
      continue;
    }
    const id = md5Hex(`${file.name} ${file.size} ${file.lastModified}`);
    if (ownSongs.peek().some((song) => song.id === id)) continue;
    const song: OwnSong = { id, ...tags, path: `music/${id}` };
    await writeFiles([[song.path, file]]);
    await database.run(
      'INSERT OR REPLACE INTO channel_local_music (music_hash, music_singer, music_name, music_path, music_is_need_sync) VALUES (?, ?, ?, ?, 0)',
      [song.id, song.singer, song.name, song.path],
    );
    added.push(song);
    ownSongs.value = [...ownSongs.peek(), song];
  }
  return { added, refused };
}

export async function removeOwnSongs(songs: readonly OwnSong[]): Promise<void> {
  for (const song of songs) {
    await forget(song);
    await removeFiles(song.path);
  }
  ownSongs.value = ownSongs.peek().filter((song) => !songs.includes(song));
}
