import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import type { Scope } from '#core/scope';
import type { QuickJoinChannelResp } from '#proto/channel/joining_pb';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { GetMicListResp } from '#proto/channel/seats_pb';
import { type Beat, createBeat, followInBeat } from './beat';
import { type Chat, createChat } from './chat';
import { createRoles, type Roles } from './roles';
import { listenToRoom, type OnRoomEvent } from './roomEvents';
import { createRoomGame, type RoomGame } from './roomGame';
import { createRoomInfo, type RoomInfo } from './roomInfo';
import { createSeats, type Seats } from './seats';

/** How the person came in. */
export interface Entry {
  /** Which screen or path led them here: see `sources.ts`. */
  readonly source: number;
  /** Whom they followed. */
  readonly followUid?: bigint;
  /** What the service answered. It is asked again each time the room is heard. */
  readonly joined: Signal<QuickJoinChannelResp>;
  /** The seats, where the service told them together with the entrance. */
  readonly firstSeats?: GetMicListResp;
}

/** What all parts of a room stand on. Each takes what it needs: `Pick<Ground, 'id' | 'on' | 'whenHeard'>`. */
export interface Ground extends Entry {
  readonly id: bigint;
  /** Ends when the person leaves. */
  readonly scope: Scope;
  readonly on: OnRoomEvent;
  /** Runs each time the room begins to be heard, for the first time or after a lost connection: fetch there what may have been missed. */
  whenHeard(refresh: () => unknown): void;
  /** The first push can arrive from now on. */
  readonly isConnected: ReadonlySignal<boolean>;
  /** Lets changes reach the screen together. */
  readonly beat: Beat;
  readonly info: RoomInfo;
  readonly roles: Roles;
  /** What is played here: it can hold people on their seats and close the chat. */
  readonly game: RoomGame;
  readonly seats: Seats;
  /** The seats for the screen, which follows them in the room's beat. */
  readonly shownSeats: ReadonlySignal<readonly MicSpace[]>;
  readonly chat: Chat;
  /** The person wants to see the room without effects and banners. */
  readonly isClean: Signal<boolean>;
  /** The person hears nothing of the room. Nobody else notices. */
  readonly isSoundOff: Signal<boolean>;
}

export function createGround({ firstSeats, ...entry }: Entry, scope: Scope): Ground {
  const id = entry.joined.peek().channelId;
  const heard = { ...entry, id, scope, ...listenToRoom(id, scope), beat: createBeat(scope) };
  const roles = createRoles(heard);
  const info = createRoomInfo(heard);
  const game = createRoomGame({ ...heard, info });
  const seats = createSeats({ ...heard, firstSeats, game });
  const chat = createChat({ ...heard, roles, info, game });
  const shownSeats = followInBeat(seats.all, heard.beat, scope);
  return { ...heard, info, roles, game, seats, shownSeats, chat, isClean: signal(false), isSoundOff: signal(false) };
}
