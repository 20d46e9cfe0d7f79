/*
 * Gives everybody up to ten players of a game to meet each day, with reasons why they fit. The
 * client reports whom it has shown, and those rows in player_shown both leave these people out of
 * the next answer and use up the day's number. The choice is computed anew for each request, yet
 * it keeps its order all day because it depends on the two people and the day, not on chance.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Friendship } from '#proto/friendship/friendship_pb';
import { PlaymateRecommendReasonType, type RecommendReasonSchema } from '#proto/friendship/recommendations_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { dayOf } from '#server/base/weeks';
import { onlineInfosOf } from '#server/contacts/online';
import { reasonsFor } from '#server/contacts/reasons';
import { favouritesOn, pairAmong } from '#server/profile/heroes';
import { userInfosOf } from '#server/profile/people';
import { RANKED_GAME, tagCollectionsOf } from '#server/profile/tags';

const PLAYERS_PER_DAY = 10;
/** Who hasn't said how they play meets only so many at first. */
const FIRST_PLAYERS = 5;
const FACES = 5;

type Reason = MessageInitShape<typeof RecommendReasonSchema>;

/** Both like to play heroes who are strong together. */
function heroReason(...[ours, theirs]: Parameters<typeof pairAmong>): Reason[] {
  // The reader's heroes go in first, so "mine" is the reader's and "other" belongs to the player
  // who is recommended. Without a pair the list is empty and adds no reason.
  const pair = pairAmong(ours, theirs);
  if (!pair) return [];
  const { mine, other } = pair;
  const type = PlaymateRecommendReasonType.RECOMMEND_HERO;
  return [{ type, heroId: other.id, heroName: other.name, myHeroId: mine.id, myHeroName: mine.name }];
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const today = () => dayOf(now());

  // Everybody gets some players to meet each day: another choice for each, and the same one until the day is over.
  router.rpc(Friendship.method.dailyPlaymateRecommendation, ({ collectionId, count }, context) => {
    const uid = callerOf(context);
    const [day, game] = [today(), collectionId || RANKED_GAME];
    const { seen } = database.get<{ seen: bigint }>('SELECT count(*) AS seen FROM player_shown WHERE uid = ? AND day = ?', [uid, day])!;
    // Asking for 50 after 3 were shown gives min(50, 10 - 3) = 7. A count of 0 means the full ten,
    // and the outer max keeps the limit from going below 0, which SQLite would take as no limit.
    const left = Math.max(0, Math.min(count || PLAYERS_PER_DAY, PLAYERS_PER_DAY - Number(seen)));
    // Leaves out the reader, whom they were shown today, whom they follow and whom they are kept
    // apart from. People with a presence row come first; the sum with the day then mixes the
    // others differently for each reader.
    const found = database.all<{ uid: bigint }>(
      `SELECT tags.uid FROM person_tags AS tags LEFT JOIN presence USING (uid)
       WHERE collection = ?1 AND tags.uid <> ?2
         AND NOT EXISTS (SELECT 1 FROM player_shown WHERE player_shown.uid = ?2 AND day = ?3 AND player = tags.uid)
         AND NOT EXISTS (SELECT 1 FROM follow WHERE follow.uid = ?2 AND target = tags.uid AND NOT ended)
         AND tags.uid NOT IN (SELECT other FROM apart WHERE uid = ?2)
       ORDER BY presence.uid IS NULL, (tags.uid * 7919 + ?2 * 104729 + ?3 * 1299709) % 10007 LIMIT ?4`,
      [game, uid, day, left],
    );
    const uids = found.map((player) => player.uid);
    const online = new Map(onlineInfosOf(service, uids, uid).map((info) => [info.uid, Boolean(info.isOnline)]));
    const reasons = reasonsFor(service, uid, uids, languageOf(context));
    // A person has tags for several games; only those of the game asked for count here.
    const cardOf = (player: bigint) => tagCollectionsOf(service, player, languageOf(context)).gameTags.find(({ id }) => id === game);
    const favourites = favouritesOn(cardOf(uid));
    const players = userInfosOf(service, uids).map((userInfo) => {
      const tags = cardOf(userInfo.uid);
      const others = reasons.get(userInfo.uid)?.map(({ reason, type }) => ({ reason, type: Number(type) })) ?? [];
      return {
        userInfo,
        tags,
        recommendReason: [...heroReason(favourites, favouritesOn(tags)), ...others],
        onlineStatus: { isOnline: online.get(userInfo.uid) ?? false },
        placeName: userInfo.placeInfo?.placeName,
      };
    });
    const isOpen = database.get('SELECT 1 FROM person_tags WHERE uid = ? AND collection = ?', [uid, game]) !== undefined;
    // Whoever has no tags for the game gets the first five, less those seen: after 2 seen, 3 go to
    // recommend and the remaining ones to restUser. With tags everybody is in recommend.
    const first = isOpen ? players.length : Math.max(0, FIRST_PLAYERS - Number(seen));
    // These faces ignore who was shown or followed, so they can repeat people from the lists
    // above.
    const faces = database.all<{ uid: bigint }>(
      'SELECT uid FROM person_tags WHERE collection = ?1 AND uid <> ?2 AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2) LIMIT ?3',
      [game, uid, FACES],
    );
    return {
      recommend: players.slice(0, first),
      restUser: players.slice(first),
      restCount: Math.max(0, players.length - first),
      displayUidList: faces.map((face) => face.uid),
    };
  });

  router.rpc(Friendship.method.dailyMarkRead, ({ uidList }, context) => {
    const uid = callerOf(context);
    for (const player of uidList.slice(0, PLAYERS_PER_DAY)) {
      // Selecting from profile turns an unknown uid into no row instead of a broken reference, and
      // a player marked twice is ignored.
      database.run('INSERT OR IGNORE INTO player_shown SELECT ?, ?, uid FROM profile WHERE uid = ?', [uid, today(), player]);
    }
    return {};
  });
}
