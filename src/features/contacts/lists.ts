import { signal, untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GetOnlineFriendsSort, GetOnlineFriendsType, Online, type OnlineInfo, TypeList } from '#proto/friendship/online_pb';
import { Profile } from '#proto/profile/profile_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { type Contact, listContacts, newContact, Relation, showContacts } from './contacts';
import { contactsSynced, syncContacts } from './following';

const STORED_PAGE = 100;
const FOLLOWERS_PAGE = 20;
const keyOf = ({ uid }: Contact) => uid;

/** People whom this device knows: friends, or all whom the person follows. It follows every change. */
export function createContactList(relations: readonly Relation[], scope: Scope, sought = '') {
  let isFresh = false;
  /** Only those whose name or number has it */
  const keyword = signal(sought);
  const list = createPagedList<Contact>({
    keyOf,
    async load(from = 0) {
      // Nothing there may only mean that nothing has come yet.
      const text = keyword.peek().trim();
      let items = await listContacts(relations, from, STORED_PAGE, text);
      if (!items.length && !text && !isFresh) {
        isFresh = true;
        await syncContacts();
        items = await listContacts(relations, from, STORED_PAGE);
      }
      return { items, next: items.length === STORED_PAGE ? from + STORED_PAGE : undefined };
    },
  });
  subscribeEvent(contactsSynced, () => void list.refresh(), scope);
  let before = keyword.peek();
  watch(scope, () => {
    const text = keyword.value.trim();
    if (text !== before) untracked(() => void list.refresh());
    before = text;
  });
  return { ...list, keyword };
}

/** With whom the person has talked lately and who is here now, beside those whom they follow */
export async function loadRecentlyOnline(): Promise<readonly OnlineInfo[]> {
  const { onlineList } = await unaryCall(
    Online.method.getOnlineFriends,
    {
      type: GetOnlineFriendsType.QUERY_RECENT,
      sort: GetOnlineFriendsSort.ONLINE_LAST_TIME_DESC,
      relationOption: { typeList: [TypeList.WITHOUT_FRIEND, TypeList.WITHOUT_FOLLOWING] },
    },
    { silent: true },
  );
  return onlineList.filter(({ isOnline }) => isOnline);
}

/** Who follows the signed-in person, the latest first. Only the service knows all of them. */
export const createFollowerList = () =>
  createPagedList<Contact, bigint>({
    keyOf,
    async load(lastId) {
      const answer = await unaryCall(Friendship.method.getFollowUserList, {
        list: { case: 'followerListByUid', value: currentUserId.peek() },
        loadMore: lastId === undefined ? undefined : { lastId },
        count: FOLLOWERS_PAGE,
      });
      const people = answer.followUserList.filter(({ userInfo }) => userInfo);
      const items = people.map(({ userInfo, isFriends, avatarKey }) =>
        newContact(userInfo!, isFriends ? Relation.FRIEND : Relation.FOLLOWED_BY, avatarKey),
      );
      showContacts(items);
      const since = people.map(({ createAt }) => Number(createAt));
      return {
        items: items.map((item, index) => ({ ...item, createTs: since[index]! })),
        next: answer.loadMore?.isLastPage ? undefined : answer.loadMore?.lastId,
      };
    },
  });

/** With whom the person has played in rooms, the latest first. */
export const createRecentPlayerList = () =>
  createPagedList<Contact, Uint8Array>({
    keyOf,
    async load(cursor) {
      const { players, loadMore } = await unaryCall(Profile.method.getRecentPlayersV2, { loadMore: cursor });
      const items = players.flatMap(({ userInfo, isFollow }) =>
        userInfo ? newContact(userInfo, isFollow ? Relation.FOLLOWING : Relation.RELATION_UNDEFINED) : [],
      );
      return { items, next: loadMore.length ? loadMore : undefined };
    },
  });
