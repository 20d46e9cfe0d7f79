/*
 * Turns the coins that people have received, as the earned table has them, into a few old gift
 * records from senders among the given uids. The fixed seed and the order by uid keep the draws
 * repeatable for the same data.
 */
import { DAY_MS } from '#core/clock';
import { createRandom } from '#server/base/random';
import type { Service } from '#server/base/service';
import { giftCategories } from '#server/gifts/giftList';

const gifts = giftCategories[0]!.gifts.filter(({ type }) => type === undefined);
const MOST_KINDS = 6;

/** Who has been given something shows it on their wall. It came long ago, so that no ranking of these weeks knows of it. */
export function hangGifts({ database, now }: Service, uids: readonly bigint[]): void {
  const random = createRandom(11);
  const received = database.all<{ uid: bigint; received: bigint }>('SELECT uid, received FROM earned WHERE received > 0 ORDER BY uid');
  for (const { uid, received: coins } of received) {
    let left = Number(coins);
    for (let kinds = 1 + random.below(MOST_KINDS); kinds > 0; kinds--) {
      const { id, price } = random.pick(gifts);
      // Never spends more than is left: 250 coins, a price of 100 and a draw of 5 make 2 gifts and
      // leave 50.
      const amount = Math.min(1 + random.below(30), Math.floor(left / price));
      const sender = random.pick(uids);
      // Such a turn is used up without a record, so a wall may show fewer kinds than were drawn.
      if (!amount || sender === uid) continue;
      left -= amount * price;
      database.run('INSERT INTO gift_record (gift_id, amount, price, sender, receiver, at) VALUES (?, ?, ?, ?, ?, ?)', [
        id,
        amount,
        amount * price,
        sender,
        uid,
        now() - (60 + random.below(240)) * DAY_MS,
      ]);
    }
  }
}
