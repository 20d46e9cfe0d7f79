import type { MessageInitShape } from '@bufbuild/protobuf';
import { twoDigits } from '#core/clock';
import { comma, currentLanguage, lookupMessage } from '#l10n';
import type { TimeTag, TimeTagSchema } from '#proto/game_accompany/skills_pb';

/** When a companion works, by the clock of this device */
export interface Hours {
  /** On which they begin, 0 for Sunday */
  days: readonly number[];
  /** Minutes of the day. What ends before it begins goes on into the next one. */
  since: number;
  until: number;
}

const A_DAY = 24 * 60;
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

const minutesToUtc = () => new Date().getTimezoneOffset();

/** The same hours by another clock: there they may begin on another day. */
function shifted({ days, since, until }: Hours, minutes: number): Hours {
  const later = Math.floor((since + minutes) / A_DAY);
  const inDay = (minute: number) => (minute + minutes + A_DAY) % A_DAY;
  return { days: days.map((day) => (day + later + 7) % 7).sort(), since: inDay(since), until: inDay(until) };
}

/** Nothing while the companion hasn't said. The service keeps everybody's hours in UTC. */
export function hoursIn({ week, since, until }: TimeTag, toUtc = minutesToUtc()): Hours | undefined {
  const days = week.flatMap(({ localizedWeekKey, selected }) => (selected ? weekdays.indexOf(localizedWeekKey) : []));
  if (!since || !until || !days.length) return undefined;
  return shifted({ days, since: since.hours * 60 + since.minutes, until: until.hours * 60 + until.minutes }, -toUtc);
}

export function timeTagFor(hours: Hours, toUtc = minutesToUtc()): MessageInitShape<typeof TimeTagSchema> {
  const { days, since, until } = shifted(hours, toUtc);
  const timeOfDay = (minute: number) => ({ hours: Math.floor(minute / 60), minutes: minute % 60 });
  return {
    week: weekdays.map((localizedWeekKey, day) => ({ localizedWeekKey, selected: days.includes(day) })),
    since: timeOfDay(since),
    until: timeOfDay(until),
  };
}

export const timeText = (minute: number): string => `${twoDigits(minute / 60)}:${twoDigits(minute % 60)}`;

export function dayName(day: number): string {
  const sunday = Date.UTC(2023, 0, 1);
  return new Intl.DateTimeFormat(currentLanguage.value, { weekday: 'short', timeZone: 'UTC' }).format(sunday + day * A_DAY * 60_000);
}

/** "Mon, Tue 09:00 - 18:00" */
export function hoursText({ days, since, until }: Hours): string {
  const when = days.length === 7 ? lookupMessage('ladder_players_center_time_every_day') : days.map(dayName).join(comma());
  if (since === until) return `${when} · ${lookupMessage('ladder_players_center_time_all_day')}`;
  const next = until < since ? `${lookupMessage('ladder_players_center_time_next_day')} ` : '';
  return `${when} · ${timeText(since)} - ${next}${timeText(until)}`;
}
