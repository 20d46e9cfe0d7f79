import { openPage } from '#core/pages';
import { openRoomByLink } from '#features/room';
import { shortNameOf } from '#features/room/gameBar/gameNames';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { type Attention, sourceOf } from './whoIsOn';

/** Where somebody is: the room they are in, or the favourite room itself; 0n for who is only online. */
export const placeOf = (one: Attention): bigint =>
  (one.kind === 'room' ? one.room.channel?.channelId : one.person.channelOnline?.channel?.channelId) ?? 0n;

export const tabOf = (one: Attention) => (one.kind === 'room' ? one.room.channelTabInfo : one.person.channelOnline?.channelTabInfo);

/** "Karaoke" */
export const kindOfPlace = (one: Attention): string => tabOf(one)?.tabName ?? '';

/** "MLBB", where there is little room; nothing for what has no short name */
export const shortKind = (tab: Pick<TabInfo, 'gameType'> | undefined): string => (tab ? shortNameOf(tab.gameType) : '');

export const nameOf = (one: Attention): string => (one.kind === 'room' ? one.room.channel?.name : one.person.nickName) ?? '';

export function join(one: Attention, source = sourceOf(one)): void {
  const id = placeOf(one);
  if (id) void openRoomByLink(id, { channel_source: source, follow_user_id: one.kind === 'room' ? undefined : one.id });
}

/** Conversations are a large part of the app: they come when somebody wants one. */
export async function chatWith({ id, person }: Attention & { kind: 'friend' | 'followed' }): Promise<void> {
  const { toChatByUid } = await import('#features/chat');
  await toChatByUid(id, { name: person.nickName });
}

/** What a tap on a face wants most: to be where they are, or else to talk with them. */
export function goThere(one: Attention): void {
  if (placeOf(one)) join(one);
  else if (one.kind !== 'room') void chatWith(one);
}

export const openProfile = ({ id, person }: Attention & { kind: 'friend' | 'followed' }): void =>
  void openPage('myHome', { uid: id, name: person.nickName, gender: person.gender });
