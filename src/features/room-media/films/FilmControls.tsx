/*
 * Draws the layer over a film: its title, ways to another film, the middle button, progress and
 * volume. What it shows comes from the props and the signals of `room.films`; nothing here changes
 * the film's state itself. Play, pause, replay and seek go through `operate` to the service,
 * closing goes straight to `films.stop`, and the layer follows once `showing` changes. Volume
 * alone stays out of the room: its sheet writes `filmVolume` and sends nothing.
 */
import { useSignal } from '@preact/signals';
import { clockText } from '#core/clock';
import { roleIcons } from '#features/room/messages/MessageRow';
import type { Room } from '#features/room/room';
import { openFilms } from '#features/room/tools/openFilms';
import { lookupMessage } from '#l10n';
import { ChannelAdminRole, PlayStatus } from '#proto/core/enums_pb';
import { showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Slider } from '#ui/press/Slider';
import type { Showing } from './films';
import { filmVolume } from './useFilm';

/** Does something with the film for the whole room, or says that the person may not. */
export type Operate = (work: () => Promise<unknown> | undefined) => unknown;

interface FilmControlsProps {
  room: Room;
  showing: Showing;
  /**
   * Both in milliseconds, hence the division by 1000 before `clockText`: 90000 is shown as 90
   * seconds. While the length is 0 the slider is disabled and gets 1 as its maximum.
   */
  time: { position: number; length: number };
  /** The film can't be seen now: there is nothing to start or stop. */
  hasFailed: boolean;
  operate: Operate;
}

/** What lies over a film after a tap: what it is, and everything that can be done with it. */
export function FilmControls({ room, showing, time, hasFailed, operate }: FilmControlsProps) {
  const mayOperate = room.films.mayOperate.value;
  const isEnded = showing.status === PlayStatus.PLAY_STATUS_FINISHED;
  return (
    <div class="pointer-events-none absolute inset-0 flex flex-col justify-between bg-linear-to-b from-black/50 via-transparent to-black/60 p-2 *:pointer-events-auto">
      <div class="flex items-center gap-2">
        <span dir="auto" class="line-clamp-2 min-w-0 flex-1 font-semibold text-xs">
          {isEnded ? lookupMessage('channel_video_play_end') : showing.video.title}
        </span>
        {mayOperate && <OtherFilm room={room} />}
      </div>
      {!hasFailed && <MainButton room={room} showing={showing} operate={operate} />}
      <Progress room={room} time={time} operate={operate} />
    </div>
  );
}

/** Ways to another film, and to none */
function OtherFilm({ room }: { room: Room }) {
  const close = () =>
    showTwoButtonDialog({
      message: lookupMessage('channel_video_close_title'),
      confirmLabel: lookupMessage('confirm'),
      cancelLabel: lookupMessage('no'),
      // Needs no `operate`, as the button is drawn only for people who may operate. The film goes
      // when the service's stop news clears `showing`, not when this call returns.
      onConfirm: () => room.films.stop().catch(showRequestError),
    });
  return (
    <>
      <button type="button" class="pressable touch-target rounded-full bg-black/40 px-3 py-1 text-xs" onClick={() => openFilms(room)}>
        {lookupMessage('channel_video_change')}
      </button>
      <CompactIconButton label={lookupMessage('channel_video_close_title')} onPress={close}>
        <Picture name="assets/channel/ic_search_close.webp" class="size-5" />
      </CompactIconButton>
    </>
  );
}

