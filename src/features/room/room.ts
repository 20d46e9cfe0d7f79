import { signal } from '@preact/signals';
import type { Scope } from '#core/scope';
import type { QuickJoinChannelResp } from '#proto/channel/joining_pb';
import { createRoles } from './roles/roles';
import { listenToRoom } from './roomEvents';
import { createRoomInfo } from './roomInfo';
import { createMicrophone } from './seats/microphone';
import { createSeats } from './seats/seats';

/**
 * The room that the person has entered: everything that lives as long as the stay. Each part is a model of its own;
 * what needs another part is given it here.
 */
export function createRoom(joined: QuickJoinChannelResp, source: number, scope: Scope) {
  const id = joined.channelId;
  const on = listenToRoom(scope);
  const roles = createRoles(joined, on);
  const info = createRoomInfo(joined, on);
  const seats = createSeats(id, { on, scope, micMode: info.micMode });
  const microphone = createMicrophone(seats.mine, scope);
  /** The first push can arrive from now on. */
  const isConnected = signal(false);
  return { id, source, joined, scope, on, info, roles, seats, microphone, isConnected };
}

export type Room = ReturnType<typeof createRoom>;
