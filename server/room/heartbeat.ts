import { Heartbeat, type HeartbeatRequest, type KeepHeartbeatRequest } from '#proto/heartbeat/heartbeat_pb';
import { callerOf } from '#server/caller';
import type { Router, Service } from '#server/service';

/** How often the app should report, in seconds. */
const frequency = { online: 60, channelOnline: 30, channelPlayingMusic: 30, channelOnMic: 30 };

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  /** Notes that the person is there; says in which room they are when the app thinks otherwise, and how its seats stand. */
  function hear(uid: bigint, { heartbeat }: HeartbeatRequest | KeepHeartbeatRequest) {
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
    yield { answer: { case: 'frequencyUpdate', value: frequency } };
    for await (const request of requests) {
      const { correction, micVersion } = hear(callerOf(context), request);
      const { seq, sessionId } = request;
      yield { sessionId, micVersion, answer: { case: 'ack', value: { seq } } };
      if (correction) yield { sessionId, micVersion, answer: { case: 'correntChannelStatus', value: correction } };
    }
  });
}
