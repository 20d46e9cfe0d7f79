/*
 * Joins a TRTC room as a listener and offers its sound as a `Way`. Setup waits for the SDK to
 * load, so volume, choice and state live in shared variables, and the outer functions reach the
 * room through the promise `opening`. Once `state` is connected, a change of sound or quality
 * queues a step on one promise chain. Setting `state` to 'left' makes pending work give up, so
 * joining and queued steps look at it before they go on.
 */
import { effect, signal } from '@preact/signals';
import { reconnectBackoff } from '#platform/connection/network';
import type { ConnectionState } from './lastingConnection';
import type { Heard, Outgoing, Quality, Way } from './way';

/** What the provider wants to see of who comes, and of who begins to speak. */
export interface Pass {
  userSig: string;
  privateMapKey: string;
}

export interface ProviderOptions {
  /** The number of Vemo's account there */
  appId: number;
  userId: string;
  roomId: string;
  /** Brings a pass that holds now, to come in, or to speak for a few minutes: only who has a seat gets that. */
  getPass(toSpeak: boolean): Promise<Pass>;
}

const LEVELS_EVERY_MS = 200;
/** Well before the pass runs out with which somebody speaks */
const RENEWED_EVERY_MS = 120_000;
const profiles = { speech: 'standard', standard: 'standard', music: 'high' } as const satisfies Record<Quality, string>;

const loadSdk = () => import('trtc-sdk-v5');

