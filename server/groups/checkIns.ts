/*
 * Lets members of a family check in once a day and tells them which place they came in. Both calls
 * answer through the same lookup, so a repeated check-in reads the stored place.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { Group } from '#proto/group/group_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { livingGroupOf, needMember } from './groups';

/** Members of a family tell each other each day that they are there; the first has the first place. */
export function routes(router: Router, service: Service) {
  const { database, now } = service;
  // Days change at midnight UTC, for all groups alike.
  const today = () => Math.floor(now() / DAY_MS);

  const placeOf = (groupId: bigint, uid: bigint) =>
    database.get<{ place: bigint }>('SELECT place FROM group_check_in WHERE group_id = ? AND uid = ? AND day = ?', [groupId, uid, today()]);
  // A rank of 0 means not checked in today.
  const answer = (groupId: bigint, uid: bigint) => ({ checkInResult: { rank: Number(placeOf(groupId, uid)?.place ?? 0n) } });

  router.rpc(Group.method.getCheckInState, ({ groupId }, context) => answer(groupId, callerOf(context)));
  router.rpc(Group.method.familyCheckIn, ({ groupId }, context) => {
    const uid = callerOf(context);
    if (!livingGroupOf(service, groupId).family) throw refusal(Code.FailedPrecondition, 'NO_FAMILY', 'Only families have a check-in');
    needMember(service, groupId, uid);
    // Counting and inserting are one statement: after two others, the next gets place 3. A row
    // that clashes with a stored one is ignored and keeps its place.
    database.run(
      `INSERT OR IGNORE INTO group_check_in (group_id, uid, day, place)
       SELECT ?1, ?2, ?3, count(*) + 1 FROM group_check_in WHERE group_id = ?1 AND day = ?3`,
      [groupId, uid, today()],
    );
    return answer(groupId, uid);
  });
}
