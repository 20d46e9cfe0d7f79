/*
 * Keeps the room's queue from two sources: notices of single people joining or quitting, and the
 * full list that `refresh` fetches. Both go through `add` and `remove`, which keep the visible
 * list and the map of running timers in step. Joining and quitting only send requests; the list
 * changes when a notice or a refresh reports it.
 */
import { computed, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import type { WaitMicInfo } from '#proto/channel/wait_list_pb';
import { showLocalizedToast } from '#ui/overlay/toast';
import type { Ground } from '../../ground/ground';

type Needed = 'id' | 'info' | 'on' | 'scope' | 'seats' | 'whenHeard';

/** Who has asked for a seat, the first first. An application ends by itself after a while. */
export function createWaitList({ id: channelId, info, on, scope, seats, whenHeard }: Pick<Ground, Needed>) {
  const all = signal<readonly WaitMicInfo[]>([]);
  const ends = new Map<bigint, () => void>();

  function remove(uid: bigint) {
    ends.get(uid)?.();
    ends.delete(uid);
    // Assigned only if somebody really goes, as a new array would wake every reader of the signal.
    if (all.peek().some((one) => one.uid === uid)) all.value = all.peek().filter((one) => one.uid !== uid);
  }

  function add(applicant: WaitMicInfo) {
    // A notice and a refresh may bring the same person; the first entry and its timer stay.
    if (ends.has(applicant.uid)) return;
    all.value = [...all.peek(), applicant].sort((one, other) => Number(one.joinAt - other.joinAt));
    const expire = () => {
      if (info.has('songStage')) return; // whoever queues there waits for their song
      if (applicant.uid === currentUserId.peek() && !seats.mine.peek()) showLocalizedToast('invalid_request_for_mic');
      remove(applicant.uid);
    };
    // `expireAt` is service time, hence the corrected clock. An application already past its end
    // gets a wait of 0, not a negative one.
    ends.set(applicant.uid, setScopedTimeout(scope, expire, Math.max(0, Number(applicant.expireAt) - correctedNow())));
  }

  on('channelWaitMic', ({ change }) => {
    if (change.case === 'join') add(change.value);
    if (change.case === 'quit') remove(change.value.uid);
  });

  async function refresh() {
    const { list } = await unaryCall(Channel.method.getWaitMicList, { channelId }, { silent: true, signal: scope.signal });
    // Who has asked anew meanwhile waits from then on.
    for (const { uid, joinAt } of all.peek()) if (!list.some((one) => one.uid === uid && one.joinAt === joinAt)) remove(uid);
    // Those still listed are skipped by `add`, so their timers run on undisturbed.
    list.forEach(add);
  }
  whenHeard(refresh);

  return {
    all,
    amWaiting: computed(() => all.value.some(({ uid }) => uid === currentUserId.value)),
    refresh,
    join: () => unaryCall(Channel.method.joinWaitMicList, { channelId, info: { case: 'lobby', value: {} } }),
    quit: () => unaryCall(Channel.method.quitWaitMicList, { channelId }),
  };
}
