import { defineEvent, postEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import { Relationship } from '#proto/friendship/follows_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { checkRelation } from './following';

/** Whether the signed-in person has blocked somebody. */
export async function hasBlocked(uid: bigint): Promise<boolean> {
  const { relationship } = await unaryCall(Friendship.method.checkBlockRelationship, { uid });
  return relationship === Relationship.BLOCK || relationship === Relationship.BIDIRECTIONAL_BLOCK;
}

/** Somebody is out of sight from now on. */
export const blocked = defineEvent<bigint>('blocked');
/** Somebody may come near again. */
export const unblocked = defineEvent<bigint>('unblocked');

/** Blocks somebody or lets them come near again; answers whether that changed anything. */
export async function setBlocked(uid: bigint, isBlocked: boolean): Promise<boolean> {
  const { isAffected } = await (isBlocked ? unaryCall(Friendship.method.block, { uid }) : unaryCall(Friendship.method.unBlock, { uid }));
  postEvent(isBlocked ? blocked : unblocked, uid);
  // Who is blocked is no longer followed.
  void checkRelation(uid, 'block', { force: true });
  return isAffected;
}
