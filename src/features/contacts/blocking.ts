import { defineEvent, postEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import { createNewMark, type NewMark } from '#core/store/newMark';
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

/** Whether a conversation may still propose to follow somebody */
export const followProposal = (uid: bigint): NewMark => createNewMark(`force_close_follow_banner_in_chat_${uid}`);

/** Blocks somebody or lets them come near again; answers whether that changed anything. */
export async function setBlocked(uid: bigint, isBlocked: boolean): Promise<boolean> {
  const { isAffected } = await (isBlocked ? unaryCall(Friendship.method.block, { uid }) : unaryCall(Friendship.method.unBlock, { uid }));
  postEvent(isBlocked ? blocked : unblocked, uid);
  if (isBlocked) followProposal(uid).clear();
  // Who is blocked is no longer followed.
  void checkRelation(uid, 'block', { force: true });
  return isAffected;
}
