import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { vi } from 'vitest';
import { createScope } from '#core/scope';
import { currentUserId } from '#core/session';
import { AsyncQueryInfoAfterJoinChannelRespSchema, GameType } from '#proto/channel/joining_pb';
import { MicSpaceSchema } from '#proto/channel/mic_space_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { ChannelType, MicMode } from '#proto/core/enums_pb';
import type { Ground } from './ground/ground';
import { createKind } from './ground/kinds';
import type { OnRoomEvent } from './ground/roomEvents';

/** A room for one of its parts alone: what the part stands on, and ways to let something happen there. */
export function createTestGround(more: MessageInitShape<typeof AsyncQueryInfoAfterJoinChannelRespSchema> = {}) {
  // Holds one handler for each event name: registering a second one for the same name replaces the
  // first.
  const handlers = new Map<string, (value: never) => void>();
  const on: OnRoomEvent = (name, handler) => void handlers.set(name, handler);
  const seated = signal<readonly bigint[]>([]);
  // Seats are numbered from 1 and 0n means free. With seated at [0n, 5n], seat 1 is free and
  // person 5 sits on seat 2.
  const all = computed(() => seated.value.map((micUid, index) => create(MicSpaceSchema, { micId: index + 1, micUid })));
  const micMode = signal(MicMode.HIGH_AUDIO_QUALITY_MODE);
  const chat = { add: vi.fn(), remove: vi.fn(), notice: vi.fn() };
  const ground = {
    id: 1n,
    scope: createScope('room'),
    on,
    // Does nothing: a callback passed here never runs. In contrast, beat below runs its change at
    // once, so tests needn't wait for it.
    whenHeard() {},
    beat: (change: () => void) => change(),
    info: {
      micMode,
      ...createKind(micMode),
      tabId: signal(202),
      type: ChannelType.PERSONAL,
      game: signal(GameType.GAME_DEFAULT),
      owner: signal(undefined),
      more: signal(create(AsyncQueryInfoAfterJoinChannelRespSchema, more)),
    },
    roles: { isOwner: signal(true) },
    seats: {
      all,
      mine: computed(() => all.value.find(({ micUid }) => micUid > 0n && micUid === currentUserId.value)),
      hasFree: computed(() => seated.value.includes(0n)),
      isLoaded: signal(true),
    },
    chat,
  } as unknown as Ground;
  return {
    ground,
    scope: ground.scope,
    chat,
    micMode,
    /** Who sits, from the first seat on. */
    seated,
    tell(event: NonNullable<MessageInitShape<typeof ChannelNotifyMessageSchema>['event']>) {
      // Creating the whole message turns the plain object into the typed form that handlers
      // expect. An event without a handler is passed over silently.
      const { event: told } = create(ChannelNotifyMessageSchema, { event });
      handlers.get(told.case!)?.(told.value as never);
    },
  };
}
