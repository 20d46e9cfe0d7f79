import { decorations } from '#server/profile/decorations';
import { giveDecoration } from '#server/profile/standing';
import { addVipPoints } from '#server/profile/vip';
import { vipRanks } from '#server/profile/vipRanks';
import type { Service } from '#server/service';
import { createRandom } from './random';

const LASTING_DAYS = 3650;

/** Half of the people have given and got gifts, every fifth has a VIP rank, and some wear what they won. */
export function giveStandings(service: Service, uids: readonly bigint[]): void {
  const random = createRandom(4);
  const coins = (most: number) => Math.floor(most * random.next() ** 4);
  const shop = decorations.filter(({ vip }) => vip === undefined);
  for (const uid of uids) {
    if (random.chance(0.45)) continue;
    service.database.run('INSERT INTO earned (uid, given, received) VALUES (?, ?, ?)', [uid, coins(400_000), coins(400_000)]);
    if (random.chance(0.35)) addVipPoints(service, uid, vipRanks[random.below(vipRanks.length)]!.threshold);
    for (let pieces = random.below(4); pieces > 0; pieces--) giveDecoration(service, uid, random.pick(shop).id, LASTING_DAYS);
  }
}
