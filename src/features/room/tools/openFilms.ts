import { showLocalizedToast } from '#ui/overlay';
import type { Room } from '../room';

/** The films that the room can watch, for whoever may choose one. */
export async function openFilms(room: Room): Promise<void> {
  if (!room.films.mayOperate.peek()) return showLocalizedToast('channel_video_play_no_permission');
  void (await import('#features/room-media/films/FilmSheet')).openFilmSheet(room);
}
