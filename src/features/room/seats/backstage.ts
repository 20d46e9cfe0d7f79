import { computed } from '@preact/signals';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { Channel } from '#proto/channel/channel_pb';
import type { Ground } from '../ground';

/** Lets the others see on the person's seat that they have gone on to their game, and that they are back. */
export function tellWhenPlaying({ id: channelId, info, scope, seats }: Pick<Ground, 'id' | 'info' | 'scope' | 'seats'>): void {
  const seat = computed(() => (info.has('outsideGame') ? seats.mine.value?.micId : undefined));
  let told = false;
  watch(scope, () => {
    const micId = seat.value;
    const inBackstage = micId !== undefined && !isForeground.value;
    if (inBackstage === told) return;
    told = inBackstage;
    if (!micId) return; // whoever gets up has left the game, too
    unaryCall(Channel.method.setMicBackstage, { channelId, micId, inBackstage }, { silent: true }).catch((error) =>
      logInfo('channel_live_manager', `SetMicBackstage failed at ${error}`),
    );
  });
}
