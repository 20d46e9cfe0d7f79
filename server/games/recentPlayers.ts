/*
 * Keeps a list of who has played with whom and shows it to each player, latest first.
 * `rememberPlayers` is called when a match starts and fills `played_with`, which the route reads
 * page by page and completes with profiles, follows and tab names.
 */
import { Profile } from '#proto/profile/profile_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { page, startOf } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { follows } from '#server/contacts/follows';
import { peopleByUid } from '#server/profile/people';
import type { Room } from '#server/room/rooms';

const PLAYERS_PER_PAGE = 20;

/** Lets everybody in a match find the others again. */
export function rememberPlayers({ database, now }: Service, room: Room, players: readonly string[]): void {
  // Each pair is written in both directions, so a reader only has to search by `uid`: four players
  // give 4 * 3 = 12 rows.
  for (const uid of players)
    for (const other of players)
      if (other !== uid)
        database.run('INSERT OR REPLACE INTO played_with VALUES (?, ?, ?, ?, ?)', [
          BigInt(uid),
          BigInt(other),
          room.tab_id,
          room.id,
          now(),
        ]);
}

export function forgetPerson({ database }: Service, uid: bigint): void {
  // The person is removed from others' lists too, not just their own.
  database.run('DELETE FROM played_with WHERE ? IN (uid, other)', [uid]);
  database.run('DELETE FROM game_season WHERE uid = ?', [uid]);
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getRecentPlayersV2, ({ loadMore, excludeChannel }, context) => {
    const uid = callerOf(context);
    const start = startOf(loadMore, 0n);
    // Asks for one row more than a page holds, 21 for 20. Ordering by `other` as well keeps equal
    // times in a fixed order from page to page. The excluded rooms travel as one JSON list, and an
    // empty one excludes nothing.
    const found = service.database.all<{ other: bigint; tab_id: bigint }>(
      `SELECT other, tab_id FROM played_with AS played
       WHERE uid = ?1 AND room_id NOT IN (SELECT value FROM json_each(?2))
         AND other NOT IN (SELECT other FROM apart WHERE uid = ?1)
       ORDER BY played_at DESC, other LIMIT ?3 OFFSET ?4`,
      [uid, `[${excludeChannel.join()}]`, PLAYERS_PER_PAGE + 1, start],
    );
    const { rows, loadMore: next } = page(found, PLAYERS_PER_PAGE, () => start + BigInt(PLAYERS_PER_PAGE));
    const people = peopleByUid(service, rows, ({ other }) => other);
    return {
      loadMore: next,
      players: rows.map(({ other, tab_id }) => ({
        userInfo: people.get(other),
        isFollow: follows(service, uid, other),
        tab: { tabId: Number(tab_id), tabName: named(roomTabOf(tab_id)?.name ?? '', languageOf(context)) },
      })),
    };
  });
}
