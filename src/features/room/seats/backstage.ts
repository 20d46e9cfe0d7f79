import { computed, untracked } from '@preact/signals';
import { catchUp } from '#core/push';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { Channel } from '#proto/channel/channel_pb';
import type { Ground } from '../ground/ground';

/** Lets the others see on the person's seat that they have gone on to their game, and that they are back. */
export function tellWhenPlaying({ id: channelId, info, scope, seats }: Pick<Ground, 'id' | 'info' | 'scope' | 'seats'>): void {
  const seat = computed(() => (info.has('outsideGame') ? seats.mine.value?.micId : undefined));
  const isAway = computed(() => seat.value !== undefined && !isForeground.value);
  async function tell() {
    const micId = seat.peek();
    if (!micId) return; // whoever gets up has left the game, too
    const request = { channelId, micId, inBackstage: isAway.peek() };
    await unaryCall(Channel.method.setMicBackstage, request, { silent: true, signal: scope.signal });
  }
  let told = false;
  watch(scope, () => {
    if (isAway.value === told) return;
    told = isAway.value;
    // A phone that wakes up often has no network yet.
    untracked(() => void catchUp(tell, scope));
  });
}
