import { isSameDay, twoDigits } from '#core/clock';
import { lookupMessage } from '#l10n';

const HALF_HOUR = 30 * 60_000;
const DAYS = 3;
/** From then on the evening is too short to plan anything in it. */
const LATE = 19;

const dayAfter = (now: Date, days: number) => new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);

/** The half hours that can be agreed on, today and on the next two days: the day's midnight and its times. */
export function bookingTimes(now: Date): { day: Date; times: Date[] }[] {
  return Array.from({ length: DAYS }, (_, days) => {
    const day = dayAfter(now, days);
    const first = days === 0 ? Math.floor(now.getHours() * 2 + now.getMinutes() / 30) + 1 : 0; // what has passed can't be agreed on
    const times = Array.from({ length: 48 - first }, (_, index) => {
      const half = first + index;
      return new Date(day.getFullYear(), day.getMonth(), day.getDate(), Math.floor(half / 2), (half % 2) * 30);
    });
    return { day, times };
  }).filter((_, days) => days > 0 || now.getHours() < LATE);
}

/** The first time that is close to the wished one; else the very first. */
export function closestTime(days: ReturnType<typeof bookingTimes>, wished: Date): Date {
  const all = days.flatMap(({ times }) => times);
  return all.find((time) => Math.abs(time.getTime() - wished.getTime()) < HALF_HOUR + 60_000) ?? all[0]!;
}

const names = ['gang_up_booking_date_today', 'gang_up_booking_date_tomorrow', 'gang_up_booking_date_after_tomorrow'] as const;

/** "Today", "Tomorrow" …, or the month and the day. */
export function dayName(day: Date, now = new Date()): string {
  const days = names.findIndex((_, index) => isSameDay(dayAfter(now, index), day));
  return days < 0 ? `${day.getMonth() + 1} - ${day.getDate()}` : lookupMessage(names[days]!);
}

export const clockTime = (time: Date): string => `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;

/** When a round begins that somebody has proposed. */
export const timeOf = ({ inviteTime }: { inviteTime: bigint }): Date => new Date(Number(inviteTime) * 1000);
