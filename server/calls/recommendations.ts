import { DAY_MS } from '#core/clock';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { OvoRecommendNotifyMessageSchema } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Random } from '#server/base/random';
import type { Router, Service } from '#server/base/service';
import { introductionOf, type Skill } from '#server/companions/skills';
import { named } from '#server/configuration/names';
import { peopleByUid, userInfoOf } from '#server/profile/people';
import { takesVideoCalls } from '#server/profile/privacy';
import { openCallOf } from './calls';
import { LONG_ENOUGH_MS, PROMISED, promisedGift } from './promise';

const MOST = 20;
/** Who calls people by themselves, and not only since today, is offered a call once a day, when they have had the app open for so long. */
const SETTLED_MS = 90_000;
/** For so long an offer holds. */
const OFFER_MS = 300_000;

/**
 * Whether the service has just proposed this person, and the gift for it isn't earned yet. Offers are numbered downwards, so
 * that none is taken for a call.
 */
export const isOffered = ({ database, now }: Service, id: bigint, uid: bigint, target: bigint): boolean =>
  Boolean(
    database.get(
      `SELECT 1 FROM call_offer WHERE id = ?1 AND uid = ?2 AND target = ?3 AND offered_at > ?4 AND NOT EXISTS (
         SELECT 1 FROM call WHERE caller = ?2 AND callee = ?3 AND promised IS NOT NULL AND talked_ms >= ?5 AND invited_at > ?4)`,
      [-id, uid, target, now() - OFFER_MS, LONG_ENOUGH_MS],
    ),
  );

export function routes(router: Router, service: Service) {
  const { database } = service;

  // Companions who talk by the minute: those who are about come first.
  router.rpc(GameAccompany.method.getRecommendPayCallList, (_request, context) => {
    const asker = callerOf(context);
    const language = languageOf(context);
    const skills = database.all<Skill>(
      `SELECT skill.* FROM companion_skill AS skill LEFT JOIN presence USING (uid)
       WHERE uid <> ?1 AND call_price > 0
         AND collection = (SELECT collection FROM companion_skill AS first WHERE first.uid = skill.uid ORDER BY call_price DESC LIMIT 1)
         AND skill.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
         AND NOT EXISTS (SELECT 1 FROM call WHERE ended_at IS NULL AND skill.uid IN (caller, callee))
       ORDER BY presence.uid IS NULL, skill.uid LIMIT ?2`,
      [asker, MOST],
    );
    const people = peopleByUid(service, skills, ({ uid }) => uid);
    return {
      voices: skills.map((skill) => ({
        uid: skill.uid,
        nickname: people.get(skill.uid)?.nickname ?? '',
        gender: people.get(skill.uid)?.gender ?? 0,
        collectionId: skill.collection,
        currentSkillIntroduction: introductionOf(service, skill, language),
        payCallPrice: { price: Number(skill.call_price), unit: named('Minute', language) },
      })),
    };
  });
}

/** Since when people have had the app open */
const about = new WeakMap<Service['callMedia'], Map<bigint, number>>();

/** Now and then offers somebody a first call with one of the world's people, for nothing. */
export function recommendCalls(service: Service, random: Random): void {
  const { database, now } = service;
  const before = about.get(service.callMedia);
  const waiting = database.all<{ uid: bigint }>(
    `SELECT value AS uid FROM json_each(?1) JOIN account ON account.uid = value AND created_at <= ?2
     WHERE value NOT IN (SELECT uid FROM presence) AND EXISTS (SELECT 1 FROM call WHERE caller = value)
       AND NOT EXISTS (SELECT 1 FROM call_offer WHERE uid = value AND offered_at > ?2)`,
    [`[${service.connected()}]`, now() - DAY_MS],
  );
  about.set(service.callMedia, new Map(waiting.map(({ uid }) => [uid, before?.get(uid) ?? now()])));
  const person = waiting.find(
    ({ uid }) => (before?.get(uid) ?? now()) <= now() - SETTLED_MS && !openCallOf(service, uid) && takesVideoCalls(service, uid),
  );
  if (!person) return;
  const others = database.all<{ uid: bigint }>(
    `SELECT uid FROM world_person JOIN profile USING (uid) WHERE uid NOT IN (SELECT uid FROM presence)
       AND uid NOT IN (SELECT other FROM apart WHERE apart.uid = ?)
       AND NOT EXISTS (SELECT 1 FROM call WHERE ended_at IS NULL AND (caller = uid OR callee = uid)) ORDER BY world_person.language = 'en' DESC, uid LIMIT 12`,
    [person.uid],
  );
  if (!others.length) return;
  const target = random.pick(others).uid;
  const { id } = database.get<{ id: bigint }>('INSERT INTO call_offer (uid, target, offered_at) VALUES (?, ?, ?) RETURNING id', [
    person.uid,
    target,
    now(),
  ])!;
  const endTime = BigInt(Math.floor((now() + OFFER_MS) / 1000));
  const value = { user: userInfoOf(service, target), recordId: -id, endTime, reward: promisedGift(PROMISED) };
  service.pushToUser(person.uid, OvoRecommendNotifyMessageSchema, { event: { case: 'match', value } });
}
