import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type Praise, praisesIn } from '#features/people/praises';
import { Friendship } from '#proto/friendship/friendship_pb';

/** What others say of somebody, and what the person has in common with them. */
export interface Acquaintance {
  /** What was said most often, first */
  readonly praise: readonly Praise[];
  readonly inCommon: readonly string[];
}

const MOST_PRAISE = 3;

async function inCommonWith(peerUid: bigint): Promise<string[]> {
  if (peerUid === currentUserId.peek()) return [];
  const { recommendReason } = await unaryCall(Friendship.method.getPeerRecommendReason, { peerUid }, { silent: true });
  return recommendReason.flatMap(({ reason }) => reason?.value || []);
}

/** In a room for a game, the praise is for playing that one. Never fails: the card is there without it, too. */
export async function acquaintanceOf(uid: bigint, gameId = ''): Promise<Acquaintance> {
  try {
    const [praise, inCommon] = await Promise.all([praisesIn(gameId, uid), inCommonWith(uid)]);
    return { praise: praise.slice(0, MOST_PRAISE), inCommon };
  } catch (error) {
    logWarn('channel_user_card', 'nothing is known of this person', error);
    return { praise: [], inCommon: [] };
  }
}
