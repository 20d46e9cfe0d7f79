import type { IncomingMessage, ServerResponse } from 'node:http';
import { create } from '@bufbuild/protobuf';
import { youTubeIdOf } from '#core/youTubeId';
import { type Video, VideoSchema } from '#proto/media/media_pb';
import { sendSound } from '#server/files/sendSound';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { films } from '#server/world/films';
import { songs } from '#server/world/songs';
import { type Film, project, secondsOf, stillOf } from './studio/projector';
import type { Recording } from './studio/recorder';
import { recordingOf } from './studio/studio';

/** With a key for YouTube's Data API, people find its videos by words, too. */
const { YOUTUBE_API_KEY } = process.env;
const YOUTUBE = 'https://www.googleapis.com/youtube/v3';

const clock = (seconds: number): string => {
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, Math.floor(seconds) % 60];
  return (parts[0] ? parts : parts.slice(1)).map((part) => String(part).padStart(2, '0')).join(':');
};

const idOf = (film: Film) => `film-${films.indexOf(film) + 1}`;
const filmOf = (id: string): Film | undefined => films[Number(id.replace('film-', '')) - 1];

/** Shows what the voice ball is good for. */
export const ballFilm = idOf(films.find(({ isGuide }) => isGuide)!);

/** The films of this service's own cinema. */
export const suggestedFilms: readonly Video[] = films.flatMap((film, index) => {
  if (film.isGuide) return [];
  const [icon, from, to] = film.cover;
  return create(VideoSchema, {
    id: idOf(film),
    title: film.title,
    cover: coverUrl(icon, [from, to], 'square'),
    duration: clock(secondsOf(film)),
    viewCount: String(1200 + 731 * index),
    channelTitle: 'Vemo',
    publishedAt: BigInt(1_767_225_600 + index * 604_800),
  });
});

export const videoOf = (id: string): Video | undefined => suggestedFilms.find((video) => video.id === id);

interface Found {
  id: { videoId?: string };
  snippet: { title: string; channelTitle: string; publishedAt: string; thumbnails?: { high?: { url: string } } };
}

export interface FoundFilms {
  videoList: Video[];
  /** Where the site goes on */
  nextPageToken?: string;
}

async function searchYouTube(keyword: string, pageToken: string): Promise<FoundFilms> {
  if (!YOUTUBE_API_KEY) return { videoList: [] };
  const query = new URLSearchParams({
    part: 'snippet',
    type: 'video',
    videoEmbeddable: 'true',
    maxResults: '15',
    q: keyword,
    key: YOUTUBE_API_KEY,
    ...(pageToken && { pageToken }),
  });
  const answer = await fetch(`${YOUTUBE}/search?${query}`, { signal: AbortSignal.timeout(5000) });
  if (!answer.ok) return { videoList: [] };
  const { items = [], nextPageToken = '' } = (await answer.json()) as { items?: Found[]; nextPageToken?: string };
  const videoList = items.flatMap(({ id: { videoId }, snippet: { title, channelTitle, publishedAt, thumbnails } }) =>
    videoId
      ? create(VideoSchema, {
          id: videoId,
          title,
          channelTitle,
          cover: thumbnails?.high?.url,
          publishedAt: BigInt(Math.floor(Date.parse(publishedAt) / 1000)),
        })
      : [],
  );
  return { videoList, nextPageToken };
}

/** What was found by words, by its id: who puts it on the playlist names only that. */
const found = new Map<string, Video>();
const MOST_FOUND = 1000;
function remember(videos: readonly Video[]): void {
  for (const video of videos) found.delete(video.id);
  for (const video of videos) found.set(video.id, video);
  for (const id of [...found.keys()].slice(0, -MOST_FOUND)) found.delete(id);
}

/** A film of the service's, or a video of YouTube by its address or id: its player learns what nobody has found by words. */
export function filmNamed(text: string): Video | undefined {
  const id = youTubeIdOf(text);
  if (!id) return videoOf(text);
  return found.get(id) ?? create(VideoSchema, { id, title: `youtu.be/${id}`, channelTitle: 'YouTube' });
}

/** Films by their titles; a video of YouTube by its address, and with a key by words. */
export async function searchFilms(keyword: string, pageToken = ''): Promise<FoundFilms> {
  const named = filmNamed(keyword);
  if (named && named.id !== keyword.trim()) return { videoList: [named] };
  const words = keyword.toLowerCase().split(/\s+/).filter(Boolean);
  const own = suggestedFilms.filter(({ title }) => words.length && words.every((word) => title.toLowerCase().includes(word)));
  const { videoList, ...more } = await searchYouTube(keyword, pageToken).catch((): FoundFilms => ({ videoList: [] }));
  remember(videoList);
  if (pageToken) return { videoList, ...more };
  // A single word can look like an id.
  const others = [...own, ...videoList];
  return { videoList: named && !others.some(({ id }) => id === named.id) ? [...others, named] : others, ...more };
}

const soundOf = ({ music: title }: Film): Promise<Recording> => {
  const { style, tempo, key, verse, chorus } = songs.find((song) => song.title === title)!;
  return recordingOf(`music ${title}`, { music: { style, tempo, key, verse, chorus } });
};

/** Makes the sound of an own film, if nobody has heard it yet: the film begins when it can be heard. */
export async function prepareFilm(id: string): Promise<void> {
  const film = filmOf(id);
  if (film) await soundOf(film);
}

/** What there is to see on the page of a film: a picture of each scene, and who plays in it. */
export function describeFilm(id: string): { stills: string[]; cast: string[] } {
  const film = filmOf(id);
  const icons = film?.scenes.flatMap(({ actors }) => actors.map(({ icon }) => icon)) ?? [];
  return {
    stills: film?.scenes.map((_, index) => `/films/${id}/${index + 1}.svg`) ?? [],
    cast: [...new Set(icons)].map(pictureUrl),
  };
}

/** Answers everything below "/films/": the pictures of a film, its sound, and one picture of a scene. */
export async function serveFilms(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const [, id = '', scene, format] = /^\/films\/(film-\d{1,6})(?:\/(\d{1,3}))?\.(svg|mp3|json)(?:\?|$)/.exec(request.url ?? '') ?? [];
  const film = filmOf(id);
  const still = film && format === 'svg' && (await stillOf(film, Number(scene) - 1));
  if (still) return void response.writeHead(200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' }).end(still);
  if (!film || format === 'svg') return void response.writeHead(404).end();
  if (format === 'mp3') return sendSound(request, response, (await soundOf(film)).file);
  response
    .writeHead(200, { 'Content-Type': 'application/json', 'Cache-Control': 'public, max-age=86400' })
    .end(JSON.stringify(await project(film)));
}
