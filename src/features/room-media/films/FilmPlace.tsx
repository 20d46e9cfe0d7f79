import type { Room } from '#features/room/room';
import { partOnDemand } from '#ui/partOnDemand';

const FilmCard = partOnDemand(
  async () => ({ default: (await import('./FilmCard')).FilmCard }),
  <div class="mb-2 aspect-video max-h-[34cqh] w-full shrink-0 bg-black" />,
);

/** The screen of rooms that watch together. On an open stage it appears with the film. */
export function FilmPlace({ room: { info, films }, room }: { room: Room }) {
  const isCinema = info.kind.value === 'cinema';
  if (!isCinema && !(films.isCinema.value && films.showing.value)) return null;
  return <FilmCard room={room} />;
}
