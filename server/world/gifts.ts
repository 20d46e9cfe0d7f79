import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { surprises } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';

/** In coins: what somebody brings along, or gives where others shall decide. */
export const SMALL_GIFT = 30;

const mostlySmall = (random: Random) => (random.chance(0.05) ? 20_000 : random.chance(0.2) ? 1000 : 100);

/** Gives something, mostly small, to somebody on a seat. The house pays for the world's people. */
export function giveGift(service: Service, random: Random, roomId: bigint, sender: bigint, most = mostlySmall(random)): void {
  const seated = service.database.all<{ uid: bigint; nickname: string; gender: bigint }>(
    'SELECT uid, nickname, gender FROM seat JOIN profile USING (uid) WHERE room_id = ? AND uid != ?',
    [roomId, sender],
  );
  if (!seated.length) return;
  const { gender, ...receiver } = random.pick(seated);
  const data = random.pick(surprises.filter(({ price }) => price < most));
  const amount = data.price < 10 ? random.pick([1, 1, 10, 99].filter((count) => count * data.price <= most)) : 1;
  deliver(service, { data, amount, sender, receivers: [{ ...receiver, gender: Number(gender) }], roomId, price: data.price * amount });
}
