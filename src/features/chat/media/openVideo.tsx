import { useEffect, useState } from 'preact/hooks';
import { type OpenPage, openOverlay } from '#core/pages/stack';
import { lookupMessage } from '#l10n';
import { CompactIconButton } from '#ui/CompactIconButton';
import { LoadingMark } from '#ui/LoadingMark';
import { Picture } from '#ui/pictures/Picture';
import type { ChatMessage } from '../store/message';
import { refreshAddresses } from './freshAddresses';
import { stopVoice } from './voicePlayer';

/** Plays a film that somebody sent on the whole screen. */
export function openVideo(message: ChatMessage): void {
  stopVoice();
  void openOverlay('video_viewer', { kind: 'dialog', draw: (page) => <VideoViewer page={page} message={message} /> });
}

const filmOf = (message: ChatMessage | undefined) =>
  message?.payload.content.case === 'videoMessage' ? message.payload.content.value : undefined;

function VideoViewer({ page, message }: { page: OpenPage; message: ChatMessage }) {
  const [film, setFilm] = useState(filmOf(message));
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');
  const [isFresh, setFresh] = useState(false);
  useEffect(() => {
    const onKey = ({ key }: KeyboardEvent) => key === 'Escape' && page.close();
    addEventListener('keydown', onKey);
    return () => removeEventListener('keydown', onKey);
  }, []);

  async function renew() {
    const next = isFresh ? undefined : filmOf(await refreshAddresses(message));
    setFresh(true);
    if (next) setFilm(next);
    else setState('failed');
  }
  return (
    <div class="relative size-full bg-black text-white">
      {/* biome-ignore lint/a11y/useMediaCaption: nobody writes captions for what friends send each other */}
      <video
        key={`${film?.videoUrl} ${isFresh}`}
        src={film?.videoUrl}
        poster={film?.imageUrl}
        controls={state !== 'failed'}
        autoPlay
        playsInline
        class="size-full object-contain"
        onCanPlay={() => setState('shown')}
        onError={renew}
      />
      {state !== 'shown' && (
        <div class="pointer-events-none absolute inset-0 grid animate-appear-late place-items-center">
          {state === 'loading' ? (
            <LoadingMark size={32} />
          ) : (
            <p class="rounded-full bg-black/60 px-4 py-2 text-sm">{lookupMessage('control_load_failed')}</p>
          )}
        </div>
      )}
      <div class="absolute start-4 top-[calc(env(safe-area-inset-top)+16px)]">
        <CompactIconButton label={lookupMessage('cancel')} class="size-9 bg-black/50" onPress={() => page.close()}>
          <Picture name="assets/im/ic_referred_mesage_close.webp" class="size-5" />
        </CompactIconButton>
      </div>
    </div>
  );
}
