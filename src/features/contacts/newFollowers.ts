import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { currentHomeTab } from '#core/pages/home';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { userSettingGetInt, userSettingGetList, userSettingSet } from '#core/store/userSettings';
import { Friendship } from '#proto/friendship/friendship_pb';
import { ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { contactOf, newContact, Relation, showContacts } from './contacts';

const MOST = 20;
const SEEN = 'new_followers_seen_at';
const LOOKS = 'chatTabFollowLastList';
const MOST_LOOKS = 3;

interface Follower {
  readonly uid: bigint;
  readonly nickname: string;
  readonly since: number;
}

const latest = signal<readonly Follower[]>([]);
const seenAt = signal(0);

/** Who has begun to follow the person since they last looked, the latest first, until either of the two changes that. */
export const newFollowers: ReadonlySignal<readonly Follower[]> = computed(() =>
  latest.value.filter(({ uid, since }) => since > seenAt.value && contactOf(uid).value?.relation === Relation.FOLLOWED_BY),
);

const keyOf = (followers: readonly Follower[]) => followers.map(({ uid }) => uid).join();
/** How often the list of chats was opened with the same new followers over it */
const looks = signal({ key: '', count: 0 });

/** Whoever has passed by the same followers a few times doesn't want to be offered them. */
export const offeredFollowers: ReadonlySignal<readonly Follower[]> = computed(() => {
  const { key, count } = looks.value;
  return count > MOST_LOOKS && key === keyOf(newFollowers.value) ? [] : newFollowers.value;
});

function countLook() {
  const [before, count = '0'] = userSettingGetList(LOOKS);
  const key = keyOf(newFollowers.peek());
  looks.value = { key, count: key === before ? Number(count) + 1 : 1 };
  userSettingSet(LOOKS, [key, `${looks.peek().count}`]);
}

/** When the person last looked at them */
export const followersSeenAt = (): number => seenAt.peek();

export function markFollowersSeen(): void {
  seenAt.value = correctedNow();
  userSettingSet(SEEN, seenAt.peek());
}

async function load() {
  const me = currentUserId.peek();
  const list = { case: 'followerListByUid', value: me } as const;
  const { followUserList } = await unaryCall(Friendship.method.getFollowUserList, { list, count: MOST }, { silent: true });
  if (me !== currentUserId.peek()) return;
  const people = followUserList.filter(({ userInfo }) => userInfo);
  showContacts(people.map(({ userInfo, isFriends }) => newContact(userInfo!, isFriends ? Relation.FRIEND : Relation.FOLLOWED_BY)));
  latest.value = people.map(({ userInfo, createAt }) => ({
    uid: userInfo!.uid,
    nickname: userInfo!.nickname,
    since: Number(createAt),
  }));
}

/** Follows who begins and ceases to follow the signed-in person, until they sign out. */
export function keepNewFollowers(session: Scope): void {
  session.own(() => {
    latest.value = [];
  });
  seenAt.value = userSettingGetInt(SEEN);
  const refresh = whenHeard(load, session);
  watch(session, () => {
    if (currentHomeTab.value === 'message') countLook();
  });
  subscribePush(
    ImNotifyMessageSchema,
    ({ notice }) => {
      const { case: kind, value } = notice;
      if (kind === 'syncContent' && value.toUid === currentUserId.peek()) refresh();
    },
    session,
  );
}
