import type { Room } from '#features/room/room';
import { useFilm } from './useFilm';

/** Lets a film be heard on while the room is minimised. */
export function HiddenFilm({ room }: { room: Room }) {
  const film = useFilm(room.films);
  return <div ref={film.host} aria-hidden="true" class="pointer-events-none absolute size-px overflow-hidden opacity-0" />;
}
