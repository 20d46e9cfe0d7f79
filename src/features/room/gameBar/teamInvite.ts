/*
 * Keeps a room's current team invite in one signal. It is fetched when the room is heard and again
 * when an event tells of a new invite; a closing event or the end of its time clears it. What
 * views read is derived from that signal and the room's game, while joining and ending just send
 * requests and leave the signal to the other paths.
 */
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { GameInvite as Change } from '#proto/channel/room_events_pb';
import { GameInvite, type GetInviteInfoResp, OpType } from '#proto/game/invite/invite_pb';
import type { Ground } from '../ground/ground';

type Needed = 'id' | 'info' | 'on' | 'scope' | 'whenHeard';

/** The way into somebody's team in the game outside, for as long as they wait for players, and who comes along. */
export function createTeamInvite({ id: channelId, info, on, scope, whenHeard }: Pick<Ground, Needed>) {
  const known = signal<GetInviteInfoResp | undefined>(undefined);
  const place = { case: 'channelBase', value: { channelId } } as const;

  async function refresh() {
    if (!info.has('outsideGame')) return;
    const answer = await unaryCall(
      GameInvite.method.getInviteInfo,
      { place, newVersionIdTeam: true },
      { silent: true, signal: scope.signal },
    );
    // An answer without an invite clears the old one.
    known.value = answer.inviteInfo ? answer : undefined;
  }
  whenHeard(refresh);
  on('channelGameInvite', ({ op }) => {
    // Closing needs no request, while a new invite is fetched, since the handler takes nothing but
    // the operation from the event.
    if (op === Change.GAME_INVITE_CLOSE) known.value = undefined;
    if (op === Change.GAME_INVITE_CREATE) refresh().catch((error) => logWarn('channel_live_manager', 'getInviteInfoFromChannel', error));
  });
  // Runs again whenever the known invite changes, so a new one gets its own end.
  watch(scope, () => {
    const { createTime = 0n, expireTime = 0 } = known.value?.inviteInfo ?? {};
    if (!expireTime) return undefined;
    // Start and duration are in seconds on the server's clock: 1000 and 600 end at 1,600,000 ms,
    // which is then moved to this device's clock.
    const left = onThisClock((Number(createTime) + expireTime) * 1000) - Date.now();
    // An invite that has run out already gives a negative rest; zero clears it without delay.
    return setScopedTimeout(scope, () => (known.value = undefined), Math.max(0, left));
  });

  return {
    /** Nothing in rooms for another game than it was sent for. */
    current: computed(() => (Number(known.value?.inviteInfo?.tabId) === info.tabId.value ? known.value : undefined)),
    join: () =>
      unaryCall(GameInvite.method.disposeInvite, { op: OpType.OP_TYPE_ACCEPT, inviteId: known.peek()?.inviteInfo?.inviteId ?? '' }),
    end: () => unaryCall(GameInvite.method.closeInvite, { place, inviteId: known.peek()?.inviteInfo?.inviteId ?? '' }),
  };
}
