/*
 * Keeps what companions say about their availability: a phone number, weekly working hours and
 * whether they take orders. Hours and the order switch share one row per companion but are written
 * separately, so either may be set without the other. The readers go through hoursOf and take
 * missing entries as no restriction. All times are in UTC.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { TakeOrderType } from '#proto/game_accompany/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { TimeTagSchema } from '#proto/game_accompany/skills_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';

const A_DAY = 24 * 60;
/**
 * The position is the number that getUTCDay() gives and that is stored in `days`. Another order
 * would change the meaning of saved rows.
 */
const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

/**
 * `days` is a JSON list of weekday numbers, 0 for Sunday. `since` and `until` are minutes after
 * midnight, from 0 to 1439.
 */
interface Hours {
  takes_orders: bigint;
  days: string;
  since: bigint;
  until: bigint;
}

/** The number that hears of new orders, if the companion has given one. */
export const phoneOf = ({ database }: Service, uid: bigint): string =>
  database.get<{ phone: string }>('SELECT phone FROM companion_centre WHERE uid = ?', [uid])?.phone ?? '';

const hoursOf = ({ database }: Service, uid: bigint): Hours | undefined =>
  database.get<Hours>('SELECT * FROM companion_hours WHERE uid = ?', [uid]);

/** Whether a companion can be ordered; who has said nothing can. */
export const takesOrders = (service: Service, uid: bigint): boolean => hoursOf(service, uid)?.takes_orders !== 0n;

/** Whether it is a time at which the companion works. A shift that ends before it begins goes on into the next day. */
export function isWorkTime(service: Service, uid: bigint): boolean {
  const hours = hoursOf(service, uid);
  const days = JSON.parse(hours?.days ?? '[]') as number[];
  // A row may exist only because of takes_orders, so an empty list of days also means that any
  // time will do.
  if (!hours || !days.length) return true;
  const now = new Date(service.now());
  const minute = now.getUTCHours() * 60 + now.getUTCMinutes();
  const [since, until] = [Number(hours.since), Number(hours.until)];
  // From 22:00 to 02:00 this is (120 - 1320 + 1440) % 1440 = 240 minutes. Equal times give 0,
  // which stands for a whole day.
  const length = (until - since + A_DAY) % A_DAY || A_DAY;
  const isIn = (day: number, at: number) => days.includes((day + 7) % 7) && at >= since && at < since + length;
  // The second check looks at yesterday's shift, with today's minutes counted on from its
  // midnight: 01:59 becomes 1559, which is before 1320 + 240 = 1560. On a Sunday, yesterday is -1,
  // which isIn turns into 6.
  return isIn(now.getUTCDay(), minute) || isIn(now.getUTCDay() - 1, minute + A_DAY);
}

const timeOfDay = (minutes: bigint) => ({ hours: Math.floor(Number(minutes) / 60), minutes: Number(minutes) % 60 });

/** When a companion works, in UTC, and whether they take orders now. */
export function timeTagOf(service: Service, uid: bigint): MessageInitShape<typeof TimeTagSchema> {
  const hours = hoursOf(service, uid);
  const takeOrderType = hours?.takes_orders === 0n ? TakeOrderType.TAKE_ORDER_REJECT : TakeOrderType.TAKE_ORDER_NORMAL;
  const days = JSON.parse(hours?.days ?? '[]') as number[];
  // Without chosen days no hours are sent at all, rather than a week with nothing selected.
  if (!hours || !days.length) return { takeOrderType };
  return {
    takeOrderType,
    week: weekdays.map((localizedWeekKey, day) => ({ localizedWeekKey, selected: days.includes(day) })),
    since: timeOfDay(hours.since),
    until: timeOfDay(hours.until),
  };
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(GameAccompany.method.getPersonalCenter, (_request, context) => {
    const uid = callerOf(context);
    return { timeTag: { ...timeTagOf(service, uid), phone: phoneOf(service, uid) } };
  });

  // What isn't given stays as it is.
  router.rpc(GameAccompany.method.setPersonalCenter, ({ timeTag, takeOrderType }, context) => {
    const uid = callerOf(context);
    const { phone = '', week = [], since, until } = timeTag ?? {};
    if (phone) {
      if (!/^\+\d{8,14}$/.test(phone)) throw refusal(Code.InvalidArgument, 'INVALID_PHONE', 'Please check the number or address');
      database.run('INSERT INTO companion_centre VALUES (?1, ?2) ON CONFLICT DO UPDATE SET phone = ?2', [uid, phone]);
    }
    // Hours change only when both ends are given; a week alone is ignored. Both ends without a
    // selected day store an empty list, which lifts the restriction.
    if (since && until) {
      const days = week.filter(({ selected }) => selected).map(({ localizedWeekKey }) => weekdays.indexOf(localizedWeekKey));
      const [from, to] = [since, until].map(({ hours, minutes }) => hours * 60 + minutes) as [number, number];
      // An unknown weekday became -1 above. 24:00 is 1440 and is refused; midnight has to be given
      // as 0.
      if (days.includes(-1) || [from, to].some((minute) => minute < 0 || minute >= A_DAY))
        throw refusal(Code.InvalidArgument, 'INVALID_TIME', 'There is nothing to change');
      database.run(
        'INSERT INTO companion_hours (uid, days, since, until) VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET days = ?2, since = ?3, until = ?4',
        [uid, JSON.stringify(days), from, to],
      );
    }
    // The undefined value means that the field wasn't given, so the switch stays. Otherwise
    // anything but NORMAL turns orders off.
    if (takeOrderType !== TakeOrderType.TAKE_ORDER_UNDEFINED) {
      const takes = takeOrderType === TakeOrderType.TAKE_ORDER_NORMAL;
      database.run('INSERT INTO companion_hours (uid, takes_orders) VALUES (?1, ?2) ON CONFLICT DO UPDATE SET takes_orders = ?2', [
        uid,
        takes,
      ]);
    }
    return {};
  });
}
