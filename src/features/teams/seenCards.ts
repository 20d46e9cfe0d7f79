import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';

const TOGETHER_MS = 500;

const told = new Set<string>();
let seen: Record<string, bigint> = {};

/** Remembers that a card was on the screen, so that new ones come first next time. What is seen within a moment is told at once. */
export function noteSeen({ postId, updateAt, userInfo }: WantedPost): void {
  const key = `${currentUserId.peek()} ${postId} ${updateAt}`;
  if (told.has(key) || !userInfo) return;
  told.add(key);
  if (!Object.keys(seen).length) setTimeout(tell, TOGETHER_MS);
  seen[`${postId}`] = userInfo.uid;
}

function tell() {
  const postToUid = seen;
  seen = {};
  unaryCall(Friendship.method.playmateWantedMarkRead, { postToUid }, { silent: true }).catch((error) =>
    logInfo('teamwall', `it is not noted what was seen: ${error}`),
  );
}
