import { currentLanguage, lookupMessage } from '#l10n';

const HOUR_MS = 3_600_000;

/** How long something given may be kept: "3D", "5H". Only English has such short words for it. */
export function rewardValidityText(duration: bigint): string {
  const hour = Math.trunc(Number(duration) / HOUR_MS);
  const day = Math.trunc(hour / 24);
  if (currentLanguage.value === 'en') return day ? `${day}D` : `${hour}H`;
  return day ? lookupMessage('channel_bg_custom_remain_time_day', { day }) : lookupMessage('channel_bg_custom_remain_time_hour', { hour });
}
