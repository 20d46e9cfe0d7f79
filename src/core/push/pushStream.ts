import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { postEvent } from '#core/events';
import { logError, logInfo, logWarn } from '#core/log';
import { pushUrl } from '#core/rpc/endpoints';
import { addCurrentHeaders } from '#core/rpc/headers';
import { createScope, type Scope, setScopedInterval, setScopedTimeout } from '#core/scope';
import { accessToken, appScope, currentUserId, sessionRefused, sessionScope } from '#core/session';
import { noteComeback } from '#platform/connection/network';
import { openSocket } from '#platform/connection/socket';
import { ChannelSubscribePushReqType, CloseRespCode, PushReqSchema, type PushResp, PushRespSchema } from '#proto/push/push_pb';
import { dispatchPush } from './subscribe';

/** True while the signed-in user's own push stream is up. */
export const isPushConnected = signal(false);

const pingPeriod = 5_000;
const longestSilence = 9_999;
const longestGreeting = 20_000;

interface PushStream {
  restart(reason: string): void;
  /** There is no access token, or the server refused it. */
  needsToken: boolean;
}
const streams = new Set<PushStream>();
let streamCount = 0;
let restartPlanned = false;

function restartStreams(reason: string) {
  logInfo('ws_stream', `ws stream ${reason}: new push client and restart stream`);
  for (const stream of streams) if (!stream.needsToken) stream.restart(reason);
}

/** One restart for all errors that come together, a little spread so that a server is not met by everybody at once. */
function restartStreamsSoon() {
  if (restartPlanned) return;
  restartPlanned = true;
  setScopedTimeout(
    appScope,
    () => {
      restartPlanned = false;
      restartStreams('error-else');
    },
    3_050 + Math.random() * 350,
  );
}

/** Asks for signs of life until the scope ends, and tells when none has come for too long. Returns what to call with each that comes. */
function watchLife(scope: Scope, ask: (seq: bigint) => void, onSilence: () => void): () => void {
  let asked = 0n;
  let unansweredSince: number | undefined;
  const look = () => {
    unansweredSince ??= Date.now();
    if (Date.now() - unansweredSince > longestSilence) return onSilence();
    asked += 1n;
    ask(asked);
  };
  setScopedInterval(scope, look, pingPeriod);
  setScopedTimeout(scope, look, 16);
  return () => {
    unansweredSince = undefined;
  };
}

/** Receives the pushes of a user or a room until the scope ends, over as many sockets as it takes. */
function openPushStream(kind: 'private' | 'room', subjectId: bigint, scope: Scope, onSubscribed = () => {}): void {
  let attempt: Scope | undefined;
  let proxy = '';

  const stream: PushStream = { needsToken: false, restart: connect };

  function connect(reason: string) {
    attempt?.end();
    const token = accessToken.peek();
    stream.needsToken = !token;
    if (!token) return;
    const current = createScope(`psi-${kind}-${subjectId}-${++streamCount}`);
    attempt = current;
    const log = (text: string) => logInfo('ws_stream', `ws stream ${current.name} ${text}`);
    log(`started: ${reason}`);

    const headers = new Map<string, string>();
    addCurrentHeaders(headers);
    headers.set('Authorization', token);
    headers.set('push-auth', token);
    if (proxy) headers.set('push-proxy', proxy);
    const socket = openSocket(pushUrl(), headers);
    current.own(() => {
      socket.onmessage = socket.onclose = null;
      socket.close();
      if (kind === 'private') isPushConnected.value = false;
    });
    const send = (requestType: MessageInitShape<typeof PushReqSchema>['frame']) => {
      if (socket.readyState === socket.OPEN) socket.send(toBinary(PushReqSchema, create(PushReqSchema, { frame: requestType })));
    };

    const stopWaiting = setScopedTimeout(current, () => restartStreams('timeout'), longestGreeting);
    let noteLife = () => {};

    function welcome() {
      stopWaiting();
      if (kind === 'private') send({ case: 'private', value: {} });
      else send({ case: 'channelSubscribePushReq', value: { channelId: subjectId, type: ChannelSubscribePushReqType.SUBSCRIBE } });
      noteLife = watchLife(
        current,
        (seq) => send({ case: 'ping', value: { seq } }),
        () => {
          log('ping-timeout');
          restartStreams('timeout');
        },
      );
    }

    function receive({ frame }: PushResp) {
      switch (frame.case) {
        case 'ping':
          noteLife();
          break;
        case 'welcome':
          welcome();
          break;
        case 'message':
          if (frame.value.payloadAny) dispatchPush(frame.value.payloadAny);
          else logError('GRPCStreamSubscriber', `handlePushMessage failed: ${frame.value.seqId}`);
          break;
        case 'subscribeResp': {
          if (frame.value.result.case === 'ok') onSubscribed();
          const target = frame.value.result.case === 'redirect' ? frame.value.result.value.locations[0] : undefined;
          if (!target) break;
          proxy = kind === 'room' ? target.proxy : '';
          connect('redirect');
          break;
        }
        case 'private':
          isPushConnected.value = frame.value.success;
          if (frame.value.success) {
            noteComeback();
            break;
          }
          logError('ws_stream', `ws stream ${current.name}, subscribe private error: ${frame.value.message}`);
          restartStreamsSoon();
          break;
        case 'close':
          if (frame.value.code !== CloseRespCode.NO_AUTH) break;
          log('close by remote, no auth');
          stream.needsToken = true;
          current.end();
          postEvent(sessionRefused, undefined); // there will be a new token, or the sign-in has ended elsewhere
      }
    }

    socket.onmessage = ({ data }) => {
      try {
        receive(fromBinary(PushRespSchema, new Uint8Array(data)));
      } catch (error) {
        logWarn('ws_stream', `${current.name} received what nobody can read`, error);
      }
    };
    socket.onclose = () => {
      log('lost');
      current.end();
      restartStreamsSoon();
    };
  }

  connect('start');
  streams.add(stream);
  scope.own(() => {
    streams.delete(stream);
    attempt?.end();
  });
  scope.own(
    accessToken.subscribe((token) => {
      if (token && stream.needsToken) connect('refresh-token');
    }),
  );
}

/**
 * Receives the pushes of a room until the scope ends. `onSubscribed` runs each time they begin to arrive, also after a
 * lost connection: what happened before has to be fetched.
 */
export function subscribeRoomPush(channelId: bigint, scope: Scope, onSubscribed?: () => void): void {
  if (channelId > 0n) openPushStream('room', channelId, scope, onSubscribed);
}

/** Keeps the signed-in user's stream open, whoever that is. */
export function keepPersonalPush(scope: Scope): void {
  scope.own(
    currentUserId.subscribe((uid) => {
      if (uid) openPushStream('private', uid, sessionScope());
    }),
  );
}
