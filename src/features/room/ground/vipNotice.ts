import { type HowOften, takeTurn } from '#core/store/howOften';
import { preferenceStore } from '#core/store/settings';
import { maySell } from '#features/people/maySell';
import { vipState } from '#features/people/vip';

const DAYS = 7;
const DAY_SECONDS = 86_400;
const FIRST = 'mmkv_key_vip_notice_first_trigger_time';
const onceADay: HowOften = { key: 'mmkv_key_vip_notice_last_show_date', nights: 1, ofDevice: true };

/** Whether a room tells about VIP now: once a day, for a week. Notes that it does. */
export function takeVipNotice(now = Date.now()): boolean {
  if (!vipState.peek().enabled || !maySell()) return false;
  const seconds = Math.floor(now / 1000);
  const first = preferenceStore.get(FIRST, 0) || seconds;
  preferenceStore.set(FIRST, first);
  return seconds - first < DAYS * DAY_SECONDS && takeTurn(onceADay, now);
}
