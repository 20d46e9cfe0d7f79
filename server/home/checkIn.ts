/*
 * Gives people a reward for each day they check in, with better ones for days in a row. One row
 * per person holds the last day and the length of the row, and standingOf alone works out from it
 * what holds today. The routes for the status, the list, the box and the check-in itself all start
 * from that result. Only clockIn writes: it stores the new day and then hands out the rewards
 * through the wallet, the backpack or the wardrobe.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { CheckClockInStatus, ClockIn, type RewardInfoSchema, RewardType, UnitType } from '#proto/clock_in/clock_in_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { dayOf } from '#server/base/weeks';
import { named } from '#server/configuration/names';
import { addToBackpack } from '#server/gifts/backpack';
import { giftOf } from '#server/gifts/giftList';
import { nameIn } from '#server/gifts/lists';
import { pictureUrl } from '#server/pictures/pictures';
import { decorationOf } from '#server/profile/decorations';
import { giveDecoration } from '#server/profile/wardrobe';
import { moveCoins } from '#server/wallet/wallet';

/**
 * The kinds are told apart by which key is there: itemOf and give look for coins, then gift, and
 * take what remains as something to wear. A new kind needs a branch in both.
 */
type Reward =
  { readonly coins: number } | { readonly gift: number; readonly count: number } | { readonly wear: number; readonly days: number };

/** What each day in a row brings; after the last it begins anew. */
const days: readonly (readonly Reward[])[] = [
  [{ coins: 5 }],
  [{ gift: 2, count: 2 }],
  [{ coins: 10 }],
  [{ gift: 3, count: 2 }],
  [{ coins: 15 }],
  [{ gift: 5, count: 1 }],
  [{ coins: 30 }, { wear: 103, days: 3 }],
];

interface Row {
  /** The last one, counted since 1970 */
  day: bigint;
  /** How many in a row */
  streak: bigint;
}

const rowOf = ({ database }: Service, uid: bigint) => database.get<Row>('SELECT day, streak FROM check_in WHERE uid = ?', [uid]);

/** How it stands today: whether the person was here already, and how many days of the row are done. */
function standingOf(service: Service, uid: bigint) {
  const [row, today] = [rowOf(service, uid), dayOf(service.now())];
  // Without a row this is NaN, which is never equal to today.
  const isDone = Number(row?.day) === today;
  // A row goes on if its last day is today or yesterday. With today 20000, a last day of 19999
  // keeps the streak, and 19998 makes it 0. The stored number stays until the next check-in.
  const streak = row && Number(row.day) >= today - 1 ? Number(row.streak) : 0;
  // How many of the seven to show as done. With a streak of 7 that includes today, 6 % 7 + 1 gives
  // 7, a full list; the next morning 7 % 7 gives 0, an empty one. A streak of 8 with today done
  // gives 1.
  return { isDone, streak, counter: isDone ? ((streak - 1) % days.length) + 1 : streak % days.length };
}

function itemOf(reward: Reward, language: string) {
  // One picture serves all three states, and the name is already in the reader's language.
  const look = (icon: string, name: string) => ({
    iconUri: icon,
    iconUriReceived: icon,
    iconUriShow: icon,
    localizableName: { defaultValue: name },
  });
  if ('coins' in reward) {
    return {
      rewardType: RewardType.COIN,
      count: reward.coins,
      unitType: UnitType.PCS,
      ...look(pictureUrl('coin'), named('Coins', language)),
    };
  }
  if ('gift' in reward) {
    // Relies on each gift number in days being in the gift list; an unknown one would throw here,
    // and in the list of rewards too. The same goes for the decorations below.
    const { id, icon, name } = giftOf(reward.gift)!;
    const about = { rewardType: RewardType.GIFT, productId: `${id}`, count: reward.count, unitType: UnitType.PCS };
    return { ...about, ...look(pictureUrl(icon), nameIn(language, name)) };
  }
  const { id, picture, name } = decorationOf(reward.wear)!;
  const about = { rewardType: RewardType.HEADWEAR, productId: `${id}`, count: reward.days, unitType: UnitType.DAYS };
  return { ...about, ...look(picture, named(name, language)) };
}

const rewardOf = (rewards: readonly Reward[], language: string): MessageInitShape<typeof RewardInfoSchema> => ({
  items: rewards.map((reward) => itemOf(reward, language)),
});

function give(service: Service, uid: bigint, reward: Reward): void {
  if ('coins' in reward) {
    // The id is the same for a person's whole day. Two coin rewards on one day would share it, so
    // days holds at most one for each.
    moveCoins(service, { requestId: `check-in ${uid} ${dayOf(service.now())}`, to: uid, amount: reward.coins, reason: 'check-in' });
  } else if ('gift' in reward) addToBackpack(service, uid, reward.gift, reward.count);
  else giveDecoration(service, uid, reward.wear, reward.days);
}

export const forgetPerson = ({ database }: Service, uid: bigint): void => void database.run('DELETE FROM check_in WHERE uid = ?', [uid]);

export function routes(router: Router, service: Service) {
  router.rpc(ClockIn.method.checkClockIn, (_request, context) => {
    const { isDone } = standingOf(service, callerOf(context));
    // Only "normal" says that today's is done.
    return { hasClockIn: isDone, status: isDone ? CheckClockInStatus.NORMAL : CheckClockInStatus.BANDED };
  });

  router.rpc(ClockIn.method.getUserClockInList, (_request, context) => {
    const uid = callerOf(context);
    // The start of the last day in seconds: day 20000 gives 20000 × 86400 = 1728000000. Whoever
    // has never checked in gets 0.
    return {
      counter: standingOf(service, uid).counter,
      lastClockInTime: (rowOf(service, uid)?.day ?? 0n) * BigInt(DAY_MS / 1000),
      rewardList: days.map((rewards) => rewardOf(rewards, languageOf(context))),
    };
  });

  router.rpc(ClockIn.method.clockIn, (_request, context) => {
    const uid = callerOf(context);
    // Looking and writing belong in one transaction, so that two calls can't both find today open,
    // and a reward that fails takes the new row back with it.
    return service.database.transaction(() => {
      const { isDone, streak } = standingOf(service, uid);
      if (isDone) throw refusal(Code.AlreadyExists, 'CHECKED_IN', 'You have taken today’s reward already');
      // The streak before today is the index of today's reward: 0 gives the first, and 9 % 7 = 2
      // gives the third, 10 coins.
      const rewards = days[streak % days.length]!;
      // After a gap the streak is 0 here, so 1 is stored. It isn't cut at seven but goes on
      // growing, and the remainder finds the place in days.
      service.database.run('INSERT INTO check_in VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET day = ?2, streak = ?3', [
        uid,
        dayOf(service.now()),
        streak + 1,
      ]);
      for (const reward of rewards) give(service, uid, reward);
      return { reward: rewardOf(rewards, languageOf(context)) };
    });
  });

  // The box on one's own page opens again with the next day, by this service's clock.
  router.rpc(ClockIn.method.amethystBoxInfo, (_request, context) => {
    const { isDone } = standingOf(service, callerOf(context));
    // 0 means that it can be opened now. Otherwise it is the next midnight in UTC, in seconds:
    // checked in on day 20000, that is 20001 × 86400 = 1728086400.
    const nextOpenTime = isDone ? BigInt(((dayOf(service.now()) + 1) * DAY_MS) / 1000) : 0n;
    return { nowTime: BigInt(Math.floor(service.now() / 1000)), nextOpenTime, timeZone: '0' };
  });
}
