import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect, useRef } from 'preact/hooks';
import { topPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { Video } from '#proto/ugc/attachment_pb';
import { openVideoViewer } from '#ui/media/openVideoViewer';
import { ProgressBar } from '#ui/ProgressBar';
import { Picture } from '#ui/pictures/Picture';
import { playInMiddle } from './feed/autoplay';
import { fitSingleMedia } from './mediaSize';

/** The film of a post. It moves without sound as long as one looks at it; a tap shows it on the whole screen. */
export function PostVideo({ video }: { video: Video }) {
  const { url, thumbnailUrl } = video;
  const film = useRef<HTMLVideoElement>(null);
  const isPlaying = useSignal(false);
  const played = useSignal(0);
  useEffect(() => playInMiddle(film.current!), []);
  // Whatever opens over the list covers it.
  useSignalEffect(() => {
    if (topPage.value) film.current?.pause();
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
      onClick={() => void openVideoViewer({ url, poster: thumbnailUrl })}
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
          played.value = currentTime / duration || 0;
        }}
      />
      <ProgressBar part={played.value} class="absolute! inset-x-0 bottom-0 h-0.5 bg-white/50" />
      {!isPlaying.value && <Picture name="assets/ugc/ico_dynamic_video_play.webp" class="absolute size-12" />}
    </button>
  );
}
