import { unaryCall } from '#core/rpc';
import { type ChatPeer, chats, groupPeer, peerOfSession, userPeer } from '#features/chat';
import { listContacts, presenceOf, Relation } from '#features/contacts';
import { createRecentPlayerList } from '#features/contacts/lists';
import { joinedGroups, ownGroups } from '#features/groups/groups';
import { PeerType } from '#proto/messenger/peer_pb';
import { Search, SearchMode } from '#proto/search/search_pb';

/** Somebody, or a group, to whom something can be sent */
export interface Target {
  readonly peer: ChatPeer;
  readonly name: string;
}

const MOST_FRIENDS = 200;
const FOUND = 10;

export function recentTargets(): Target[] {
  const latestFirst = [...chats.value.values()].sort((a, b) => b.operateTime - a.operateTime);
  return latestFirst.flatMap(({ sessionId, title: name }) => {
    const peer = peerOfSession(sessionId);
    return peer.type === PeerType.USER || peer.type === PeerType.GROUP ? [{ peer, name }] : [];
  });
}

export const groupTargets = (): Target[] =>
  [...ownGroups.value, ...joinedGroups.value].map(({ groupId, name }) => ({ peer: groupPeer(groupId, name), name }));

const personTarget = ({ uid, nickname }: { uid: bigint; nickname: string }): Target => ({ peer: userPeer(uid, nickname), name: nickname });

/** Friends, those who are here now first. */
export async function loadFriendTargets(): Promise<Target[]> {
  const isOnline = (uid: bigint) => Number(Boolean(presenceOf(uid).peek()?.isOnline));
  const friends = await listContacts([Relation.FRIEND], 0, MOST_FRIENDS);
  return [...friends].sort((a, b) => isOnline(b.uid) - isOnline(a.uid)).map(personTarget);
}

/** With whom the person played last. */
export async function loadPlayerTargets(): Promise<Target[]> {
  const players = createRecentPlayerList();
  await players.refresh();
  return players.items.value.map(personTarget);
}

export interface Found {
  readonly people: readonly Target[];
  readonly groups: readonly Target[];
}

/** People and groups anywhere in Vemo: by their whole number, or by a part of their names. */
export async function findTargets(keyword: string): Promise<Found> {
  const mode = /^\d+$/.test(keyword) ? SearchMode.MODE_EXACT_MATCH : SearchMode.MODE_FUZZY_MATCH;
  const { userSearchResults, groupSearchResult } = await unaryCall(Search.method.search, {
    keyword,
    userSearchMode: mode,
    groupSearchMode: mode,
    limit: { limit: FOUND },
  });
  return {
    people: userSearchResults?.userSearchResults.map(personTarget) ?? [],
    groups: groupSearchResult?.groupSearchResults.map(({ groupId, name }) => ({ peer: groupPeer(groupId, name), name })) ?? [],
  };
}
