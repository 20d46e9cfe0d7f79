/** Notes of a melody: how high, in Hertz, when, and for how long, in seconds. */
export type Melody = readonly (readonly [pitch: number, at: number, length: number])[];

/** Plays a melody of soft bells. */
function play(context: AudioContext, melody: Melody): void {
  for (const [pitch, at, length] of melody) {
    const start = context.currentTime + at;
    for (const [overtone, share] of [
      [1, 0.3],
      [2.76, 0.06],
    ] as const) {
      const loudness = new GainNode(context, { gain: 0 });
      loudness.gain.linearRampToValueAtTime(share, start + 0.01);
      loudness.gain.exponentialRampToValueAtTime(0.0001, start + length);
      const bell = new OscillatorNode(context, { frequency: pitch * overtone });
      bell.connect(loudness).connect(context.destination);
      bell.start(start);
      bell.stop(start + length);
    }
  }
}

/** Until the returned function is called. */
export function playOnce(melody: Melody): () => void {
  const context = new AudioContext();
  play(context, melody);
  return () => void context.close();
}

/** Every so many seconds, until the returned function is called. */
export function playMelody(melody: Melody, every: number): () => void {
  const context = new AudioContext();
  play(context, melody);
  const timer = setInterval(() => play(context, melody), every * 1000);
  return () => {
    clearInterval(timer);
    void context.close();
  };
}
