/*
 * Embeds the cinema's web pages and lays the app's own buttons around them. The page reports
 * through `showsFilm` which film it is about and whether it can go back or forward; the buttons
 * send `goBack` and `goForward` the other way through `remote`. The reported id is then compared
 * with the film in the room to offer playing it, adding it to the list, or neither. When nothing
 * is reported in time, a retry takes the place of the page.
 */
import { create } from '@bufbuild/protobuf';
import { useSignal } from '@preact/signals';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { preferenceStore } from '#core/store/settings';
import type { Room } from '#features/room/room';
import type { Action } from '#features/web/action';
import { PageFrame } from '#features/web/PageFrame';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PlayStatus } from '#proto/core/enums_pb';
import { type Video, VideoSchema } from '#proto/media/media_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

const address = '/omcCommonality/cinema/';
const LOAD_MS = 15_000;
/** Whether the person has found the button that plays what a page shows. */
const HINT_KEY = 'youtube_play_btn_bubble_shown';

interface Shown {
  /** The film that the page is about; none on the programme. */
  id: string;
  /**
   * Whether the step buttons can be pressed. Before the first report both are disabled.
   */
  hasBefore: boolean;
  hasNext: boolean;
}

interface CinemaPageProps {
  room: Room;
  play: (video: Video) => Promise<void>;
}

/** The cinema's own pages, to look around in, with buttons that play in the room what a page shows. */
export function CinemaPage({ room, play }: CinemaPageProps) {
  const shown = useSignal<Shown | undefined>(undefined);
  const isLate = useSignal(false);
  // Counts up with each retry. It is the key of the frame and a dependency of the timer, so one
  // change renews both.
  const tries = useSignal(0);
  const remote = useRef<((name: string) => void) | undefined>(undefined);
  // The empty list keeps this object the same between renders. It can't go stale, since it touches
  // only the signal `shown`, which stays the same too.
  const actions = useMemo(
    (): Record<string, Action> => ({
      showsFilm({ id, hasBefore, hasNext }) {
        // What the page sends has no checked types: the id becomes text, and a flag counts only
        // when it is exactly true, so 1 or "true" leaves the button disabled.
        shown.value = { id: String(id), hasBefore: hasBefore === true, hasNext: hasNext === true };
        return undefined;
      },
    }),
    [],
  );
  // Each try gets its own time limit, and the cleanup stops the one of the try before, which could
  // otherwise declare the new page late.
  useEffect(() => {
    const timer = setTimeout(() => {
      isLate.value = !shown.peek();
    }, LOAD_MS);
    return () => clearTimeout(timer);
  }, [tries.value]);
  const again = () => {
    // The frame is drawn only while this is false, so it has to be reset for the new try to
    // appear.
    isLate.value = false;
    tries.value++;
  };

  // `name` is both the command for the page and the choice of the arrow. While `remote` is empty a
  // press does nothing.
  const step = (label: PlainMessageKey, isOpen: boolean | undefined, name: string) => (
    <CompactIconButton label={lookupMessage(label)} disabled={!isOpen} onPress={() => remote.current?.(name)}>
      <Picture
        name={
          name === 'goBack' ? 'assets/channel/ic_line_chevron_left_selected.webp' : 'assets/channel/ic_line_chevron_right_selected.webp'
        }
        class="size-6"
      />
    </CompactIconButton>
  );
  return (
    <div class="relative flex min-h-0 flex-1 flex-col">
      {isLate.value ? (
        <EmptyStateView
          picture="assets/channel/img_youtube_web_empty.webp"
          text={lookupMessage('channel_video_youtube_load_error_tips')}
          action={lookupMessage('channel_video_youtube_try_again_btn')}
          onAction={again}
          class="min-h-0 flex-1"
        />
      ) : (
        <PageFrame key={tries.value} address={address} actions={actions} remote={remote} onRetry={again} class="min-h-0 w-full flex-1" />
      )}
      {shown.value?.id && <PlayButtons key={shown.value.id} room={room} id={shown.value.id} play={play} />}
      <div class="flex h-10 shrink-0 items-center justify-center gap-7">
        {step('control_back', shown.value?.hasBefore, 'goBack')}
        {step('next_one', shown.value?.hasNext, 'goForward')}
      </div>
    </div>
  );
}

function PlayButtons({ room: { films }, id, play }: CinemaPageProps & { id: string }) {
  // Read once when mounted. The parent uses the film's id as key, so each other film reads the
  // store anew.
  const isHintOpen = useSignal(!preferenceStore.get(HINT_KEY, false));
  const now = films.showing.value;
  // A finished film is still in `showing`, so having one there doesn't mean that something plays.
  const isOver = !now || now.status === PlayStatus.PLAY_STATUS_FINISHED;
  // A paused film counts as well: its button stays disabled until it has finished.
  const isThis = !isOver && now.video.id === id;
  // One button is enough when nothing is on, when this very film is on or has just finished, or
  // when another has finished and the list is empty. If film A plays and the page shows B, there
  // are two: play now, or add to the list.
  const isSingle = !now || now.video.id === id || (isOver && !films.playlist.value.length);
  // Only the id is known here; the other fields keep their defaults.
  const video = () => create(VideoSchema, { id });
  const press = () => {
    // Stored before playing starts, so the hint stays away even if playing fails.
    preferenceStore.set(HINT_KEY, true);
    isHintOpen.value = false;
    return play(video());
  };
  const look = 'min-w-0 flex-1 shadow-float';
  return (
    <div class="pointer-events-none absolute inset-x-4 bottom-15 flex flex-col items-center gap-3 *:pointer-events-auto">
      {isHintOpen.value && isSingle && !isThis && (
        <button
          type="button"
          class="pressable relative min-h-12 animate-pop-in rounded-card bg-linear-to-b from-[#FFF80A] to-[#FFBB00] px-4 text-on-gold text-sm after:absolute after:inset-s-1/2 after:-bottom-1.5 after:size-3 after:rotate-45 after:bg-[#FFBB00]"
          onClick={press}
        >
          👇 {lookupMessage('channel_video_youtube_play_btn_guide_tip')}
        </button>
      )}
      <div class="flex w-full gap-4">
        <CapsuleButton class={look} disabled={isThis} onPress={press}>
          {lookupMessage(
            isThis ? 'channel_video_youtube_playing_btn' : isSingle ? 'channel_video_youtube_play_btn' : 'channel_yt_playlist_play',
          )}
        </CapsuleButton>
        {!isSingle && (
          <CapsuleButton
            look="dark"
            class={look}
            onPress={() => films.enqueue(id).then(() => showLocalizedToast('channel_music_add_success_text'), showRequestError)}
          >
            {lookupMessage('channel_yt_playlist_add')}
          </CapsuleButton>
        )}
      </div>
    </div>
  );
}
