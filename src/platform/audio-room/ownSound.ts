import { computed, effect, signal } from '@preact/signals';
import { placeVoice, type Reverb } from './reverb';

interface Mixer {
  context: AudioContext;
  analyser: AnalyserNode;
  output: MediaStreamAudioDestinationNode;
}

/** What a person lets others hear: the open microphone, and whatever the players play to them and to the room alike. */
export function createOwnSound(openMicrophone: () => MediaStreamTrack | undefined) {
  const microphone = computed(openMicrophone);
  const playing = signal<ReadonlySet<HTMLAudioElement>>(new Set());
  /** How much louder than it comes the microphone goes out. */
  const gain = signal(1);
  const isMonitored = signal(false);
  const reverb = signal<Reverb>('none');
  let mixer: Mixer | undefined;

  function openMixer(): Mixer {
    if (mixer) return mixer;
    const context = new AudioContext();
    mixer = { context, analyser: new AnalyserNode(context, { fftSize: 1024 }), output: context.createMediaStreamDestination() };
    mixer.analyser.connect(mixer.output);
    return mixer;
  }

  /** A browser that wants to be touched before it makes a sound. */
  const wake = () => {
    if (mixer?.context.state === 'suspended') void mixer.context.resume();
  };
  document.addEventListener('pointerup', wake);

  function createPlayer(): HTMLAudioElement {
    const player = new Audio();
    const connect = () => {
      const { context, analyser } = openMixer();
      const music = context.createMediaElementSource(player);
      music.connect(analyser);
      music.connect(context.destination);
    };
    player.addEventListener('play', connect, { once: true });
    player.addEventListener('play', () => {
      playing.value = new Set(playing.peek()).add(player);
    });
    for (const end of ['pause', 'ended', 'error'] as const) {
      player.addEventListener(end, () => {
        playing.value = new Set([...playing.peek()].filter((other) => other !== player));
      });
    }
    return player;
  }
  /** For short sounds, and for songs, so that one doesn't end the other. */
  const [player, songPlayer] = [createPlayer(), createPlayer()];

  const stopListening = effect(() => {
    if (!microphone.value) return;
    const { context, analyser } = openMixer();
    const source = context.createMediaStreamSource(new MediaStream([microphone.value]));
    const voice = new GainNode(context);
    const stopFollowing = gain.subscribe((value) => {
      voice.gain.value = value;
    });
    source.connect(voice);
    const placed = placeVoice(context, voice, reverb.value);
    placed.connect(analyser);
    if (isMonitored.value) placed.connect(context.destination);
    return () => {
      stopFollowing();
      source.disconnect();
      placed.disconnect();
    };
  });

  const samples = new Float32Array(1024);
  return {
    player,
    songPlayer,
    gain,
    /** Lets the person hear their own voice. */
    isMonitored,
    reverb,
    /** The microphone goes out as it is, without the mixer's delay, unless there is something to mix or to change. */
    track: computed(() => {
      const isMixed = playing.value.size > 0 || (microphone.value && (gain.value !== 1 || reverb.value !== 'none'));
      return isMixed ? openMixer().output.stream.getAudioTracks()[0] : microphone.value;
    }),
    /** The average amplitude at the moment, from 0 to 1. */
    amplitude(): number {
      if (!mixer) return 0;
      mixer.analyser.getFloatTimeDomainData(samples);
      return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);
    },
    close() {
      for (const each of [player, songPlayer]) {
        each.pause();
        each.removeAttribute('src');
      }
      document.removeEventListener('pointerup', wake);
      stopListening();
      void mixer?.context.close();
    },
  };
}
