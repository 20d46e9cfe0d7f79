/*
 * Turns the scores from songs and oldSongs into one library, worked out once when the module
 * loads, and hands it out as karaoke entries, as entries for a room's list, and as sound or words
 * over HTTP. The RPC answers give out addresses under /songs/, and serveSongs answers those
 * addresses later, so both must agree on their form. The song's number is what ties them together.
 * Times and words come straight from the performed score, whereas the sound is asked of the studio
 * when somebody needs it.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelMusic, SongInfoSchema as MusicSongSchema, MusicSongType, type SongInfo } from '#proto/channelmusic/channel_music_pb';
import { SongType } from '#proto/core/enums_pb';
import { LyricType, type SongInfoSchema } from '#proto/core/song_pb';
import { languageOf } from '#server/base/caller';
import type { Router } from '#server/base/service';
import { sendSound } from '#server/files/sendSound';
import { coverUrl } from '#server/pictures/pictures';
import { oldSongs } from '#server/world/oldSongs';
import { songs } from '#server/world/songs';
import { gradients } from '#ui/pictures/plugin/colours';
import type { Recording } from './studio/recorder';
import { perform, type Song } from './studio/score';
import { recordingOf } from './studio/studio';

/**
 * Being a Record over every style, this stops compiling when Song gets a style that has no cover
 * here.
 */
const covers: Record<Song['style'], readonly [icon: string, from: string, to: string]> = {
  ballad: ['full-moon-face', ...gradients.play],
  folk: ['guitar', ...gradients.brand],
  dance: ['mirror-ball', ...gradients.warm],
  bossa: ['palm-tree', ...gradients.brand],
  waltz: ['violin', ...gradients.party],
  eastern: ['long-drum', ...gradients.warm],
};

export interface LibrarySong extends Song {
  /**
   * Counted from 1 within its list: the third song of songs is 3, the third of the first old list
   * 103. A song put anywhere but at the end of its list renumbers those behind it, and addresses
   * that were kept then lead to other songs.
   */
  id: bigint;
  /** In milliseconds. */
  duration: number;
}

/** Each list has a hundred of its own numbers, so that it can grow. */
const library: readonly LibrarySong[] = [songs, ...oldSongs].flatMap((list, place) =>
  list.map((song, index) => ({
    ...song,
    id: BigInt(100 * place + index + 1),
    duration: Math.round(perform(song, song).length * 1000),
  })),
);

/**
 * Numbers begin at 1, so 0 finds nothing; serveSongs relies on that.
 */
export const songOf = (id: bigint): LibrarySong | undefined => library.find((song) => song.id === id);
export const songCalled = (title: string): LibrarySong | undefined => library.find((song) => song.title === title);
/**
 * A language without songs of its own gets the whole library, so the answer isn't empty while
 * there are songs at all.
 */
export const songsIn = (language: string): readonly LibrarySong[] => {
  const own = library.filter((song) => song.language === language);
  return own.length ? own : library;
};

const ARTIST = 'Vemo';

/** A song as karaoke lists show it. */
export const songInfoOf = ({ id, title, style, kind, duration }: LibrarySong): MessageInitShape<typeof SongInfoSchema> => {
  const [icon, from, to] = covers[style];
  return {
    id,
    title,
    artist: ARTIST,
    coverImage: coverUrl(icon, [from, to], 'square'),
    instrumentalUrl: `/songs/${id}-karaoke.mp3`,
    instrumentalFormat: 'mp3',
    guideVocalUrl: `/songs/${id}.mp3`,
    lyricUrl: `/songs/${id}.json`,
    lyricType: LyricType.JSON,
    instrumentalDuration: BigInt(duration),
    guideVocalDuration: BigInt(duration),
    songType: kind === 'pop' ? SongType.POP : SongType.CLASSIC,
  };
};

/** A line of two parts is read as one that has no parts: the first of them stands for all of it. */
function lineOf(parts: readonly { start: number; length: number; text: string }[]) {
  const [first, second] = parts;
  if (parts.length !== 2 || !first || !second) return parts;
  // The second part still follows with its own times. Parts at 2 for 1 and at 4 for 1.5 become one
  // at 2 for 3.5, which is 4 + 1.5 - 2, and then the one at 4 again.
  return [{ start: first.start, length: second.start + second.length - first.start, text: first.text + second.text }, second];
}

/** The words of a song with their times, as karaoke reads them. */
function lyricsOf(song: LibrarySong) {
  const { lines } = perform(song, song);
  const lyric = lines.map((line) => ({ line: lineOf(line).map((part) => ({ ...part, height: 0 })) }));
  const id = String(song.id);
  return { lyricId: id, songId: id, hash: id, name: song.title, artist: ARTIST, album: '', length: song.duration, start: 0, lyric };
}

