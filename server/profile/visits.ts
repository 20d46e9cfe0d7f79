/*
 * Records profile visits in the visit table, tells the host by push, and serves the host's list of
 * visitors. The addVisitRecord call and lookAtPeople, which makes people of the world look around,
 * both go through visit, so the same checks hold for either. The seen column links the parts:
 * visit clears it, markVisitorsAsRead and lookAtPeople set it, and it decides whether a push goes
 * out.
 */
import { Profile } from '#proto/profile/profile_pb';
import { VisitPushEventSchema } from '#proto/profile/visitors_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { LATEST } from '#server/base/paging';
import type { Random } from '#server/base/random';
import type { Router, Service } from '#server/base/service';
import { countryOf } from '#server/configuration/countries';
import { isBlockBetween } from '#server/contacts/follows';
import { needPerson, peopleByUid } from './people';
import { leavesTraces } from './privacy';

const MOST = 100;

interface Visit {
  visitor: bigint;
  at: bigint;
  times: bigint;
  seen: bigint;
}

/** Lets somebody know who has looked at their profile, unless the visitor wants no trace of it, or there is a block between them. */
export function visit(service: Service, visitor: bigint, host: bigint): void {
  const { database, now } = service;
  // Looking at oneself leaves nothing, and neither does a visitor who wants no trace. Both cases
  // end before the host is even looked up.
  if (visitor === host || !leavesTraces(service, visitor)) return;
  needPerson(service, host);
  if (isBlockBetween(service, host, visitor)) return;
  // This has to be read before the upsert, which sets seen to 0 and would make every visitor look
  // known. A first visit pushes the new count, a second one before the host has read it only
  // raises times to 2, and one after reading counts as news again.
  const isKnown = database.get('SELECT 1 FROM visit WHERE host = ? AND visitor = ? AND NOT seen', [host, visitor]);
  database.run(
    `INSERT INTO visit (host, visitor, at, times, seen) VALUES (?1, ?2, ?3, 1, 0)
     ON CONFLICT DO UPDATE SET at = ?3, times = times + 1, seen = 0`,
    [host, visitor, now()],
  );
  if (isKnown) return;
  const { count } = database.get<{ count: bigint }>('SELECT count(*) AS count FROM visit WHERE host = ? AND NOT seen', [host])!;
  service.pushToUser(host, VisitPushEventSchema, { count });
}

/**
 * Clears both directions, as host and as visitor, so that getVisitors doesn't come upon a visitor
 * who is gone.
 */
export function forgetVisits({ database }: Service, uid: bigint): void {
  database.run('DELETE FROM visit WHERE host = ?', [uid]);
  database.run('DELETE FROM visit WHERE visitor = ?', [uid]);
}

/** Somebody of the world gets curious: about who has looked at them, or somebody new to them in the same room. */
export function lookAtPeople(service: Service, random: Random): void {
  const { database } = service;
  const curious = database.all<{ visitor: bigint; host: bigint }>(
    `SELECT host AS visitor, visitor AS host FROM world_person CROSS JOIN visit ON host = world_person.uid
       WHERE NOT seen AND visitor NOT IN (SELECT uid FROM world_person)
     UNION
     SELECT theirs.uid, own.uid FROM presence AS own JOIN presence AS theirs USING (room_id) JOIN world_person ON world_person.uid = theirs.uid
       WHERE own.uid NOT IN (SELECT uid FROM world_person)
         AND NOT EXISTS (SELECT 1 FROM visit WHERE host = own.uid AND visitor = theirs.uid)
     LIMIT 20`,
  );
  if (!curious.length) return;
  const { visitor, host } = random.pick(curious);
  // The curious person has now read of the guest's visit, so that pair isn't picked again for it.
  // For a pair that only shares a room there may be no such row, and then this changes nothing.
  database.run('UPDATE visit SET seen = 1 WHERE host = ? AND visitor = ?', [visitor, host]);
  visit(service, visitor, host);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Profile.method.addVisitRecord, ({ host }, context) => {
    visit(service, callerOf(context), host);
    return {};
  });

  router.rpc(Profile.method.getVisitors, ({ loadMore, count }, context) => {
    const size = Math.min(count || 20, MOST);
    // One row more than the page is read, to learn whether others follow. With a count of 0 the
    // size is 20: if 21 rows come, 20 are shown and loadMore is the time of the 20th, below which
    // the next page starts. Otherwise loadMore is 0.
    const visits = database.all<Visit>(
      `SELECT visitor, at, times, seen FROM visit WHERE host = ?1 AND at < ?2
         AND visitor NOT IN (SELECT other FROM apart WHERE uid = ?1)
       ORDER BY at DESC LIMIT ?3`,
      [callerOf(context), loadMore || LATEST, size + 1],
    );
    const shown = visits.slice(0, size);
    const people = peopleByUid(service, shown, ({ visitor }) => visitor);
    return {
      visitors: shown.map(({ visitor, at, times, seen }) => {
        const { nickname, gender, country = '' } = people.get(visitor)!;
        return {
          uid: visitor,
          read: seen === 1n,
          nickname,
          gender,
          visitAt: at,
          visitTimes: Number(times),
          country: countryOf(country, languageOf(context)),
        };
      }),
      loadMore: visits.length > size ? shown.at(-1)!.at : 0n,
    };
  });

  router.rpc(Profile.method.markVisitorsAsRead, (_request, context) => {
    database.run('UPDATE visit SET seen = 1 WHERE host = ? AND NOT seen', [callerOf(context)]);
    return {};
  });
}
