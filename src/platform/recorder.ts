/**
 * Captures the microphone into one sound file and, if asked, reports time and loudness while it
 * runs. The caller's `stop`, `cancel` and abort signal all go through the same `end`; the
 * recorder's stop event then ends the meter and releases the microphone. `stop` waits for that
 * event before it builds the file, because the recorder hands over its sound just before it.
 */
export interface RecordingProgress {
  seconds: number;
  /** Loudness in decibels: 0 is the loudest, silence lies below −60. */
  level: number;
}

export interface Recording {
  /** Ends the recording and gives its sound. */
  stop(): Promise<File>;
  cancel(): void;
}

interface RecordingOptions {
  /** Ends the recording without a file. */
  signal?: AbortSignal;
  onProgress?: (progress: RecordingProgress) => void;
}

/** What browsers can record, best first. Each also plays what the others record. */
const formats = [
  { type: 'audio/mp4', ending: 'm4a' },
  { type: 'audio/webm;codecs=opus', ending: 'webm' },
  { type: 'audio/ogg;codecs=opus', ending: 'ogg' },
];
const progressMs = 100;

/** Records the microphone. Fails when the person refuses it or there is none. */
export async function startRecording({ signal, onProgress }: RecordingOptions = {}): Promise<Recording> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  const close = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  const format = formats.find(({ type }) => MediaRecorder.isTypeSupported(type));
  // The signal may have been aborted while the person was still being asked. The microphone is
  // open by now, so it has to be closed before this fails.
  if (!format || signal?.aborted) {
    close();
    throw signal?.reason ?? new Error('this browser can not record');
  }

  const parts: Blob[] = [];
  const recorder = new MediaRecorder(stream, { mimeType: format.type, audioBitsPerSecond: 32_000 });
  recorder.ondataavailable = ({ data }) => parts.push(data);
  const stopMeter = onProgress && measure(stream, onProgress);
  const ended = new Promise<void>((resolve) => {
    recorder.onstop = () => {
      stopMeter?.();
      close();
      resolve();
    };
  });
  const end = () => {
    // A later call, or one after the microphone went away by itself, finds the recorder inactive
    // and changes nothing.
    if (recorder.state !== 'inactive') recorder.stop();
  };
  signal?.addEventListener('abort', end, { once: true });
  recorder.start();

  return {
    async stop() {
      end();
      await ended;
      // The file's type goes without the codec: "audio/webm;codecs=opus" becomes "audio/webm".
      return new File(parts, `voice.${format.ending}`, { type: format.type.split(';')[0] });
    },
    cancel: end,
  };
}

function measure(stream: MediaStream, onProgress: (progress: RecordingProgress) => void) {
  const context = new AudioContext();
  const analyser = context.createAnalyser();
  context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(analyser.fftSize);
  const begin = performance.now();
  const timer = setInterval(() => {
    analyser.getFloatTimeDomainData(samples);
    const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
    // Samples of ±0.1 have a mean square of 0.01, which gives −20. A power of zero would give
    // minus infinity, so 1e-10 replaces it and the level reads −100.
    onProgress({ seconds: (performance.now() - begin) / 1000, level: 10 * Math.log10(power || 1e-10) });
  }, progressMs);
  return () => {
    clearInterval(timer);
    void context.close();
  };
}
