import { computed, type ReadonlySignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { PlayStatus } from '#proto/core/enums_pb';
import { WatchVideoHeartBeatType as Beat, Media } from '#proto/media/media_pb';
import type { Showing } from './films';

const BEAT_MS = 60_000;
/** The service counts in steps of so many seconds. */
const STEP = 5;

/** Tells the service once a minute that the person watches, and in the end for how long: so it knows how often a film was seen. */
export function reportWatching(channelId: bigint, showing: ReadonlySignal<Showing | undefined>, scope: Scope): void {
  const isOn = computed(() => showing.value !== undefined && showing.value.status !== PlayStatus.PLAY_STATUS_FINISHED);
  watch(scope, () => {
    let last = isOn.value && showing.peek();
    if (!last) return undefined;
    const beganAt = performance.now();
    let isFirst = true;
    function tell(type: Beat) {
      last = showing.peek() || last;
      if (!last) return;
      const duration = Math.floor((performance.now() - beganAt) / 1000 / STEP) * STEP;
      const beat = { channelId, videoId: last.video.id, playId: last.playId, duration, type };
      unaryCall(Media.method.watchVideoHeartBeat, beat, { silent: true }).catch(() => {});
    }
    const timer = setInterval(() => {
      tell(isFirst ? Beat.START : Beat.PLAYING);
      isFirst = false;
    }, BEAT_MS);
    return () => {
      clearInterval(timer);
      tell(Beat.END);
    };
  });
}
