/*
 * Lists the suggested films for the cinema page, each with its view count and description. Nothing
 * depends on who asks, only on the language of the headings. Counts become numbers, because JSON
 * can't carry a bigint.
 */
import type { Service } from '#server/base/service';
import { textsIn } from '#server/configuration/names';
import { describeFilm, suggestedFilms } from '#server/room/media/cinema';
import { counted } from '#server/room/media/films';

const texts = ['Now showing', 'Starring', 'More films'] as const;

/** The programme of the service's own cinema. */
export function describeCinema(service: Service, _uid: bigint, { language }: { language: string }) {
  return {
    texts: textsIn(language, texts),
    films: counted(service, suggestedFilms).map(({ id, title, duration, viewCount }) => ({
      id,
      title,
      duration,
      views: Number(viewCount),
      ...describeFilm(id),
    })),
  };
}
