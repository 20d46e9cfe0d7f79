import { joinAudioRoom } from '#platform/audio-room/audioRoom';

declare const connect: (uid: string, offer: string) => Promise<string>;

const RATE = 48_000;
const BEEPS = 30;

/** Speaks in beeps as one person, listens as another, and returns how many milliseconds each beep took. */
export async function measure(): Promise<number[]> {
  const context = new AudioContext({ sampleRate: RATE, latencyHint: 'interactive' });
  const microphone = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context, { frequency: 600 });
  const voice = new GainNode(context, { gain: 0 });
  tone.connect(voice).connect(microphone);
  tone.start();
  navigator.mediaDevices.getUserMedia = async () => microphone.stream;
  const heard = new AnalyserNode(context, { fftSize: 8192 });
  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    if (this.srcObject instanceof MediaStream) context.createMediaStreamSource(this.srcObject).connect(heard);
    return play.call(this);
  };
  const join = (uid: bigint) => joinAudioRoom({ uid, connect: (offer) => connect(String(uid), offer), log: console.error });
  const [speaker, listener] = [join(1n), join(2n)];
  await speaker.speak('open');
  while (speaker.state.value !== 'connected' || listener.state.value !== 'connected') await pause(50);

  const delays: number[] = [];
  for (let beep = 0; beep < BEEPS; beep++) {
    const at = context.currentTime + 0.1;
    voice.gain.setValueAtTime(1, at);
    voice.gain.setValueAtTime(0, at + 0.15);
    const heardAt = await beginning(heard, at, at + 1);
    if (heardAt) delays.push((heardAt - at) * 1000);
    await pause(900 + Math.random() * 300);
  }
  speaker.leave();
  listener.leave();
  return delays;
}

const pause = (ms: number) => new Promise((later) => setTimeout(later, ms));

/** When sound begins, on the context's clock. */
async function beginning(analyser: AnalyserNode, from: number, until: number): Promise<number | undefined> {
  const samples = new Float32Array(analyser.fftSize);
  while (analyser.context.currentTime < until) {
    await pause(20);
    const now = analyser.context.currentTime;
    analyser.getFloatTimeDomainData(samples);
    const first = samples.findIndex((sample, index) => Math.abs(sample) > 0.05 && now - (samples.length - index) / RATE > from);
    if (first >= 0) return now - (samples.length - first) / RATE;
  }
  return undefined;
}
