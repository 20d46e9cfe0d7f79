import { type ReadonlySignal, signal } from '@preact/signals';

/**
 * Plays the voices of a room. Each has an element of its own: with these, unlike with a mixer, browsers know what
 * they have to take out of the microphone's sound.
 */
export function createLoudspeaker() {
  const players = new Set<HTMLAudioElement>();
  const isBlocked = signal(false);
  let volume = 100;

  function apply(player: HTMLAudioElement) {
    player.volume = volume / 100;
    player.muted = volume === 0; // some phones leave the volume to their buttons alone
  }

  const start = (player: HTMLAudioElement) =>
    player.play().then(
      () => {
        isBlocked.value = false;
      },
      (error) => {
        if (error instanceof DOMException && error.name === 'NotAllowedError') isBlocked.value = true;
      },
    );

  /** A browser that wants to be touched first, and a phone call that is over. */
  const resume = () => {
    for (const player of players) if (player.paused) void start(player);
  };
  const occasions = ['visibilitychange', 'pointerup', 'keyup'] as const;
  for (const occasion of occasions) document.addEventListener(occasion, resume);

  const clear = () => {
    for (const player of players) {
      player.pause();
      player.srcObject = null;
    }
    players.clear();
  };

  return {
    /** Plays these, and nothing of what it played before. */
    play(voices: readonly MediaStreamTrack[]) {
      clear();
      for (const voice of voices) {
        const player = new Audio();
        player.srcObject = new MediaStream([voice]);
        apply(player);
        players.add(player);
        void start(player);
      }
    },
    /** The browser wants the page to be touched before it makes a sound. */
    isBlocked: isBlocked as ReadonlySignal<boolean>,
    /** From 0 to 100. */
    setVolume(wanted: number) {
      volume = Math.min(100, Math.max(0, wanted));
      for (const player of players) apply(player);
    },
    close() {
      clear();
      for (const occasion of occasions) document.removeEventListener(occasion, resume);
    },
  };
}
