export const twoDigits = (number: number): string => String(Math.floor(number)).padStart(2, '0');

/** Minutes and seconds: "62:05" */
export function clockText(seconds: number): string {
  const left = Math.max(0, seconds);
  return `${twoDigits(left / 60)}:${twoDigits(left % 60)}`;
}

/** Hours, minutes and seconds: "01:05:09" */
export function longClockText(seconds: number): string {
  const left = Math.max(0, Math.floor(seconds));
  return `${twoDigits(left / 3600)}:${clockText(left % 3600)}`;
}

/** A day, where the person is: "2026-12-31" */
export const dayText = (time = new Date()): string => [time.getFullYear(), time.getMonth() + 1, time.getDate()].map(twoDigits).join('-');

/** A moment to the second, where the person is: "2026-12-31 23:59:59" */
export function momentText(ms: number): string {
  const time = new Date(ms);
  return `${dayText(time)} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':')}`;
}

/** Whether two moments are on one day where the person is. */
export const isSameDay = (one: Date | number, other: Date | number = Date.now()): boolean =>
  new Date(one).toDateString() === new Date(other).toDateString();

export const DAY_MS = 86_400_000;
const midnight = (moment: number) => new Date(moment).setHours(0, 0, 0, 0);

/** How many midnights lie between two moments where the person is. Rounded, since a day of the year has 23 hours and another 25. */
export const nightsBetween = (one: number, other: number): number => Math.round((midnight(other) - midnight(one)) / DAY_MS);
