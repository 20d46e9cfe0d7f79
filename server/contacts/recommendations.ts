/*
 * Proposes people to follow who are in a room now, and decides whether somebody who returns should
 * see such proposals. One query picks and orders the candidates; `reasonsFor`, the profiles and
 * the game tags then fill in each entry. Both list methods share `answer`, where the request's
 * `connectionId` serves as the game's id.
 */
import type { HandlerContext } from '@connectrpc/connect';
import type { LanguageCode } from '#l10n/languageNames';
import { RecommendReasonType } from '#proto/core/recommendation_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { countryOf } from '#server/configuration/countries';
import { spokenIn } from '#server/configuration/names';
import { isNew, userInfosOf } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { reasonsFor } from './reasons';

const MOST = 20;
/**
 * A bigint, like the count it is compared with.
 */
const FEW = 5n;

/** People to follow who are about now: first those who play the game, then those who speak the same language, from the same city or country. */
function recommendedUsers(service: Service, uid: bigint, gameId: string, count: number, language: LanguageCode) {
  // Each sort term is a yes or no, so a later one matters only where all earlier ones tie, and
  // chance settles the rest. The language also matches its regional forms: `pt` finds `pt-BR`. A
  // count of 0 becomes 3, and 50 is cut to 20.
  const found = service.database.all<{ uid: bigint }>(
    `SELECT profile.uid FROM profile JOIN presence USING (uid)
     WHERE profile.uid <> ?1
       AND NOT EXISTS (SELECT 1 FROM follow WHERE follow.uid = ?1 AND target = profile.uid AND NOT ended)
       AND profile.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
     ORDER BY EXISTS (SELECT 1 FROM person_tags WHERE person_tags.uid = profile.uid AND collection = ?2) DESC,
       profile.language = ?4 OR profile.language LIKE ?4 || '-%' DESC, city <> '' AND city = (SELECT city FROM profile WHERE uid = ?1) DESC,
       country = (SELECT country FROM profile WHERE uid = ?1) DESC, random()
     LIMIT ?3`,
    [uid, gameId, Math.min(count || 3, MOST), spokenIn(language)],
  );
  const uids = found.map((person) => person.uid);
  const reasons = reasonsFor(service, uid, uids, language);
  // True for a shared country as well as a shared city, since both reasons have this type. The
  // place name is then left empty, because the reason already tells it.
  const isNear = (uid: bigint) => reasons.get(uid)?.some(({ type }) => type === RecommendReasonType.RECOMMEND_CITY);
  // `isOnline` can be fixed to true because the query takes only people with a row in `presence`.
  return userInfosOf(service, uids).map((userInfo) => ({
    userInfo,
    onlineStatus: { isOnline: true },
    placeName: isNear(userInfo.uid) ? '' : countryOf(userInfo.country ?? '', language)?.localizedName,
    tags: tagCollectionsOf(service, userInfo.uid, language).gameTags.find(({ id }) => id === gameId),
    recommendReason: reasons.get(userInfo.uid)?.map(({ reason, type }) => ({ reason, type: Number(type) })),
  }));
}

export function routes(router: Router, service: Service) {
  const answer = ({ connectionId, count }: { connectionId: string; count: number }, context: HandlerContext) => ({
    userList: recommendedUsers(service, callerOf(context), connectionId, count, languageOf(context)),
  });
  // Whether somebody who comes back knows so few people that some may be proposed
  router.rpc(Friendship.method.checkLoginRecommend, (_request, context) => {
    // Follows that have ended don't count. With 4 left the answer is true, with 5 it is false, and
    // for a new account it is false whatever the number.
    const uid = callerOf(context);
    const { known } = service.database.get<{ known: bigint }>('SELECT count(*) AS known FROM follow WHERE uid = ? AND NOT ended', [uid])!;
    return { result: known < FEW && !isNew(service, uid) };
  });
  router.rpc(Friendship.method.getRecommendUserList, (request, context) => answer(request, context));
  router.rpc(Friendship.method.getRecommendUserListV3, (request, context) => answer(request, context));
}
