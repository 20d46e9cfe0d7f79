/*
 * Shows the state of the stage in one bar and opens the song sheet from it. What it shows comes
 * from the room's karaoke signals, while the time played is polled by `PlayedTime`, as the
 * position is asked for and not announced. `askToSkip` and `PlayedTime` also serve the rows of the
 * queue.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { clockText } from '#core/clock';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { MarqueeText } from '#ui/tell/MarqueeText';
import type { Turn } from './karaoke';

/**
 * Imported when somebody taps, so the sheet's code isn't loaded with the bar. It also keeps the
 * modules from importing each other in a circle at load time, since the sheet's queue takes
 * `askToSkip` and `PlayedTime` from here.
 */
const openSongs = (room: Room, tab: 0 | 1) => void import('./SongSheet').then(({ openSongSheet }) => openSongSheet(room, tab));

/** Asks whether a song should really end before its time. */
export const askToSkip = ({ karaoke }: Room, turn: Pick<Turn, 'uid' | 'joinAt'>): Promise<unknown> =>
  showTwoButtonDialog({
    message: lookupMessage('channel_ktv_cut_song_content'),
    confirmLabel: lookupMessage('channel_setting_game_id_yes'),
    cancelLabel: lookupMessage('channel_setting_game_id_no'),
    // `turn` names the song that was current when the dialog opened, by person and `joinAt`, even
    // if another has begun before the answer. A failed request shows its error in place of the
    // success toast.
    onConfirm: () => karaoke.skip(turn).then(() => showLocalizedToast('cut_song_successfully'), showRequestError),
  });

/** Who sings what, who waits, and the way to one's own song. */
export function StageBar({ room }: { room: Room }) {
  // Reading the signals below during the render is what keeps the bar up to date.
  const { karaoke, roles } = room;
  const queue = karaoke.queue.value;
  const turn = karaoke.turn.value;
  const isSinging = karaoke.isSinging.value;
  // Needs a song under way, and then either the singer or a manager. Testing `turn` here also lets
  // the button pass it on as defined.
  const maySkip = isSinging && turn && (karaoke.isMine.value || roles.isManager.value);
  // The wide part leads to the library, the button at the end to the queue, or to the library as
  // well while nobody waits. At most three faces are drawn, but the number counts the whole queue:
  // with seven wishes it says 7. The singing mark sits on the first face, and only once the
  // singing has begun.
  return (
    <div class="mx-3 flex items-center gap-2 rounded-card bg-white/10 py-1 ps-3 pe-1">
      <button
        type="button"
        class="pressable flex min-h-11 min-w-0 flex-1 flex-col justify-center gap-1 text-start"
        onClick={() => openSongs(room, 1)}
      >
        <span class="flex min-h-5 items-center gap-1 text-xs">
          {lookupMessage('channel_ktv_list_text')}
          {queue.slice(0, 3).map(({ uid, joinAt }, index) => (
            <span key={String(joinAt)} class="relative">
              <AvatarImage uid={uid} size={20} class="block rounded-full" />
              {index === 0 && isSinging && <Picture name="assets/channel/ic_singing.webp" class="absolute -inset-e-1 -bottom-1 size-3" />}
            </span>
          ))}
          {queue.length ? (
            <b class="grid h-5 min-w-5 place-items-center rounded-full bg-white/15 px-1 text-2xs tabular-nums">{queue.length}</b>
          ) : (
            <span class="text-white/80">{lookupMessage('channel_ktv_queue_empty_text')}</span>
          )}
        </span>
        {isSinging && turn ? (
          <span class="flex w-full min-w-0 items-center gap-1.5 text-xs">
            <PlayedTime room={room} />
            <MarqueeText speed={15} class="min-w-0 flex-1">
              {turn.title} - {turn.artist}
            </MarqueeText>
          </span>
        ) : (
          <span class="text-white/80 text-xs">{lookupMessage('channel_ktv_lyric_text')}</span>
        )}
      </button>
      {room.seats.mine.value && (
        <CompactIconButton
          label={lookupMessage('channel_ktv_modulation')}
          onPress={async () => (await import('../VolumeSheet')).openVolumeSheet(room.sound, room.microphone.isSeated)}
        >
          <Picture name="assets/home/home_screening.webp" class="size-5" />
        </CompactIconButton>
      )}
      {maySkip && (
        <CompactIconButton label={lookupMessage('login_skip')} onPress={() => askToSkip(room, turn)}>
          <Picture name="assets/channel/ic_cut.webp" class="size-6" />
        </CompactIconButton>
      )}
      <button
        type="button"
        class="pressable touch-target flex min-h-9 shrink-0 items-center gap-1 rounded-full bg-accent px-3 font-semibold text-on-accent text-xs"
        onClick={() => openSongs(room, queue.length ? 0 : 1)}
      >
        <Picture name="assets/channel/ic_ktv_queue.webp" class="size-4" />
        {lookupMessage('channel_ktv_queue')}
      </button>
    </div>
  );
}

/** How long the song has been sung. */
export function PlayedTime({ room: { karaoke } }: { room: Room }) {
  // Whole seconds, so the twice-as-frequent count renders only when the shown time really changes.
  const seconds = useSignal(0);
  useEffect(() => {
    const count = () => {
      // The position is in milliseconds: 83400 gives 83. Without a place it shows 0.
      seconds.value = Math.floor((karaoke.place()?.position ?? 0) / 1000);
    };
    // Counts once right away; otherwise the clock would stand at zero until the first tick.
    count();
    // Two looks per second keep the clock at most about half a second behind. With one per second,
    // a late tick could skip a number.
    const timer = setInterval(count, 500);
    return () => clearInterval(timer);
  }, []);
  return (
    <span class="flex shrink-0 items-center gap-0.5 text-accent tabular-nums">
      <Picture name="assets/channel/ic_live_light.webp" class="size-3" />
      {clockText(seconds.value)}
    </span>
  );
}
