/*
 * Tells how far gifts have brought a person on two scales: coins given for the level, coins
 * received for charm. The totals come from the earned table, the levels from the person's
 * standing, and both scales get the same shape.
 */
import type { Service } from '#server/base/service';
import { textsIn } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { coinsFor, standingOf } from '#server/profile/standing';

/**
 * The second and third texts are picked by index below to explain the two scales.
 */
const texts = [
  'Levels',
  'Gifts that you give raise your level',
  'Gifts that you get raise your charm',
  '{count} coins to the next level',
  'Both stand beside your name, in rooms and conversations',
] as const;

/** How far somebody has come by gifts, given and received, and what is left to the next level. */
export function describeLevels(service: Service, uid: bigint, { language }: { language: string }) {
  const earned = service.database.get<{ given: bigint; received: bigint }>('SELECT given, received FROM earned WHERE uid = ?', [uid]);
  const { wealthLevel, charmLevel } = standingOf(service, uid);
  // The level's own bounds surround the coins, so what is left is "to" minus "coins". Somebody
  // without a row yet counts as 0.
  const towards = (level: number, coins = 0n) => ({ level, coins: Number(coins), from: coinsFor(level), to: coinsFor(level + 1) });
  return {
    texts: textsIn(language, texts),
    levels: [
      { kind: 'level', about: texts[1], icon: pictureUrl('wrapped-gift'), ...towards(wealthLevel, earned?.given) },
      { kind: 'charm', about: texts[2], icon: pictureUrl('sparkling-heart'), ...towards(charmLevel, earned?.received) },
    ],
  };
}