/** The sound of a room through TRTC, for who has more listeners than one machine carries. */
export function openProviderWay(
  { appId, userId, roomId, getPass }: ProviderOptions,
  { sound, quality, log }: Outgoing,
  load: () => Promise<Pick<Awaited<ReturnType<typeof loadSdk>>, 'default'>> = loadSdk,
) {
  const state = signal<ConnectionState>('connecting');
  const isBlocked = signal(false);
  const present = new Set<string>();
  let levels: readonly (readonly [bigint, number])[] = [];
  let volume = 100;
  let choice: Heard = { uids: [], only: false };
  let retry: ReturnType<typeof setTimeout> | undefined;
  const hasLeft = () => state.peek() === 'left';

  // Heard when being listed agrees with `only`: with uids [7n], `only: false` silences 7 and lets
  // all others through, while `only: true` lets 7 alone through. The empty list at the start, with
  // false, mutes nobody.
  const isHeard = (uid: string) => choice.uids.includes(BigInt(uid)) === choice.only;
  const opening = open();

  async function open() {
    const { default: TRTC } = await load();
    const { EVENT, TYPE } = TRTC;
    const room = TRTC.create();
    let sent: { track: MediaStreamTrack; quality: Quality } | undefined;
    /** The line stands before the provider has let the person in, and only then may they speak. */
    let isIn = false;
    room.on(EVENT.CONNECTION_STATE_CHANGED, ({ state: now }) => {
      if (hasLeft() || !isIn) return;
      if (now === 'CONNECTED') state.value = 'connected';
      else if (state.peek() === 'connected') state.value = 'broken';
    });
    room.on(EVENT.KICKED_OUT, ({ reason }) => {
      log(`the provider has ended the sound: ${reason}`);
      // Forgotten so that the next connected state takes `send` through a fresh start with a new
      // speaking pass, instead of updating audio that has ended.
      sent = undefined;
      isIn = false;
      state.value = 'broken';
      // Who has come in from another device is heard there.
      if (reason !== 'kick') void enter();
    });
    room.on(EVENT.REMOTE_AUDIO_AVAILABLE, ({ userId }) => {
      present.add(userId);
      follow(userId);
    });
    room.on(EVENT.REMOTE_AUDIO_UNAVAILABLE, ({ userId }) => void present.delete(userId));
    room.on(EVENT.AUTOPLAY_FAILED, ({ resume }) => {
      isBlocked.value = true;
      const start = async () => {
        await resume();
        isBlocked.value = false;
      };
      document.addEventListener('pointerup', () => void start().catch(() => {}), { once: true });
    });
    room.on(EVENT.AUDIO_VOLUME, ({ result }) => {
      levels = result.flatMap((one) => (one.userId ? [[BigInt(one.userId), one.volume] as const] : []));
    });
    room.enableAudioVolumeEvaluation(LEVELS_EVERY_MS);

    function follow(uid: string) {
      room.setRemoteAudioVolume(uid, volume);
      room.muteRemoteAudio(uid, !isHeard(uid)).catch((error) => log('a voice can’t be chosen', error));
    }

    // `delay` is the pause before this try, undefined on a first one. A failure hands it to the
    // backoff and passes the result on to the next try. The person may leave while the pass is
    // fetched, so that is asked again before entering.
    async function enter(delay?: number): Promise<void> {
      try {
        const pass = await getPass(false);
        if (hasLeft()) return;
        const place = { sdkAppId: appId, userId, strRoomId: roomId, scene: TYPE.SCENE_LIVE, role: TYPE.ROLE_AUDIENCE };
        await room.enterRoom({ ...place, ...pass, autoReceiveVideo: false, enableAutoPlayDialog: false });
        isIn = true;
        if (!hasLeft()) state.value = 'connected';
      } catch (error) {
        if (hasLeft()) return;
        log('the sound can’t be joined', error);
        state.value = 'broken';
        const next = reconnectBackoff(delay);
        retry = setTimeout(() => void enter(next), next);
      }
    }

    async function becomeSpeaker() {
      const { privateMapKey } = await getPass(true);
      await room.switchRole(TYPE.ROLE_ANCHOR, { privateMapKey });
    }

    // The profile is given at the start, so a new quality needs a stop and a fresh start: from
    // speech to music with one track, audio stops, a new speaking pass is shown and 'high' begins.
    // A new track at the same quality is merely swapped in. `sent` is set last, so a start that
    // fails is tried as a start again.
    async function send(track: MediaStreamTrack | undefined, wanted: Quality) {
      if (sent && (!track || sent.quality !== wanted)) {
        await room.stopLocalAudio();
        sent = undefined;
      }
      if (!track) return void (await room.switchRole(TYPE.ROLE_AUDIENCE));
      if (sent) await room.updateLocalAudio({ option: { audioTrack: track } });
      else {
        await becomeSpeaker();
        await room.startLocalAudio({ option: { audioTrack: track, profile: profiles[wanted] } });
      }
      sent = { track, quality: wanted };
    }
    /** One after the other, as the provider wants it */
    let steps = Promise.resolve();
    // Who has had no sound yet queues nothing. After the first one, losing the track must still
    // reach `send`, which gives the role back.
    let hasSpoken = false;
    const stopSending = effect(() => {
      const [track, wanted] = [sound.value, quality.value];
      if (state.value !== 'connected' || (!track && !hasSpoken)) return;
      hasSpoken = true;
      // The catch ends the chain, so one failed step doesn't block the next. Whether the person
      // has left is asked when the step's turn comes, not when it is queued.
      steps = steps.then(() => (hasLeft() ? undefined : send(track, wanted))).catch((error) => log('the own sound can’t be sent', error));
    });

    const renewal = setInterval(() => {
      steps = steps
        .then(() => (sent && !hasLeft() ? becomeSpeaker() : undefined))
        .catch((error) => log('the seat can’t be shown anew', error));
    }, RENEWED_EVERY_MS);

    void enter();
    return {
      follow,
      // The effect and the timer end first, so that nothing new is queued while the queue is
      // waited for. `close` has set 'left' by then, so steps not yet begun do nothing.
      async leave() {
        stopSending();
        clearInterval(renewal);
        await steps;
        await room.exitRoom();
        room.destroy();
      },
    };
  }
  opening.catch((error) => {
    log('the provider’s part of the app can’t be had', error);
    if (!hasLeft()) state.value = 'broken';
  });
  const followAll = () => void opening.then(({ follow }) => present.forEach(follow)).catch(() => {});

  return {
    state,
    // `levels` keeps its last values when the line breaks, so they are withheld until it is
    // connected again.
    heardNow: () => (state.peek() === 'connected' ? levels : []),
    setVolume(wanted: number) {
      volume = Math.min(100, Math.max(0, wanted));
      followAll();
    },
    isBlocked,
    choose(heard: Heard) {
      choice = heard;
      followAll();
    },
    close() {
      state.value = 'left';
      clearTimeout(retry);
      opening.then(({ leave }) => leave()).catch((error) => log('the provider’s room can’t be left', error));
    },
  } satisfies Way & Record<string, unknown>;
}
