import { create } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { deviceMemoryMb } from '#platform/device';
import { type DevicePerfTierConfig, DevicePerfTierConfigSchema, type PerformanceParams } from '#proto/app/configuration_pb';

/** Under this name the device keeps whether it shows how fast it draws. */
export const FRAME_METER = 'show_performance_overlay';

export type PerformanceTier = 'high' | 'mid' | 'low';
type Limits = Omit<PerformanceParams, '$typeName' | '$unknown'>;

const limits = (items: number, low: number, high: number, banners: number, throttle: number, combo: number): Limits => ({
  roomEffectPlayMaxItems: items,
  roomGiftQueueCapLow: low,
  roomGiftQueueCapHigh: high,
  worldFlutterQueueCap: banners,
  roomMsgNotifyThrottleMs: throttle,
  roomSendGiftComboTapExpiredMs: combo,
});
const limitsOf: Record<PerformanceTier, Limits> = {
  high: limits(6, 50, 24, 80, 100, 250),
  mid: limits(4, 30, 16, 40, 150, 300),
  low: limits(2, 12, 8, 10, 200, 400),
};
const tier = (tierName: PerformanceTier, memory: bigint) => create(DevicePerfTierConfigSchema, { tierName, minMemoryMb: memory });

/** What the device's memory suggests. */
export const isSlowDevice = deviceMemoryMb !== undefined && deviceMemoryMb <= 4096;

/** From the strongest to the weakest. The server may send others. */
export const deviceTiers = signal<readonly DevicePerfTierConfig[]>([tier('high', 6144n), tier('mid', 4096n), tier('low', 0n)]);

/** The tier of a device with so much memory; an unknown one counts as a middling one. */
export function tierFor(tiers: readonly DevicePerfTierConfig[], memoryMb: number | undefined, isSlow: boolean) {
  const named = (name: PerformanceTier) => tiers.find(({ tierName }) => tierName === name);
  if (isSlow) return named('low') ?? tiers.at(-1);
  if (memoryMb === undefined) return named('mid') ?? tiers[1] ?? tiers[0];
  return tiers.find(({ minMemoryMb }) => minMemoryMb <= memoryMb) ?? tiers.at(-1);
}

const current = computed(() => tierFor(deviceTiers.value, deviceMemoryMb, isSlowDevice));

/** How much a busy room may ask of this device. */
export const performanceTier = computed<PerformanceTier>(() => {
  const name = current.value?.tierName;
  return name === 'high' || name === 'low' ? name : 'mid';
});

/** Effects at a time, lengths of queues and times in milliseconds for this device. */
export const performanceLimits = computed<Limits>(() => {
  const given = Object.entries(current.value?.params ?? {}).filter(([, value]) => typeof value === 'number' && value >= 1);
  return { ...limitsOf[performanceTier.value], ...Object.fromEntries(given) };
});