/** The song as it is sung, or what is played to it. */
export const recordingOfSong = (song: LibrarySong, isSung: boolean): Promise<Recording> =>
  recordingOf(`song ${song.id} ${isSung}`, { song, isSung });

const musicOf = ({ id, title }: LibrarySong): MessageInitShape<typeof MusicSongSchema> => ({
  songId: String(id),
  songName: title,
  singer: ARTIST,
  songType: MusicSongType.SONG_TYPE_OFFICIAL,
  songUrl: `/songs/${id}.mp3`,
});

/** The library's own song of this id, for a room's list. It is recorded now, so that it begins at once when it is played. */
export function takeSong(songId: string): SongInfo | undefined {
  // Compared as text because the id comes from a client: BigInt would throw on one that is no
  // number, while this just finds nothing.
  const song = library.find(({ id }) => String(id) === songId);
  // Not awaited, so the list has its song without waiting for the sound. serveSongs later asks for
  // it under the same key.
  if (song) void recordingOfSong(song, true);
  return song && create(MusicSongSchema, musicOf(song));
}

/** Answers everything below "/songs/". Posts and lists of before call the sound ".ogg". */
export async function serveSongs(request: IncomingMessage, response: ServerResponse): Promise<void> {
  // An address that doesn't fit gives the id 0 and so ends in the 404 below. After the ending only
  // a question mark or nothing may follow: /songs/1.mp3x is no song.
  const [, id = '0', isKaraoke, format] = /^\/songs\/(\d{1,9})(-karaoke)?\.(mp3|ogg|json)(?:\?|$)/.exec(request.url ?? '') ?? [];
  const song = songOf(BigInt(id));
  if (!song) return void response.writeHead(404).end();
  // Both sound endings lead to the same file; only "-karaoke" chooses between the sung and the
  // played version.
  if (format !== 'json') return sendSound(request, response, (await recordingOfSong(song, !isKaraoke)).file);
  response
    .writeHead(200, { 'Content-Type': 'application/json', 'Cache-Control': 'public, max-age=86400' })
    .end(JSON.stringify(lyricsOf(song)));
}

/** Songs in the reader's language come first, then English ones; of each, those that everybody knows. */
function sortedFor(reader: string): LibrarySong[] {
  // The language gives 0, 2 or 4, and songs of the first list get 1 more. For a German reader,
  // German songs from the old lists are at 0, German ones of the first list at 1, English ones at
  // 2 and 3, all others at 4 and 5.
  const place = ({ language, id }: LibrarySong) => (language === reader ? 0 : language === 'en' ? 2 : 4) + Number(id <= songs.length);
  // toSorted leaves the library itself as it is and keeps its order among songs of equal place.
  return library.toSorted((one, other) => place(one) - place(other));
}

/**
 * RECOMMEND goes by language and an unset type lets every song through. Of the others, POP takes
 * the pop songs and any other type takes the rest.
 */
const isOfType = ({ kind, language }: LibrarySong, type: SongType, reader: string): boolean =>
  type === SongType.RECOMMEND ? language === reader || language === 'en' : !type || (type === SongType.POP) === (kind === 'pop');

export function routes(router: Router) {
  // The key is the place in found to go on from. With 70 songs and no count, pages begin at 0, 30
  // and 60; the last one answers 0, since 90 isn't below 70. This works only while found has the
  // same order at each request.
  const page = (found: readonly LibrarySong[], key: bigint, count: number) => {
    const start = Number(key);
    const end = start + (count || 30);
    return { songs: found.slice(start, end).map(songInfoOf), loadMore: { key: end < found.length ? BigInt(end) : 0n } };
  };

  router.rpc(Channel.method.getSongList, ({ count, loadMore, songType }, context) => {
    const language = languageOf(context);
    const found = sortedFor(language).filter((song) => isOfType(song, songType, language));
    return page(found, loadMore?.key ?? 0n, count);
  });
  router.rpc(Channel.method.songSearch, ({ key, loadMore, count }, context) => {
    const wanted = key.trim().toLowerCase();
    // Looks through the title and every line of the words. The score's marks go first, so that
    // "glo-ry" is found as "glory", and "~" counts as a space.
    const isFound = ({ title, verses, refrain }: LibrarySong) =>
      [title, ...[...verses.flat(), ...refrain].map((line) => line.replaceAll('-', '').replaceAll('~', ' '))].some((text) =>
        text.toLowerCase().includes(wanted),
      );
    return page(sortedFor(languageOf(context)).filter(isFound), loadMore?.key ?? 0n, count);
  });
  router.rpc(ChannelMusic.method.getHotSongList, (_request, context) => ({
    playList: sortedFor(languageOf(context)).map(musicOf),
  }));
}
