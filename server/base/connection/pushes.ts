import { randomBytes } from 'node:crypto';
import { create, type DescMessage, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { type Any, anyPack } from '@bufbuild/protobuf/wkt';
import type { WebSocket } from 'ws';
import {
  ChannelSubscribePushReqType,
  CloseRespCode,
  type PushReq,
  PushReqSchema,
  PushRespSchema,
  SubscribeErrorCode,
} from '#proto/push/push_pb';
import { MOST_UNREAD, type Turns, takeInTurns } from './turns';

type Audience = Map<bigint, Set<WebSocket>>;

function join(audience: Audience, id: bigint, socket: WebSocket) {
  const sockets = audience.get(id) ?? new Set();
  audience.set(id, sockets.add(socket));
}

function leave(audience: Audience, id: bigint, socket: WebSocket) {
  const sockets = audience.get(id);
  if (sockets?.delete(socket) && !sockets.size) audience.delete(id);
}

export type Pushes = Omit<ReturnType<typeof createPushes>, 'serve'>;

/**
 * Keeps the push streams of all people and rooms. `mayHear` says whether a person may listen to a room; `cameOnline` is told
 * who has opened the app.
 */
export function createPushes(mayHear: (uid: bigint, channelId: bigint) => boolean, cameOnline: (uid: bigint) => void = () => {}) {
  const users: Audience = new Map();
  const rooms: Audience = new Map();
  /** All sockets of each person, whatever they listen to. */
  const own: Audience = new Map();
  let sent = 0n;

  const send = (socket: WebSocket, frame: MessageInitShape<typeof PushRespSchema>['frame']) =>
    socket.send(toBinary(PushRespSchema, create(PushRespSchema, { frame })));

  function push(sockets: Iterable<WebSocket> | undefined, payloadAny: () => Any) {
    if (!sockets) return;
    sent += 1n;
    const value = { seqId: sent, messageId: randomBytes(16), serverTime: BigInt(Date.now()), payloadAny: payloadAny() };
    const bytes = toBinary(PushRespSchema, create(PushRespSchema, { frame: { case: 'message', value } }));
    for (const socket of sockets) {
      // Who has not read for so long will ask anew for everything when they are back.
      if (socket.bufferedAmount > MOST_UNREAD) socket.terminate();
      else socket.send(bytes);
    }
  }

  function serve(socket: WebSocket, uid: bigint | undefined, turns: Turns) {
    if (!uid) {
      send(socket, { case: 'close', value: { code: CloseRespCode.NO_AUTH, detail: 'Please sign in' } });
      socket.close();
      return;
    }
    const ownRooms = new Set<bigint>();
    join(own, uid, socket);

    function answer({ frame }: PushReq) {
      if (frame.case === 'ping') send(socket, { case: 'ping', value: { ack: true, seq: frame.value.seq } });
      if (frame.case === 'private') {
        const isArrival = !users.has(uid!);
        join(users, uid!, socket);
        send(socket, { case: 'private', value: { success: true } });
        if (isArrival) cameOnline(uid!);
      }
      if (frame.case === 'channelSubscribePushReq') {
        const { channelId, type } = frame.value;
        if (type === ChannelSubscribePushReqType.UNSUBSCRIBE) {
          ownRooms.delete(channelId);
          leave(rooms, channelId, socket);
        } else if (!mayHear(uid!, channelId)) {
          const error = { code: SubscribeErrorCode.INTERNAL, detail: 'Please enter the room first' };
          send(socket, { case: 'subscribeResp', value: { result: { case: 'error', value: error } } });
          return;
        } else {
          ownRooms.add(channelId);
          join(rooms, channelId, socket);
        }
        send(socket, { case: 'subscribeResp', value: { result: { case: 'ok', value: { channelId } } } });
      }
    }

    takeInTurns(socket, turns, (data) => ({ payer: uid, take: () => answer(fromBinary(PushReqSchema, data)) }));
    socket.on('close', () => {
      leave(own, uid, socket);
      leave(users, uid, socket);
      for (const channelId of ownRooms) leave(rooms, channelId, socket);
    });
    send(socket, { case: 'welcome', value: {} });
  }

  return {
    serve,
    /** Sends a record to all devices on which the person is signed in. */
    pushToUser<Schema extends DescMessage>(uid: bigint, schema: Schema, record: MessageInitShape<Schema>): void {
      push(users.get(uid), () => anyPack(schema, create(schema, record)));
    },
    /** The same record for many: it is written once. */
    pushToUsers<Schema extends DescMessage>(uids: readonly bigint[], schema: Schema, record: MessageInitShape<Schema>): void {
      const sockets = uids.flatMap((uid) => [...(users.get(uid) ?? [])]);
      push(sockets.length ? sockets : undefined, () => anyPack(schema, create(schema, record)));
    },
    /** Sends a record to everybody who has the app open. */
    pushToAll<Schema extends DescMessage>(schema: Schema, record: MessageInitShape<Schema>): void {
      push(
        [...users.values()].flatMap((sockets) => [...sockets]),
        () => anyPack(schema, create(schema, record)),
      );
    },
    /** Sends a record to all who are subscribed to the room. */
    pushToRoom<Schema extends DescMessage>(channelId: bigint, schema: Schema, record: MessageInitShape<Schema>): void {
      push(rooms.get(channelId), () => anyPack(schema, create(schema, record)));
    },
    /** Ends the person's subscriptions to a room that they left. */
    endRoomPushes(uid: bigint, channelId: bigint): void {
      for (const socket of own.get(uid) ?? []) leave(rooms, channelId, socket);
    },
    /** Closes all streams of the person. Devices that are still signed in connect again. */
    endUserPushes(uid: bigint): void {
      for (const socket of own.get(uid) ?? []) socket.close();
    },
    /** Whether the person has the app open on some device. */
    isConnected: (uid: bigint): boolean => users.has(uid),
    /** Everybody who has the app open: whoever looks for somebody of them begins here, not with all who are signed up. */
    connected: (): bigint[] => [...users.keys()],
  };
}
