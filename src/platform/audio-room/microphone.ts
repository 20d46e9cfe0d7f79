import { signal } from '@preact/signals';

/** What is sung must not be taken for noise, nor evened out. */
const wishesFor = (isMusic: boolean): MediaTrackConstraints => ({
  echoCancellation: true,
  noiseSuppression: !isMusic,
  autoGainControl: !isMusic,
});

/**
 * The device's microphone, from the first word to the end of the turn on the seat. A phone call or an unplugged headset
 * takes it away; it comes back by itself.
 */
export function createMicrophone(onTrouble: (error: unknown) => void) {
  const track = signal<MediaStreamTrack | undefined>(undefined);
  let wanted = false;
  let isMusic = false;
  let opening: Promise<void> | undefined;

  async function open() {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: wishesFor(isMusic) });
    const [opened] = stream.getAudioTracks();
    if (!opened) return;
    if (!wanted) return opened.stop();
    opened.addEventListener('ended', () => {
      track.value = undefined;
      void take().catch(onTrouble);
    });
    track.value = opened;
  }

  function take(): Promise<void> {
    wanted = true;
    if (track.peek()) return Promise.resolve();
    opening ??= open().finally(() => {
      opening = undefined;
    });
    return opening;
  }

  /** Another device, or another app that ends, may have given it back. */
  const takeAgain = () => {
    if (wanted && document.visibilityState === 'visible') void take().catch(onTrouble);
  };
  const { mediaDevices } = navigator;
  mediaDevices?.addEventListener('devicechange', takeAgain);
  document.addEventListener('visibilitychange', takeAgain);

  function release() {
    wanted = false;
    track.peek()?.stop();
    track.value = undefined;
  }

  return {
    track,
    take,
    release,
    setMusic(music: boolean) {
      if (music === isMusic) return;
      isMusic = music;
      // Browsers that can't change it while they listen do so from the next opening on.
      track.peek()?.applyConstraints(wishesFor(music)).catch(onTrouble);
    },
    close() {
      release();
      mediaDevices?.removeEventListener('devicechange', takeAgain);
      document.removeEventListener('visibilitychange', takeAgain);
    },
  };
}
