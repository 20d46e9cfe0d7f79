import { type ChatPeer, chats, groupPeer, peerOfSession, userPeer } from '#features/chat';
import { listContacts, presenceOf, Relation } from '#features/contacts';
import { syncContacts } from '#features/contacts/following';
import { createRecentPlayerList } from '#features/contacts/lists';
import { joinedGroups, ownGroups } from '#features/groups/groups';
import type { Room } from '#features/room/room';
import { PeerType } from '#proto/messenger/peer_pb';
import { search } from './search/search';

/** Somebody, or a group, to whom something can be sent */
export interface Target {
  readonly peer: ChatPeer;
  readonly name: string;
}

const MOST_FRIENDS = 200;

export function recentTargets(): Target[] {
  const latestFirst = [...chats.value.values()].sort((a, b) => b.operateTime - a.operateTime);
  return latestFirst.flatMap(({ sessionId, title: name }) => {
    const peer = peerOfSession(sessionId);
    return peer.type === PeerType.USER || peer.type === PeerType.GROUP ? [{ peer, name }] : [];
  });
}

const groupTarget = ({ groupId, name }: { groupId: bigint; name: string }): Target => ({ peer: groupPeer(groupId, name), name });
export const groupTargets = (): Target[] => [...ownGroups.value, ...joinedGroups.value].map(groupTarget);

const personTarget = ({ uid, nickname }: { uid: bigint; nickname: string }): Target => ({ peer: userPeer(uid, nickname), name: nickname });

/** Whom one can still call into the room where the person is: those who aren't there. */
export function outsideOf(room: Room, targets: readonly Target[]): Target[] {
  const here = new Set(
    [...room.seats.all.peek(), ...room.audience.listeners.peek()].map((one) => ('micUid' in one ? one.micUid : one.member?.uid)),
  );
  return targets.filter(({ peer }) => peer.type !== PeerType.USER || !here.has(peer.id));
}

/** Friends, those who are here now first. */
export async function loadFriendTargets(): Promise<Target[]> {
  const isOnline = (uid: bigint) => Number(Boolean(presenceOf(uid).peek()?.isOnline));
  const stored = () => listContacts([Relation.FRIEND], 0, MOST_FRIENDS);
  let friends = await stored();
  // Nothing there may only mean that nothing has come yet.
  if (!friends.length) {
    await syncContacts();
    friends = await stored();
  }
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
  const { user, group } = await search(keyword, ['user', 'group']);
  return { people: user.map(personTarget), groups: group.map(groupTarget) };
}
