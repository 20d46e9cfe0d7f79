/*
 * Shows a film as a button: it plays muted in place and opens on the whole screen when tapped.
 * Starting is left to playInMiddle, and an open page pauses it. The component doesn't decide
 * whether it plays but follows the play and pause events of the element, and the mark over the
 * film depends on that.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { openPages } from '#core/pages';
import { stopVoice } from '#features/chat/media/voicePlayer';
import { lookupMessage } from '#l10n';
import { isDataCostly } from '#platform/connection/network';
import type { Video } from '#proto/ugc/attachment_pb';
import { openVideoViewer, type VideoViewerOptions } from '#ui/media/openVideoViewer';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { ProgressBar } from '#ui/tell/ProgressBar';
import { playInMiddle } from './feed/autoplay';
import { fitSingleMedia } from './mediaSize';

/** The person has said that films may cost something; once is enough. */
let mayCost = false;

/**
 * Asks first where data is costly. A refusal leaves mayCost false, so the next tap asks again; a
 * yes holds for the films of all posts, as the flag belongs to the module.
 */
async function watch(film: VideoViewerOptions): Promise<void> {
  if (isDataCostly() && !mayCost) {
    const question = {
      message: lookupMessage('ugc_alert_play_video'),
      confirmLabel: lookupMessage('ugc_alert_button_continue'),
      cancelLabel: lookupMessage('ugc_alert_button_later'),
    };
    if (!(await showTwoButtonDialog(question))) return;
    mayCost = true;
  }
  // Comes after the question, so that a voice goes on playing if the person refuses.
  stopVoice();
  await openVideoViewer(film);
}

/** The film of a post. It moves without sound as long as one looks at it; a tap shows it on the whole screen. */
export function PostVideo({ video, caption }: { video: Video; caption?: VideoViewerOptions['caption'] }) {
  const { url, thumbnailUrl } = video;
  const film = useRef<HTMLVideoElement>(null);
  const isPlaying = useSignal(false);
  const played = useSignal(0);
  // The function that playInMiddle returns becomes the cleanup, which takes its observers and
  // listener away on unmount.
  useEffect(() => playInMiddle(film.current!), []);
  // Whatever opens over the list covers it.
  useSignalEffect(() => {
    if (openPages.value) film.current?.pause();
  });
  const follow = () => {
    isPlaying.value = !film.current?.paused;
  };
  return (
    <button
      type="button"
      aria-label={lookupMessage('control_play')}
      class="relative mb-2 grid place-items-center overflow-hidden rounded-chip bg-black text-white"
      style={fitSingleMedia(video)}
      onClick={() => void watch({ url, poster: thumbnailUrl, caption })}
    >
      <video
        ref={film}
        src={url}
        poster={thumbnailUrl || undefined}
        muted
        loop
        playsInline
        preload="metadata"
        class="size-full object-cover"
        onPlay={follow}
        onPause={follow}
        onTimeUpdate={({ currentTarget: { currentTime, duration } }) => {
          // The duration is NaN until the metadata is there, and NaN || 0 gives 0. Later 3 of 12
          // seconds give 0.25.
          played.value = currentTime / duration || 0;
        }}
      />
      <ProgressBar part={played.value} class="absolute! inset-x-0 bottom-0 h-0.5 bg-white/50" />
      {!isPlaying.value && <Picture name="assets/ugc/ico_dynamic_video_play.webp" class="absolute size-12" />}
    </button>
  );
}
