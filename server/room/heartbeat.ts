import { Heartbeat, type HeartbeatRequest, type KeepHeartbeatRequest } from '#proto/heartbeat/heartbeat_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import type { Router, Service } from '#server/base/service';
import { leaveRoom } from './presence';

/** How often the app should report, in milliseconds. */
const frequency = { online: 60_000, channelOnline: 15_000, channelPlayingMusic: 30_000, channelOnMic: 15_000 };

/** Browsers let a hidden tab speak only once a minute. */
const LONGEST_SILENCE_MS = 75_000;
/** So long a closed tab may come back and find its seat. Who plays in a match may also have lost the network: they get the longest time. */
const RETURN_MS = 30_000;

const keepKnown = ({ database, now }: Service, uid: bigint, ms: number) =>
  database.run('UPDATE presence SET known_until = ? WHERE uid = ?', [now() + ms, uid]);

/** Whether it comes from within a room. An app that was closed there and opened anew only says that the person is online. */
const isFromRoom = ({ heartbeat }: HeartbeatRequest | KeepHeartbeatRequest): boolean =>
  heartbeat.case !== undefined && heartbeat.case !== 'online';

const isPlaying = ({ database }: Service, uid: bigint) =>
  database.get(
    `SELECT 1 FROM presence JOIN game_set USING (room_id), json_each(players) AS player
     WHERE presence.uid = ?1 AND state NOT NULL AND player.value ->> 'uid' = CAST(?1 AS TEXT)`,
    [uid],
  );

/** The service starts. Nobody could be heard meanwhile: whoever was in a room comes back to it and to their seat, and that time counts for nothing. */
export function resumeRooms({ database, now }: Service): void {
  const { heard } = database.get<{ heard: bigint | null }>(
    'SELECT max(known_until) AS heard FROM presence WHERE uid NOT IN (SELECT uid FROM world_person)',
  )!;
  const still = Math.max(0, now() - Number(heard ?? now()));
  const seconds = (ms: number) => Math.floor(ms / 1000);
  // Nobody loses a match because the service stood still.
  if (still) database.run("UPDATE game_set SET state = NULL, escaped = '[]', number = number + 1 WHERE state NOT NULL");
  database.run('UPDATE seat SET since = min(?, since + ?) WHERE uid NOT NULL', [seconds(now()), seconds(still)]);
  database.run('UPDATE presence SET known_until = max(known_until, ?)', [now() + RETURN_MS]);
}

/** Takes people out of their rooms whose app has fallen silent. The world's own people have none. */
export function sweepRooms(service: Service): void {
  const gone = service.database.all<{ uid: bigint; room_id: bigint }>(
    'SELECT uid, room_id FROM presence WHERE known_until < ? AND uid NOT IN (SELECT uid FROM world_person)',
    [service.now()],
  );
  each(service, gone, ({ uid, room_id }) => {
    // A tab that sleeps doesn't hear that it has left: when it wakes up, it comes back by itself.
    service.endRoomPushes(uid, room_id);
    leaveRoom(service, uid);
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  /** Notes that the person is there; says in which room they are when the app thinks otherwise, and how its seats stand. */
  function hear(uid: bigint, request: HeartbeatRequest | KeepHeartbeatRequest) {
    const { heartbeat } = request;
    if (isFromRoom(request)) keepKnown(service, uid, LONGEST_SILENCE_MS);
    database.run('UPDATE profile SET last_online_at = ? WHERE uid = ?', [now(), uid]);
    const room = database.get<{ id: bigint; seat_version: bigint }>(
      'SELECT id, seat_version FROM presence JOIN room ON id = room_id WHERE uid = ?',
      [uid],
    );
    const channelId = room?.id ?? 0n;
    const isWrong = heartbeat.case === 'channelOnline' && heartbeat.value.channelId !== channelId;
    return { correction: isWrong ? { channelId } : undefined, micVersion: room?.seat_version ?? 0n };
  }

  router.rpc(Heartbeat.method.keepHeartbeat, (request, context) => {
    const { correction, micVersion } = hear(callerOf(context), request);
    return {
      seq: request.seq,
      serverSessionId: request.sessionId,
      micVersion,
      answer: correction ? { case: 'correctChannelStatus', value: correction } : { case: undefined },
    };
  });

  router.rpc(Heartbeat.method.streamAggregatedHeartbeat, async function* (requests, context) {
    const uid = callerOf(context);
    let wasInRoom = false;
    yield { answer: { case: 'frequencyUpdate', value: frequency } };
    try {
      for await (const request of requests) {
        wasInRoom ||= isFromRoom(request);
        const { correction, micVersion } = hear(uid, request);
        const { seq, sessionId } = request;
        yield { sessionId, micVersion, answer: { case: 'ack', value: { seq } } };
        if (correction) yield { sessionId, micVersion, answer: { case: 'correntChannelStatus', value: correction } };
      }
    } finally {
      if (wasInRoom) keepKnown(service, uid, isPlaying(service, uid) ? LONGEST_SILENCE_MS : RETURN_MS);
    }
  });
}
