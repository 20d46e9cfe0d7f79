import { computed, signal } from '@preact/signals';
import { DAY_MS } from '#core/clock';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { groups } from '#features/groups';
import { Channel } from '#proto/channel/channel_pb';
import type { DisplayGroupEntrance } from '#proto/channel/settings_pb';
import type { Ground } from '../ground/ground';

const TIP_AFTER_MS = 180_000;
const TIP_SHOWN_MS = 15_000;

type Needed = 'id' | 'info' | 'on' | 'roles' | 'scope' | 'whenHeard';

/** The chat group that a room invites its guests into. */
export function createFanGroup({ id: channelId, info, on, roles, scope, whenHeard }: Pick<Ground, Needed>) {
  const entrance = signal<DisplayGroupEntrance | undefined>(undefined);
  const isTipShown = signal(false);
  const isPossible = computed(() => info.has('fanGroup'));

  whenHeard(async () => {
    const answer = await unaryCall(Channel.method.getDisplayGroupEntrance, { channelId }, { silent: true, signal: scope.signal });
    entrance.value = answer.entrance;
  });
  on('displayGroupChanged', (changed) => {
    entrance.value = changed.groupInfo && changed;
  });

  /** Once in three days somebody who isn't in the group yet is told that it is there. */
  function showTip() {
    const groupId = entrance.peek()?.groupInfo?.groupId;
    const rule: HowOften = { key: `channel_fan_group_${groupId}`, every: 3 * DAY_MS, ofDevice: true };
    if (!groupId || !entrance.peek()?.isOpen || !isPossible.peek() || !isDue(rule)) return;
    if (groups.peek().has(groupId) || roles.isManager.peek()) return;
    isTipShown.value = true;
    noteShown(rule);
    setScopedTimeout(scope, hideTip, TIP_SHOWN_MS);
  }
  const hideTip = () => {
    isTipShown.value = false;
  };
  setScopedTimeout(scope, showTip, TIP_AFTER_MS);

  return {
    entrance,
    /** Whether a room of this kind shows a group at all. */
    isPossible,
    /** What guests see. */
    shown: computed(() => (isPossible.value && entrance.value?.isOpen ? entrance.value.groupInfo : undefined)),
    isTipShown,
    hideTip,
    /** Chooses the group, and whether guests see it. */
    update: (groupId: bigint, isOpen: boolean) => unaryCall(Channel.method.updateDisplayGroupEntrance, { channelId, groupId, isOpen }),
  };
}
