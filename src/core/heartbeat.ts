import type { MessageInitShape } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { isForeground } from '#platform/foreground';
import { KeepHeartBeatLevel } from '#proto/channel/heartbeat_pb';
import { RunMode } from '#proto/core/enums_pb';
import { Heartbeat, type HeartbeatRequestSchema, type HeartbeatResponse } from '#proto/heartbeat/heartbeat_pb';
import { defineEvent, postEvent } from './events';
import { logInfo, logWarn } from './log';
import { bidiStream } from './rpc';
import { connectionInUse } from './rpc/endpoints';
import { type Scope, setScopedInterval, setScopedTimeout, watch } from './scope';
import { accessToken, sessionScope } from './session';

interface RoomPresence {
  channelId: bigint;
  micId?: number;
  takeSpokenMs?: () => number;
  /** What they play to the room from their seat */
  music?: { musicId: string; name: string; author: string };
}
/** The room that the person is in, and the seat they sit on. */
export const roomPresence = signal<RoomPresence | undefined>(undefined);

/** The service counts the person in this room, which is not the one where the app thinks they are; 0n is none. */
export const roomCorrected = defineEvent<bigint>('ChannelCorrectEvent');
/** The version of the room's seats as the service knows it. */
export const seatVersionHeard = defineEvent<bigint>('MicVersionEvent');

type Beat = NonNullable<MessageInitShape<typeof HeartbeatRequestSchema>['heartbeat']>;
type Kind = 'online' | 'channelOnline' | 'channelOnMic' | 'channelPlayingMusic';

/** Changes in a room come in bursts; only the last of them is told. */
const SETTLE_MS = 3_000;
const LONGEST_SILENCE_MS = 20_000;
const RESTART_MS = 2_000;

/** Tells the service at intervals that the signed-in person is there, and where. It frees the seat of who falls silent. */
export function keepHeartbeat(scope: Scope): void {
  watch(scope, () => {
    if (!accessToken.value) return;
    const stay = sessionScope().child('heartbeat');
    startStream(stay);
    return () => stay.end();
  });
}

function startStream(stay: Scope): void {
  const scope = stay.child('stream');
  const stream = bidiStream(Heartbeat.method.streamAggregatedHeartbeat, scope);
  const unanswered = new Map<bigint, { at: number; channelId?: bigint }>();
  let lastSeq = 0n;
  /** The room that the last answered heartbeat spoke of. */
  let answeredFor: bigint | undefined;

  function restart(reason: string) {
    if (scope.ended) return;
    logInfo('heart_beat_manager', `${reason}, restart after ${RESTART_MS / 1000} s`);
    scope.end();
    if (!stay.ended) setScopedTimeout(stay, () => startStream(stay), RESTART_MS);
  }

  const beats: { readonly [K in Kind]: () => Beat | undefined } = {
    online: () => ({ case: 'online', value: { runMode: isForeground.peek() ? RunMode.RUN_FOREGROUND : RunMode.RUN_BACKGROUND } }),
    channelOnline() {
      const { channelId, micId } = roomPresence.peek() ?? {};
      const level = micId === undefined ? KeepHeartBeatLevel.HIGH_FREQUENCY : KeepHeartBeatLevel.ON_MIC;
      return channelId ? { case: 'channelOnline', value: { channelId, level } } : undefined;
    },
    channelOnMic() {
      const { channelId, micId, takeSpokenMs } = roomPresence.peek() ?? {};
      const voiceActivityDuration = takeSpokenMs?.();
      return micId === undefined ? undefined : { case: 'channelOnMic', value: { channelId, micId, voiceActivityDuration } };
    },
    channelPlayingMusic() {
      const { channelId, micId, music } = roomPresence.peek() ?? {};
      return music && micId !== undefined ? { case: 'channelPlayingMusic', value: { channelId, music } } : undefined;
    },
  };

  function send(kind: Kind) {
    const heartbeat = beats[kind]();
    if (!heartbeat || scope.ended) return;
    lastSeq += 1n;
    unanswered.set(lastSeq, { at: Date.now(), channelId: roomPresence.peek()?.channelId });
    stream.send({ heartbeat, seq: lastSeq });
  }

  const timers: Partial<Record<Kind, { ms: number; stop(): void }>> = {};
  function repeat(kind: Kind, ms: number) {
    if (!ms || timers[kind]?.ms === ms) return;
    timers[kind]?.stop();
    timers[kind] = { ms, stop: setScopedInterval(scope, () => send(kind), ms) };
  }

  function receive({ answer, micVersion }: HeartbeatResponse) {
    if (answer.case === 'ack') {
      answeredFor = unanswered.get(answer.value.seq)?.channelId;
      unanswered.delete(answer.value.seq);
    }
    if (answer.case === 'frequencyUpdate') {
      for (const kind of Object.keys(beats) as Kind[]) repeat(kind, answer.value[kind]);
    }
    // What was said about a room that the person has left since is of no interest.
    if (!answeredFor || answeredFor !== roomPresence.peek()?.channelId) return;
    if (answer.case === 'correntChannelStatus') postEvent(roomCorrected, answer.value.channelId);
    else if (micVersion) postEvent(seatVersionHeard, micVersion);
  }

  async function listen() {
    try {
      for await (const answer of stream) receive(answer);
      restart('the heartbeat stream ended');
    } catch (error) {
      if (!scope.ended) logWarn('heart_beat_manager', '_onHeartbeatError', error);
      restart('timeout or unavailable');
    }
  }

  send('online');
  watch(scope, () => {
    if (!roomPresence.value) return;
    return setScopedTimeout(scope, () => send('channelOnline'), SETTLE_MS);
  });
  // Whoever has just sat down, or begun to play, is told of at once.
  const isSeated = computed(() => roomPresence.value?.micId !== undefined);
  watch(scope, () => void (isSeated.value && send('channelOnMic')));
  const song = computed(() => roomPresence.value?.music?.musicId);
  watch(scope, () => void (song.value && send('channelPlayingMusic')));
  watch(scope, () => {
    if (isForeground.value) send('channelOnline');
  });
  setScopedInterval(
    scope,
    () => {
      const [first] = unanswered.values();
      if (!first || Date.now() - first.at <= LONGEST_SILENCE_MS) return;
      connectionInUse().suspect(first.at);
      restart('a heartbeat was not answered');
    },
    LONGEST_SILENCE_MS,
  );
  void listen();
}
