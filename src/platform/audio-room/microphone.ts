import { signal } from '@preact/signals';

interface Kind {
  isMusic: boolean;
  /** What the phone itself plays is heard as well. */
  isOpen: boolean;
}

/** What is sung must not be taken for noise, nor evened out. */
const wishesFor = ({ isMusic, isOpen }: Kind): MediaTrackConstraints => ({
  echoCancellation: !isOpen,
  noiseSuppression: !isMusic,
  autoGainControl: !isMusic,
});

/**
 * The device's microphone, from the first word to the end of the turn on the seat. A phone call or an unplugged headset
 * takes it away; it comes back by itself.
 */
export function createMicrophone(onTrouble: (error: unknown) => void) {
  const track = signal<MediaStreamTrack | undefined>(undefined);
  const isInterrupted = signal(false);
  let wanted = false;
  let kind: Kind = { isMusic: false, isOpen: false };
  let opening: Promise<void> | undefined;

  async function open() {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: wishesFor(kind) });
    const [opened] = stream.getAudioTracks();
    if (!opened) return;
    if (!wanted) return opened.stop();
    for (const [event, isSilent] of [
      ['mute', true],
      ['unmute', false],
    ] as const) {
      opened.addEventListener(event, () => {
        isInterrupted.value = isSilent;
      });
    }
    opened.addEventListener('ended', () => {
      isInterrupted.value = false;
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
    isInterrupted.value = false;
  }

  return {
    track,
    /** The device keeps it for something else, such as a phone call. */
    isInterrupted,
    take,
    release,
    setKind(wanted: Kind) {
      if (wanted.isMusic === kind.isMusic && wanted.isOpen === kind.isOpen) return;
      kind = wanted;
      // Browsers that can't change it while they listen do so from the next opening on.
      track.peek()?.applyConstraints(wishesFor(kind)).catch(onTrouble);
    },
    close() {
      release();
      mediaDevices?.removeEventListener('devicechange', takeAgain);
      document.removeEventListener('visibilitychange', takeAgain);
    },
  };
}
