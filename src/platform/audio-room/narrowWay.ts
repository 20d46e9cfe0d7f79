import { type ReadonlySignal, signal } from '@preact/signals';

/** With so few bits a second, a picture is hardly one. */
const LEAST_FOR_PICTURES = 40_000;
/** When what is sent takes so many seconds there and back, voices arrive in pieces. */
const LATE_S = 0.35;
const LOOK_MS = 2000;
const REST_MS = 12_000;

/**
 * Browsers make pictures smaller where the way is narrow (congestion control). This tells when even the smallest ones are too
 * much, and get in the way of the voice. After a rest they may try again.
 */
export function watchWay(camera: ReadonlySignal<RTCRtpSender | undefined>) {
  const isNarrow = signal(false);
  let lateLooks = 0;
  let restsUntil = 0;

  async function look() {
    if (isNarrow.peek()) {
      if (Date.now() > restsUntil) isNarrow.value = false;
      return;
    }
    const sender = camera.peek();
    if (!sender?.track) return;
    let [bitRate, delay] = [Number.POSITIVE_INFINITY, 0];
    for (const part of (await sender.getStats()).values()) {
      if (part.type === 'outbound-rtp') bitRate = part.targetBitrate ?? bitRate;
      if (part.type === 'candidate-pair' && part.nominated) delay = part.currentRoundTripTime ?? 0;
    }
    lateLooks = bitRate <= LEAST_FOR_PICTURES && delay > LATE_S ? lateLooks + 1 : 0;
    if (lateLooks < 2) return;
    lateLooks = 0;
    restsUntil = Date.now() + REST_MS;
    isNarrow.value = true;
  }

  const timer = setInterval(() => void look().catch(() => {}), LOOK_MS);
  return { isNarrow: isNarrow as ReadonlySignal<boolean>, close: () => clearInterval(timer) };
}
