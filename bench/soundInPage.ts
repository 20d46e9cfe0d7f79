/*
 * Runs in the browser and measures sound between two people who are joined in the same page. A
 * made-up microphone feeds the speaker, and an analyser gets what the page plays, so sending and
 * hearing are read from one audio clock. Both measurements begin with `meet`, wait for beeps with
 * `beginning`, and call `part` at the end. One compares a beep's start with its arrival, the other
 * compares a song's reported position with the beep just heard.
 */
import { create } from '@bufbuild/protobuf';
import { createScope } from '#core/scope';
import { createSongPlayer } from '#features/room-media/songs/songPlayer';
import type { RoomSound } from '#features/room-media/sound';
import { joinAudioRoom } from '#platform/audio-room/audioRoom';
import { type MediaExtraInfo, MediaExtraInfoSchema } from '#proto/channel/sei_pb';

declare const connect: (uid: string, offer: string) => Promise<string>;
/** Takes as long as the way to the service and back. */
declare const goAround: () => Promise<void>;

const RATE = 48_000;
const BEEPS = 30;

/** Two people in a room: one who sends what the microphone hears, and one whose loudspeaker is listened to. */
async function meet() {
  const context = new AudioContext({ sampleRate: RATE, latencyHint: 'interactive' });
  const microphone = context.createMediaStreamDestination();
  // Whoever asks for the microphone from here on gets this stream, so the test's own tone is what
  // can be sent.
  navigator.mediaDevices.getUserMedia = async () => microphone.stream;
  // Holds the last 8192 samples, about 170 ms. A look every 20 ms or so therefore overlaps the one
  // before and no beginning slips through between them.
  const heard = new AnalyserNode(context, { fftSize: 8192 });
  const { play } = HTMLMediaElement.prototype;
  // Taps each stream on its way to a media element, then plays it as usual. It has to be a
  // `function`, because `this` is the element.
  HTMLMediaElement.prototype.play = function () {
    if (this.srcObject instanceof MediaStream) context.createMediaStreamSource(this.srcObject).connect(heard);
    return play.call(this);
  };
  const join = (uid: bigint) => joinAudioRoom({ uid, connect: (offer) => connect(String(uid), offer), log: console.error });
  const [speaker, listener] = [join(1n), join(2n)];
  await speaker.speak('open');
  while (speaker.state.value !== 'connected' || listener.state.value !== 'connected') await pause(50);
  return {
    context,
    microphone,
    heard,
    speaker,
    part() {
      speaker.leave();
      listener.leave();
      HTMLMediaElement.prototype.play = play;
    },
  };
}

/** Speaks in beeps, and returns how many milliseconds each took to the listener. */
export async function measure(): Promise<number[]> {
  const { context, microphone, heard, part } = await meet();
  const tone = new OscillatorNode(context, { frequency: 600 });
  const voice = new GainNode(context, { gain: 0 });
  tone.connect(voice).connect(microphone);
  tone.start();
  const delays: number[] = [];
  for (let beep = 0; beep < BEEPS; beep++) {
    // A tenth of a second ahead, so that both gain changes are scheduled before they are due and
    // the beep starts exactly at `at`.
    const at = context.currentTime + 0.1;
    voice.gain.setValueAtTime(1, at);
    voice.gain.setValueAtTime(0, at + 0.15);
    const heardAt = await beginning(heard, at, at + 1);
    // A beep sent at 5.00 and heard at 5.12 counts as 120 ms. One not heard within its second is
    // left out and doesn't count as zero.
    if (heardAt) delays.push((heardAt - at) * 1000);
    // An uneven pause keeps the beeps out of a fixed rhythm, and lets one fade from the analyser
    // before the next.
    await pause(900 + Math.random() * 300);
  }
  part();
  return delays;
}

/** A song of beeps, one at the beginning of each second but the first. */
async function songOfBeeps(): Promise<Blob> {
  const { AudioBufferSource, BufferTarget, Output, WavOutputFormat } = await import('mediabunny');
  const song = new AudioBuffer({ length: RATE * (BEEPS + 1), sampleRate: RATE });
  const samples = song.getChannelData(0);
  for (let beep = 1; beep <= BEEPS; beep++) {
    // 7,200 samples of a tone near 640 Hz. It starts at zero, but its second sample, about 0.067,
    // already passes the threshold of 0.05 in `beginning`.
    for (let sample = 0; sample < 0.15 * RATE; sample++) samples[beep * RATE + sample] = Math.sin(sample / 12) * 0.8;
  }
  const output = new Output({ format: new WavOutputFormat(), target: new BufferTarget() });
  const source = new AudioBufferSource({ codec: 'pcm-s16' });
  output.addAudioTrack(source);
  await output.start();
  await source.add(song);
  await output.finalize();
  return new Blob([output.target.buffer!], { type: 'audio/wav' });
}

/** Plays a song to the listener, and returns by how many milliseconds what they see is ahead of what they hear. */
export async function measureWords(): Promise<number[]> {
  const { context, heard, speaker, part } = await meet();
  const scope = createScope('bench');
  const hearers = new Set<(uid: bigint, info: MediaExtraInfo) => void>();
  const sound: Pick<RoomSound, 'songPlayer' | 'sendMediaExtraInfo' | 'onMediaExtraInfo'> = {
    songPlayer: speaker.songPlayer,
    // Stands in for the service: what the player sends comes back after a round trip, as if from
    // person 1, whose place is asked for below.
    async sendMediaExtraInfo(info) {
      await goAround();
      for (const hear of hearers) hear(1n, create(MediaExtraInfoSchema, info));
    },
    onMediaExtraInfo: (hear) => void hearers.add(hear),
  };
  const songs = createSongPlayer(sound, scope);
  await songs.play(await songOfBeeps(), () => {});

  const ahead: number[] = [];
  // Ends with the song, or earlier when two seconds bring no beep.
  for (let from = context.currentTime; songs.state.value === 'playing'; ) {
    const heardAt = await beginning(heard, from, from + 2);
    const place = songs.placeOf(1n);
    if (!heardAt) break;
    if (place) {
      // The position is read some time after the beep began, so that time is taken off again. A
      // position of 5,060 ms, 40 ms after the beep, gives 5,020. Beeps begin on whole seconds, so
      // the nearest is 5,000 and the words are 20 ms ahead; a negative figure means behind. This
      // holds while they are less than half a second apart.
      const seen = place.position - (context.currentTime - heardAt) * 1000;
      ahead.push(seen - Math.round(seen / 1000) * 1000);
    }
    // Half a second on, the 150 ms beep is over and the next has not begun.
    from = heardAt + 0.5;
  }
  scope.end();
  part();
  return ahead;
}

const pause = (ms: number) => new Promise((later) => setTimeout(later, ms));

/** When sound begins, on the context's clock. */
async function beginning(analyser: AnalyserNode, from: number, until: number): Promise<number | undefined> {
  const samples = new Float32Array(analyser.fftSize);
  while (analyser.context.currentTime < until) {
    await pause(20);
    const now = analyser.context.currentTime;
    analyser.getFloatTimeDomainData(samples);
    // The last sample is the newest, so one that stands 960 from the end was heard 20 ms ago.
    // Sound from before `from` may still be in the window and is passed over.
    const first = samples.findIndex((sample, index) => Math.abs(sample) > 0.05 && now - (samples.length - index) / RATE > from);
    if (first >= 0) return now - (samples.length - first) / RATE;
  }
  return undefined;
}
