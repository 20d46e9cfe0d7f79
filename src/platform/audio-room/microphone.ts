import { signal } from '@preact/signals';

const wishes: MediaTrackConstraints = { echoCancellation: true, noiseSuppression: true, autoGainControl: true };

export type Microphone = ReturnType<typeof createMicrophone>;

/**
 * The device's microphone, from the first word to the end of the turn on the seat. A phone call or an unplugged headset
 * takes it away; it comes back by itself.
 */
export function createMicrophone(onTrouble: (error: unknown) => void) {
  const track = signal<MediaStreamTrack | undefined>(undefined);
  let wanted = false;
  let opening: Promise<void> | undefined;

  async function open() {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: wishes });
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
    close() {
      release();
      mediaDevices?.removeEventListener('devicechange', takeAgain);
      document.removeEventListener('visibilitychange', takeAgain);
    },
  };
}
