/*
 * Shows what plays in the room and leads to the music page. The same test, mayOpenMusic, decides
 * whether the display is a button or plain status, and openMusic makes a last check for a film at
 * the press.
 */
import { openPage } from '#core/pages';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { PlayStatus } from '#proto/core/enums_pb';
import { showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { MarqueeText } from '#ui/tell/MarqueeText';

/** The way to the room's music, for those who may choose it. A film has a sound of its own. */
export function openMusic({ films }: Room): void {
  // Looked up at the press, so nothing needs to render again when a film starts. A paused film
  // blocks the music as well: of all states, a finished one alone lets it through.
  const film = films.showing.peek();
  if (film && film.status !== PlayStatus.PLAY_STATUS_FINISHED) showLocalizedToast('channel_video_is_playing');
  else void openPage('channel_live/channel_music');
}

/**
 * Needs a room without a karaoke stage, the right to play and a seat. The signals are read by
 * value, so a component that asks during render follows changes of right or seat.
 */
export const mayOpenMusic = ({ info, music, seats }: Room): boolean =>
  !info.has('songStage') && music.mayPlay.value && seats.mine.value !== undefined;

/** Tells what plays in the room, and who plays it. While nothing does, those who may choose find the music there. */
export function NowPlaying({ room, class: position }: { room: Room; class: string }) {
  const playing = room.music.playing.value;
  if (!playing && mayOpenMusic(room)) {
    return (
      <button
        type="button"
        aria-label={lookupMessage('channel_music')}
        class={`pressable touch-target grid size-6 place-items-center rounded-full bg-white/10 ${position}`}
        onClick={() => openMusic(room)}
      >
        <Picture name="assets/channel/ic_20_room_musicshare.webp" class="size-4" />
      </button>
    );
  }
  // Reached when something plays or the person may not choose. Karaoke hides the display even
  // while a song is set as playing.
  if (!playing || room.info.has('songStage')) return null;
  const isPaused = room.music.isPaused.value;
  const content = (
    <>
      <span class="relative shrink-0">
        <AvatarImage uid={playing.playerUid} size={20} class={`block rounded-full ${isPaused ? '' : 'motion-turning'}`} />
        <Picture name="assets/channel/ic_20_room_musicshare.webp" class="absolute -inset-e-1 -bottom-1 size-3 text-accent-bright" />
      </span>
      <MarqueeText class="max-w-24 text-2xs">{[playing.name, playing.singer].filter(Boolean).join(' - ')}</MarqueeText>
    </>
  );
  // Shared by both forms below, so the display keeps its shape when the person gains or loses the
  // right to open the music.
  const look = `flex h-6 items-center gap-1.5 rounded-full bg-white/10 ps-0.5 pe-2 ${position}`;
  return mayOpenMusic(room) ? (
    <button
      type="button"
      aria-label={`${lookupMessage('channel_music')}: ${playing.name}`}
      class={`pressable touch-target ${look}`}
      onClick={() => openMusic(room)}
    >
      {content}
    </button>
  ) : (
    <div role="status" class={look}>
      {content}
    </div>
  );
}
