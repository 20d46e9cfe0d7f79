import { DAY_MS } from '#core/clock';
import { DecorationType } from '#proto/core/enums_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { createRandom } from '#server/base/random';
import type { Service } from '#server/base/service';
import { bringCloser } from '#server/contacts/intimacy';
import { bind } from '#server/contacts/relations';
import { coverUrl } from '#server/pictures/pictures';
import { addPhoto } from '#server/profile/album';
import { decorations } from '#server/profile/decorations';
import { awardMedals } from '#server/profile/medals';
import { addVipPoints } from '#server/profile/vip';
import { vipRanks } from '#server/profile/vipRanks';
import { giveDecoration } from '#server/profile/wardrobe';

const LASTING_DAYS = 3650;

/** What people like to show of their lives, and the colours of those days */
const moments = [
  ['cat-face', 'teacup-without-handle', 'books', 'potted-plant'],
  ['microphone', 'musical-keyboard', 'headphone', 'guitar'],
  ['video-game', 'trophy', 'hamburger', 'laptop'],
  ['beach-with-umbrella', 'palm-tree', 'camera', 'airplane'],
  ['basketball', 'running-shoe', 'mountain', 'bicycle'],
  ['birthday-cake', 'balloon', 'wrapped-gift', 'clinking-glasses'],
] as const;
const lights = [
  ['FFC063', 'FF6B8B'],
  ['7C9BFF', '9770FF'],
  ['43D6B5', '4D88FF'],
  ['FF8FA3', '8A4FFF'],
] as const;

/** Every second person has some photos on their profile. */
export function giveAlbums(service: Service, uids: readonly bigint[]): void {
  const random = createRandom(7);
  for (const uid of uids) {
    if (random.chance(0.5)) continue;
    const days = random.pick(moments).slice(random.below(3));
    for (const icon of days) addPhoto(service, uid, coverUrl(icon, random.pick(lights), 'poster'));
  }
}

/** Half of the people have given and got gifts, and some are couples. One in six wears something: what costs coins is rare. */
export function giveStandings(service: Service, uids: readonly bigint[]): void {
  const random = createRandom(4);
  const coins = (most: number) => Math.floor(most * random.next() ** 4);
  const shop = decorations.filter(({ vip }) => vip === undefined);
  const bubbles = shop.filter(({ type }) => type === DecorationType.CHAT_BUBBLE);
  const clothes = shop.filter((each) => !bubbles.includes(each));
  for (const uid of uids) {
    if (random.chance(0.45)) continue;
    service.database.run('INSERT INTO earned (uid, given, received) VALUES (?, ?, ?)', [uid, coins(400_000), coins(400_000)]);
    awardMedals(service, uid);
    if (random.chance(0.12)) addVipPoints(service, uid, vipRanks[Math.floor(vipRanks.length * random.next() ** 2)]!.threshold);
    else if (random.chance(0.18)) giveDecoration(service, uid, random.pick(clothes).id, LASTING_DAYS);
    else if (random.chance(0.08)) giveDecoration(service, uid, random.pick(bubbles).id, LASTING_DAYS);
  }
  for (let i = 0; i + 1 < uids.length; i += 9) {
    const [one, other] = [uids[i]!, uids[i + 1]!];
    bringCloser(service, one, other, 100 + coins(60_000));
    bind(service, one, other, RelationShipType.RelationType_CP, service.now() - (3 + random.below(300)) * DAY_MS);
  }
}
