/*
 * Asks the service once, on creation, how the current user and another one stand. One signal holds
 * the answer as bit flags, from which both computed values read.
 */
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { RelationBaseRelation } from '#proto/friendship/follows_pb';
import { Friendship } from '#proto/friendship/friendship_pb';

/** Who follows whom: the person here, and another one. */
export function createRelation(uid: bigint) {
  const relation = signal(RelationBaseRelation.RELATION_UNDEFINED);
  const has = (side: RelationBaseRelation) => computed(() => (relation.value & side) !== 0);

  unaryCall(Friendship.method.quickCheckFriendRelation, { toUid: uid }, { silent: true }).then(
    ({ friendRelation }) => {
      // A person missing from the answer counts as 0, so neither flag is set.
      relation.value = friendRelation[String(uid)]?.relation ?? 0;
    },
    (error) => logWarn('friendship', 'the relation is not known', error),
  );

  return {
    isFollowed: has(RelationBaseRelation.FOLLOWING),
    followsMe: has(RelationBaseRelation.FOLLOWED_BY),
    async follow(): Promise<void> {
      await unaryCall(Friendship.method.follow, { toUid: uid, followSource: 'room_information' });
      // Adds its bit once the call has succeeded and keeps the others; a failed call rejects to
      // the caller and changes nothing.
      relation.value |= RelationBaseRelation.FOLLOWING;
    },
  };
}
