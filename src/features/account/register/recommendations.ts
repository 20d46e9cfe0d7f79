import { signal } from '@preact/signals';
import { logError } from '#core/log';
import { unaryCall } from '#core/rpc';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { RecommendUser } from '#proto/friendship/recommendations_pb';
import { runWithLoading, showRequestError } from '#ui/overlay';

const SHOWN = 3;

/** A few people to follow, all of them chosen until the person says otherwise. */
export function createRecommendations(connectionId: string) {
  const users = signal<readonly RecommendUser[]>([]);
  const chosen = signal<readonly RecommendUser[]>([]);
  /** The first answer is there, or has failed: one may ask anew. */
  const isAsked = signal(false);

  async function refresh() {
    try {
      const request = { connectionId, count: SHOWN };
      const { userList } = await runWithLoading(() => unaryCall(Friendship.method.getRecommendUserList, request));
      users.value = userList.slice(0, SHOWN);
      chosen.value = users.value;
    } catch (error) {
      logError('RegisterRecommendUserModel', 'refreshRecommendUsersV1 failed', error);
      showRequestError(error);
    } finally {
      isAsked.value = true;
    }
  }

  function toggle(user: RecommendUser) {
    chosen.value = chosen.value.includes(user) ? chosen.value.filter((other) => other !== user) : [...chosen.value, user];
  }

  /** When one of them can't be followed, the others are all the same, and the new person can go on. */
  async function followChosen() {
    const follow = ({ userInfo }: RecommendUser) =>
      unaryCall(Friendship.method.follow, { toUid: userInfo?.uid, followSource: 'register_recommend' }).catch((error) => {
        logError('RegisterRecommendUserModel', 'submit failed', error);
        showRequestError(error);
      });
    if (chosen.value.length) await runWithLoading(() => Promise.all(chosen.value.map(follow)));
  }

  return { users, chosen, isAsked, refresh, toggle, followChosen };
}
