import { computed, type ReadonlySignal, signal, untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { type Scope, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { type ChatPeer, groupPeer, peerOfSession, userPeer } from '#features/chat';
import { filledChats, titleOf } from '#features/chat/list/chatList';
import { findOnline, hasDeletedAccount, listContacts, presenceOf, Relation, roomIdOf } from '#features/contacts';
import { contactsSynced, syncContacts } from '#features/contacts/following';
import { createFollowerList, createRecentPlayerList } from '#features/contacts/lists';
import { groups, joinedGroups, ownGroups } from '#features/groups/groups';
import type { Room } from '#features/room/room';
import { type GroupInfo, GroupStatus } from '#proto/group/group_info_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { search } from './search/search';

/** Somebody, or a group, to whom something can be sent */
export interface Target {
  readonly peer: ChatPeer;
  readonly name: string;
  /** By which people tell groups of one name apart */
  readonly groupNumber?: string | undefined;
}

const MOST_CONTACTS = 500;

const isMember = (groupId: bigint) => groups.value.get(groupId)?.groupStatus === GroupStatus.GROUP_STATUS_NORMAL;

/** With whom something was said, in the order of the list of chats; nobody who can't get anything any more. */
export function recentTargets(): Target[] {
  const isThere = ({ type, id }: ChatPeer) => (type === PeerType.GROUP ? isMember(id) : type === PeerType.USER && !hasDeletedAccount(id));
  return filledChats.value.flatMap((chat) => {
    const peer = peerOfSession(chat.sessionId);
    const groupNumber = peer.type === PeerType.GROUP ? groups.value.get(peer.id)?.groupDisplayId : undefined;
    return isThere(peer) ? [{ peer, name: titleOf(chat), groupNumber }] : [];
  });
}

/** The same, those who are here now first. */
async function loadRecentTargets(): Promise<Target[]> {
  const targets = recentTargets();
  const people = targets.flatMap(({ peer }) => (peer.type === PeerType.USER ? peer.id : []));
  const online = await whoIsOnline(people);
  const isHere = ({ peer }: Target) => peer.type === PeerType.USER && online.has(peer.id);
  return targets.sort((a, b) => Number(isHere(b)) - Number(isHere(a)));
}

/** The same, also where the conversations are read only now, as right after the start. */
export function followRecentTargets(scope: Scope): ReadonlySignal<readonly Target[]> {
  const targets = signal<readonly Target[]>([]);
  const hasChats = computed(() => filledChats.value.length > 0);
  const load = async () => {
    targets.value = await loadRecentTargets();
  };
  watch(scope, () => void (hasChats.value && untracked(load)));
  return targets;
}

type Group = Pick<GroupInfo, 'groupId' | 'name' | 'groupDisplayId'>;
const groupTarget = ({ groupId, name, groupDisplayId: groupNumber }: Group): Target => ({
  peer: groupPeer(groupId, name),
  name,
  groupNumber,
});
export const groupTargets = (): Target[] => [...ownGroups.value, ...joinedGroups.value].map(groupTarget);

const personTarget = ({ uid, nickname }: { uid: bigint; nickname: string }): Target => ({ peer: userPeer(uid, nickname), name: nickname });

/** Who is in the room with the person, on the seats first. */
export function insideOf(room: Room): Target[] {
  const people = [...room.seats.all.peek().map(({ userInfo }) => userInfo), ...room.audience.listeners.peek().map(({ member }) => member)];
  return people.flatMap((one) => (one?.uid && one.uid !== currentUserId.peek() ? [personTarget(one)] : []));
}

/** Whom one can still call into the room where the person is: those who aren't there. A full room lists only the first who came. */
export function outsideOf(room: Room, targets: readonly Target[]): Target[] {
  const here = new Set(insideOf(room).map(({ peer }) => peer.id));
  const isHere = (uid: bigint) => here.has(uid) || roomIdOf(presenceOf(uid).value) === room.id;
  return targets.filter(({ peer }) => peer.type !== PeerType.USER || !isHere(peer.id));
}

/** A list isn't kept back for longer to sort it. */
const PRESENCE_MS = 1000;

function whoIsOnline(uids: readonly bigint[]): Promise<ReadonlySet<bigint>> {
  const late = new Promise<ReadonlySet<bigint>>((resolve) => setTimeout(resolve, PRESENCE_MS, new Set()));
  return Promise.race([findOnline(uids), late]);
}

async function onlineFirst<T extends { uid: bigint }>(people: readonly T[]): Promise<T[]> {
  const online = await whoIsOnline(people.map(({ uid }) => uid));
  return [...people].sort((a, b) => Number(online.has(b.uid)) - Number(online.has(a.uid)));
}

/** Friends, or others whom the person follows, those who are here now first. */
export async function loadContactTargets(relation: Relation): Promise<Target[]> {
  const stored = () => listContacts([relation], 0, MOST_CONTACTS);
  let people = await stored();
  // Nothing there may only mean that nothing has come yet.
  if (!people.length) {
    await syncContacts();
    people = await stored();
  }
  return (await onlineFirst(people)).map(personTarget);
}

/** The same, kept up to date; undefined until they are there. */
export function followContactTargets(relation: Relation, scope: Scope): ReadonlySignal<readonly Target[] | undefined> {
  const targets = signal<readonly Target[] | undefined>(undefined);
  const load = async () => {
    targets.value = await loadContactTargets(relation);
  };
  void load();
  subscribeEvent(contactsSynced, load, scope);
  return targets;
}

/** Who follows the person and isn't their friend, the latest first. */
export async function loadFollowerTargets(): Promise<Target[]> {
  const followers = createFollowerList();
  await followers.refresh();
  return followers.items.value.filter(({ relation }) => relation !== Relation.FRIEND).map(personTarget);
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