/** In the middle: plays, pauses, or shows the film once more. */
function MainButton({ room, showing, operate }: Pick<FilmControlsProps, 'room' | 'showing' | 'operate'>) {
  const { films } = room;
  // Without permission the button is there only while the film is paused, and a press still goes
  // through `operate`.
  const mayOperate = films.mayOperate.value;
  const isPaused = showing.status === PlayStatus.PLAY_STATUS_PAUSE;
  const isEnded = showing.status === PlayStatus.PLAY_STATUS_FINISHED;
  const press = () =>
    operate(() => {
      // A finished film has to begin anew: resuming would only send the position where it stopped.
      if (isEnded) return films.play(showing.video, { isReplay: true });
      // Both functions are closures without `this`, so they can be picked and called this way.
      // `progressNow` returns a paused film's stored progress as it is and adds the time since
      // then to a running one: 60000 stored 5 seconds ago is sent as 65000.
      return (isPaused ? films.resume : films.pause)(films.progressNow(showing));
    });
  const playing = isPaused ? 'assets/channel/ic_48_playvideo.webp' : 'assets/channel/ic_48_plusvideo.webp';
  return (
    <div class="absolute inset-0 m-auto flex h-fit w-fit flex-col items-center gap-1">
      {(mayOperate || isPaused) && (
        <button
          type="button"
          aria-label={lookupMessage(isPaused || isEnded ? 'control_play' : 'control_pause')}
          class="pressable grid size-12 place-items-center rounded-full bg-black/40"
          onClick={press}
        >
          {isEnded ? <Picture name="assets/channel/ic_48_reply.webp" class="size-8" /> : <Picture name={playing} class="size-12" />}
        </button>
      )}
      {isPaused && <PausedBy room={room} />}
    </div>
  );
}

/** Tells why nothing moves. */
function PausedBy({ room: { films } }: { room: Room }) {
  if (films.mayOperate.value) return <span class="text-center text-xs">{lookupMessage('channel_video_pause_for_everyone')}</span>;
  // While no operator is known, the name is blank and the role falls back to owner, so the line
  // can still be drawn.
  const { nickname = '', role = ChannelAdminRole.OWNER } = films.operator.value ?? {};
  const icon = roleIcons[role];
  return (
    <span class="flex items-center gap-1 text-xs">
      {icon && <Picture name={icon} class="size-3" />}
      <span dir="auto" class="max-w-35 truncate">
        {nickname}
      </span>
      {lookupMessage('channel_video_pause_tips')}
    </span>
  );
}

interface ProgressProps {
  room: Room;
  time: { position: number; length: number };
  operate: Operate;
}

function Progress({ room: { films }, time: { position, length }, operate }: ProgressProps) {
  /** Where the finger is, until everybody is there. */
  const wanted = useSignal<number | undefined>(undefined);
  // Must be `??`: a finger at 0 while the film is at 90000 has to show 0, where `||` would jump
  // back to 90000.
  const shown = wanted.value ?? position;
  return (
    <div dir="ltr" class="flex items-center gap-2 text-2xs tabular-nums">
      <span>
        {clockText(shown / 1000)} / {clockText(length / 1000)}
      </span>
      <Slider
        label={lookupMessage('control_position')}
        valueText={`${clockText(shown / 1000)} / ${clockText(length / 1000)}`}
        max={length || 1}
        step={1000}
        value={shown}
        disabled={!films.mayOperate.value || !length}
        class="flex-1"
        onInput={(position) => {
          // Moves only the number and the knob on this device; the room hears of it in `onChange`.
          wanted.value = position;
        }}
        onChange={async (position) => {
          // The wanted position is held until the request is over. Dropped earlier, the knob would
          // spring back to the old position while the service is still being asked.
          await operate(() => films.seek(position));
          wanted.value = undefined;
        }}
      />
      <CompactIconButton label={lookupMessage('channel_yt_volume_setting_title')} onPress={openVolume}>
        <Picture name="assets/channel/music_volume_plus.png" class="size-5" />
      </CompactIconButton>
    </div>
  );
}

const openVolume = () =>
  showSheet(
    () => (
      <div class="flex flex-col gap-4 px-4 pb-6">
        <div class="flex items-center gap-3">
          <Picture name="assets/channel/music_volume_minus.png" class="size-5" />
          <Slider
            label={lookupMessage('channel_yt_volume_setting_title')}
            value={filmVolume.value}
            class="flex-1"
            onInput={(volume) => {
              // The signal belongs to the module, not to the sheet, so the chosen volume outlasts
              // the sheet.
              filmVolume.value = volume;
            }}
          />
          <Picture name="assets/channel/music_volume_plus.png" class="size-5" />
        </div>
        <p class="border-divider border-t pt-4 text-ink-quiet text-xs">{lookupMessage('channel_yt_volume_setting_tips')}</p>
      </div>
    ),
    { name: 'channel_video_volume', title: lookupMessage('channel_yt_volume_setting_title'), inRoom: true },
  );
