interface Place {
  /** How long a sound lingers. */
  seconds: number;
  /** How much later it comes back from the walls. */
  delay: number;
  /** How much of what comes back is heard, beside the voice itself. */
  share: number;
  /** How much the walls swallow of what is high, from 0 to 1. */
  softness: number;
}

const places = {
  karaoke: { seconds: 1.4, delay: 0.03, share: 0.45, softness: 0.4 },
  liveConcert: { seconds: 2.6, delay: 0.06, share: 0.5, softness: 0.55 },
  concertHall: { seconds: 3.4, delay: 0.04, share: 0.55, softness: 0.7 },
  studio: { seconds: 0.35, delay: 0.008, share: 0.3, softness: 0.3 },
  pop: { seconds: 0.9, delay: 0.02, share: 0.3, softness: 0.2 },
  rock: { seconds: 0.7, delay: 0.09, share: 0.5, softness: 0.1 },
} satisfies Readonly<Record<string, Place>>;

/** The places in which a voice can sound; `none` is where the person is. */
export type Reverb = 'none' | keyof typeof places;

/** What such a place makes of a clap: noise that fades. */
function echoOf(context: AudioContext, { seconds, softness }: Place): AudioBuffer {
  const length = Math.ceil(seconds * context.sampleRate);
  const echo = context.createBuffer(2, length, context.sampleRate);
  for (const channel of [0, 1]) {
    const samples = echo.getChannelData(channel);
    let last = 0;
    for (let index = 0; index < length; index++) {
      const noise = (Math.random() * 2 - 1) * (1 - index / length) ** 3;
      last = noise * (1 - softness) + last * softness;
      samples[index] = last;
    }
  }
  return echo;
}

/** The voice as it sounds in that place. */
export function placeVoice(context: AudioContext, voice: AudioNode, reverb: Reverb): AudioNode {
  if (reverb === 'none') return voice;
  const place = places[reverb];
  const together = new GainNode(context);
  voice.connect(together);
  voice
    .connect(new DelayNode(context, { delayTime: place.delay }))
    .connect(new ConvolverNode(context, { buffer: echoOf(context, place) }))
    .connect(new GainNode(context, { gain: place.share }))
    .connect(together);
  return together;
}
