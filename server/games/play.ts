import type { Service } from '#server/base/service';
import { changeMatch, matchOf, openIdOf } from './gameSets';
import { playerOf } from './matches';
import type { Rules } from './rules';

/** What the page of a game gets to know of its match. */
export type Seen<Game extends { view: Rules['view'] }> = ReturnType<Game['view']> & { leftMs: number };

/** What the page of the game asks as one of its players, or as somebody who looks on. It knows them by a token of its own. */
export function play(service: Service, { code, since, ...asked }: Readonly<Record<string, unknown>>) {
  const uid = typeof code === 'string' ? playerOf(service, code) : undefined;
  const place = uid && service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
  if (!place) return undefined;
  const wantsSomething = Object.values(asked).some((value) => value !== undefined);
  const act = () =>
    changeMatch(service, place.room_id, (match) => ({
      ...match,
      state: match.state && match.rules.play(match.state, `${uid}`, asked, service.now()),
    }));
  const before = matchOf(service, place.room_id);
  const match = before?.state && wantsSomething ? act() : before;
  if (!match?.state) return { isOver: true };
  const { rules, state } = match;
  const known = Number.isInteger(since) ? Math.max(0, Number(since)) : 0;
  return { ...rules.view(state, `${uid}`, (one) => openIdOf(service, one), known), leftMs: Math.max(0, state.until - service.now()) };
}
