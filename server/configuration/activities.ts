import { WEEK_MS, weekOf } from '#server/base/weeks';
import { coverUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';

/** What a card shows of an activity whose web page somebody shares, by the activity's id: its picture and when it takes place. */
export function activitiesIn(language: string, now: number): Record<string, { imageUrl: string; time: string }> {
  const week = weekOf(now);
  const days = new Intl.DateTimeFormat(language, { day: 'numeric', month: 'short', timeZone: 'UTC' });
  return {
    weekly_ranking: { imageUrl: coverUrl('trophy', gradients.party, 'wide'), time: days.formatRange(week, week + WEEK_MS - 1) },
  };
}
