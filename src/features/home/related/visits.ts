import { DAY_MS, isSameDay } from '#core/clock';
import { correctedNow } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';

/** When somebody was in a room, as they would say it: today, yesterday, some days ago. `at` is in seconds. */
export function recentVisitLabel(at: bigint, now = correctedNow()): string {
  const visit = Number(at) * 1000;
  if (isSameDay(visit, now)) return lookupMessage('channel_recently_time_today');
  if (visit <= now && isSameDay(visit + DAY_MS, now)) return lookupMessage('channel_recently_time_yesterday');
  const days = Math.trunc((now - visit) / DAY_MS);
  return lookupMessage('channel_recently_time_day', { day: days <= 2 ? 2 : days <= 6 ? 3 : 7 });
}

export interface Visit {
  readonly room: TopicChannelItem;
  /** Stands above the first visit of a day only. */
  readonly label: string;
}

export function labelVisits(rooms: readonly TopicChannelItem[]): Visit[] {
  let last = '';
  return rooms.map((room) => {
    const label = recentVisitLabel(room.enterTs);
    const isNew = label !== last;
    last = label;
    return { room, label: isNew ? label : '' };
  });
}
