/*
 * Feeds whichever track the signal holds into one analyser, from which `read` computes a root mean
 * square on demand. The context is made with the first track and kept for later ones until
 * `close`.
 */
import { effect, type ReadonlySignal } from '@preact/signals';

/** Measures how loud the own microphone is. */
export function createMeter(track: ReadonlySignal<MediaStreamTrack | undefined>) {
  let context: AudioContext | undefined;
  let analyser: AnalyserNode | undefined;
  let source: MediaStreamAudioSourceNode | undefined;
  const samples = new Float32Array(1024);

  const end = effect(() => {
    // Without this, the old track would still be measured together with the new one.
    source?.disconnect();
    source = undefined;
    if (!track.value) return;
    context ??= new AudioContext();
    analyser ??= new AnalyserNode(context, { fftSize: samples.length });
    source = context.createMediaStreamSource(new MediaStream([track.value]));
    source.connect(analyser);
  });

  return {
    /** The average amplitude, from 0 to 1. */
    read(): number {
      if (!source || !analyser) return 0;
      analyser.getFloatTimeDomainData(samples);
      return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);
    },
    close() {
      end();
      void context?.close();
    },
  };
}
