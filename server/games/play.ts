import type { Service } from '#server/service';
import { matchOf, openIdOf, playerOf, throwDie } from './gameSets';
import { GOAL } from './race';

/** What the page of the game asks as one of its players, or as somebody who looks on. It knows them by a token of its own. */
export function play(service: Service, { code, wants }: Readonly<Record<string, unknown>>) {
  const uid = playerOf(service, String(code));
  const place = uid && service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
  if (!place) return undefined;
  if (wants === 'throw') throwDie(service, place.room_id, uid);
  const { race, turnUntil } = matchOf(service, place.room_id);
  if (!race) return { racers: [] };
  const racers = race.racers.map((racer) => ({ openId: openIdOf(service, racer.uid), place: racer.place }));
  return { racers, goal: GOAL, die: race.die, turn: racers[race.turn]?.openId, leftMs: Math.max(0, turnUntil - service.now()) };
}
