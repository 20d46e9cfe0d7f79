import { computed, signal } from '@preact/signals';
import { routeStackContains } from '#core/pages';
import { catchUp, subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { type ChannelGameResult, type GameSetInfo, GameSetStatus, MiniGame, PushMessageSchema } from '#proto/minigame/minigame_pb';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import { readProperties } from './gameProperties';
import type { Ground } from './ground';

/** So long after a match its result comes, at most. */
const RESULT_MS = 3000;

/** The game of a room and who has joined it, as the service tells it. */
export function createRoomGame({ id: channelId, info, on, whenHeard, scope }: Pick<Ground, 'id' | 'info' | 'on' | 'whenHeard' | 'scope'>) {
  const set = signal<GameSetInfo | undefined>(undefined);
  /** How the last match ended, until somebody has shown it. */
  const result = signal<ChannelGameResult | undefined>(undefined);

  function apply(next: GameSetInfo | undefined) {
    // An answer may come after news of a later match.
    if (next && set.peek() && next.setId < set.peek()!.setId) return;
    set.value = next;
  }

  async function load() {
    const isGame = () => info.kind.peek() === 'game';
    if (!isGame()) return apply(undefined);
    const { currentGameSet } = await unaryCall(MiniGame.method.getChannelCurrentGameSet, { channelId }, { silent: true });
    if (isGame() && !scope.ended) apply(currentGameSet);
  }
  const refresh = () => catchUp(load, scope);

  subscribePush(
    PushMessageSchema,
    ({ event }) => {
      if (event.case === 'gameSetUpdate' && event.value.channelId === channelId) apply(event.value);
      if (event.case === 'settleGameResult') result.value = event.value;
    },
    scope,
  );
  // Whoever leaves the room has left its game.
  on('channelOnlineEvent', ({ event }) => {
    if (event.case !== 'leave' && event.case !== 'kick') return;
    const { uid } = event.value;
    if (set.peek()?.players.some((player) => player.uid === uid)) void refresh();
  });
  watch(scope, () => {
    void info.kind.value;
    void info.tabId.value; // one game has made way for another
    void refresh();
  });
  whenHeard(refresh);

  const properties = computed(() => readProperties(set.value?.baseInfo?.gameExtraProperties ?? ''));
  const isRunning = computed(() => set.value?.status === GameSetStatus.STARTED);
  const isPlaying = (uid: bigint): boolean => isRunning.value && set.value!.players.some((player) => player.uid === uid);
  leaveInPeaceWhile(() => isPlaying(currentUserId.peek()) && routeStackContains('channel_live'), scope);
  let endedAt = 0;
  watch(scope, () => {
    if (!isRunning.value) endedAt = Date.now();
  });
  leaveInPeaceWhile(() => Date.now() < endedAt + RESULT_MS, scope, ['offer']); // no offer lies over the result
  return {
    set,
    result,
    refresh,
    properties,
    isRunning,
    isPlaying,
    /** What people write would spoil the game. */
    isChatClosed: computed(() => isRunning.value && !properties.value.mayChat),
    /** The game has the screen for itself. */
    isFullScreen: computed(() => isRunning.value && properties.value.isFullScreen),
  };
}

export type RoomGame = ReturnType<typeof createRoomGame>;
