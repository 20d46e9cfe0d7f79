/*
 * Compares the highest post id heard of from followed people with the highest one looked at, and
 * there is news while the first is greater. A request and pushes raise the one; loading the follow
 * feed raises the other, which is also stored in the settings to outlast the session.
 */
import { computed, signal } from '@preact/signals';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { ownSettings, userSettingGetId } from '#core/store/userSettings';
import { FollowingStreamPushSchema, Ugc } from '#proto/ugc/ugc_pb';

const LAST_SEEN = 'lastSeenFollowedPost';

/** Posts have rising numbers. */
const latest = signal(0n);
const seen = signal(0n);

/** Whether somebody has written whom the person follows, and they haven't looked yet. */
export const isFollowedNew = computed(() => latest.value > seen.value);
export const latestFollowed = (): bigint => latest.peek();

export function markFollowedSeen(ids: readonly bigint[]): void {
  // Starts from the stored id, so an empty or older list of ids can't move the mark back.
  const newest = ids.reduce((most, id) => (id > most ? id : most), userSettingGetId(LAST_SEEN));
  ownSettings().set(LAST_SEEN, newest);
  seen.value = newest;
}

export function keepFollowedNews(session: Scope): void {
  const learn = ({ postId }: { postId: bigint }) => {
    if (postId > latest.peek()) latest.value = postId;
  };
  seen.value = userSettingGetId(LAST_SEEN);
  session.own(() => {
    latest.value = 0n;
  });
  whenHeard(async () => {
    const last = await unaryCall(Ugc.method.getLastFollowingStreamPostId, {}, { silent: true });
    // The session may have ended during the request; its answer must not raise the number that was
    // reset then.
    if (!session.ended) learn(last);
  }, session);
  subscribePush(FollowingStreamPushSchema, learn, session);
}
