import { isSameDay } from '#core/clock';
import { preferenceStore } from '#core/store/settings';
import { vipState } from '#features/people/vip';

const DAYS = 7;
const DAY_SECONDS = 86_400;
const FIRST = 'mmkv_key_vip_notice_first_trigger_time';
const LAST = 'mmkv_key_vip_notice_last_show_date';

/** Whether a room tells about VIP now: once a day, for a week. Notes that it does. */
export function takeVipNotice(now = Date.now()): boolean {
  if (!vipState.peek().enabled) return false;
  const seconds = Math.floor(now / 1000);
  const first = preferenceStore.get(FIRST, 0) || seconds;
  preferenceStore.set(FIRST, first);
  const isToday = isSameDay(preferenceStore.get(LAST, 0) * 1000, now);
  if (isToday || seconds - first >= DAYS * DAY_SECONDS) return false;
  preferenceStore.set(LAST, seconds);
  return true;
}
