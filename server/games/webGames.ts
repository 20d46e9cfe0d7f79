/*
 * Keeps a daily count of wheel turns for each room and turns it into what a room shows about its
 * web game. `countTurn` adds a turn to today's row in `web_game_day`, then has `webGameIn` read
 * that row back and sends the result to the room. `spinWheel` calls it within its own transaction,
 * so a turn that is undone there leaves no count behind.
 */
import { create } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { type WebGameConfig, WebGameConfigSchema } from '#proto/topic_channel/web_game_pb';
import type { Service } from '#server/base/service';
import { webGameOf } from '#server/configuration/tabRecords';
import { roomTabOf } from '#server/configuration/tabs';
import { beanRewardsOf } from '#server/room/beans';
import { tellRoom } from '#server/room/news';
import { type Room, roomOf } from '#server/room/rooms';
import { webLink } from '#server/web/webLink';

/**
 * Whole days since the clock's zero: any moment from 2 × DAY_MS up to just before 3 × DAY_MS gives
 * 2. Reading and counting both use it, so they meet on the same row.
 */
const dayOf = ({ now }: Service): number => Math.floor(now() / DAY_MS);

/** The web game of a room: how lucky it has been there today, and what its owner can get for playing. */
export function webGameIn(service: Service, room: Room): WebGameConfig | undefined {
  const tab = roomTabOf(room.tab_id);
  const game = tab && webGameOf(tab);
  if (!game) return undefined;
  // There is no row until the first turn of the day; `gameLabels` is then undefined and no labels
  // are sent.
  const today = service.database.get<{ turns: bigint; wins: bigint; coins: bigint }>(
    'SELECT turns, wins, coins FROM web_game_day WHERE room_id = ? AND day = ?',
    [room.id, dayOf(service)],
  );
  const label = (labelText: string) => ({ labelText, link: '' });
  // A row starts with one turn, so this never divides by zero. With 3 wins in 8 turns, 37.5 is
  // rounded and shown as 38%.
  const gameLabels = today && {
    roomWinRate: label(`${Math.round((100 * Number(today.wins)) / Number(today.turns))}%`),
    roomWinAmount: label(String(today.coins)),
  };
  // The dot follows the rewards of the room's owner, whoever is looking, so one config does for
  // the whole room.
  const redDot = beanRewardsOf(service, room.owner_uid).some(({ isReady }) => isReady);
  const gameTask = { enable: true, redDot, link: webLink('/omcCommonality/beans/') };
  return create(WebGameConfigSchema, { gameUrl: game.gameUrl, gameTheme: game.gameTheme, gameLabels, gameTask });
}

/** Counts a turn of the wheel in a room around it, and shows all there how lucky they are. */
export function countTurn(service: Service, roomId: bigint, won: number): void {
  const room = roomOf(service, roomId);
  if (!roomTabOf(room.tab_id)?.webGame) return;
  // The values go in by position, so they must keep the column order of `web_game_day`. A turn
  // that wins 50 adds 1 to `wins` and 50 to `coins`, without taking off the bet; one that wins
  // nothing only adds to `turns`.
  service.database.run(
    `INSERT INTO web_game_day VALUES (?1, ?2, 1, ?3, ?4)
     ON CONFLICT DO UPDATE SET turns = turns + 1, wins = wins + ?3, coins = coins + ?4`,
    [roomId, dayOf(service), won ? 1 : 0, won],
  );
  // Read after the write, so the labels include this turn. The `!` relies on `webGameOf` finding a
  // game for every tab that has `webGame` set.
  tellRoom(service, roomId, { case: 'webGameRoomConfig', value: webGameIn(service, room)! });
}
