import type { ReadonlySignal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { subscribeEvent } from '#core/events';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { Online, type OnlineInfo, OnlinePushSchema } from '#proto/friendship/online_pb';
import { blocked, unblocked } from './blocking';

const presence = aboutPeople<OnlineInfo>('presence', {
  async load(uids) {
    const { onlineList } = await unaryCall(Online.method.batchGetOnlineInfo, { uidList: [...uids] }, { silent: true });
    return new Map(onlineList.map((info) => [info.uid, info]));
  },
  freshMs: 0,
  everyMs: 30_000,
  isSame: (one, other) => one.isOnline === other.isOnline && one.nickName === other.nickName && roomIdOf(one) === roomIdOf(other),
});

/** Whether a person is there now, and in which room. It is kept fresh as long as something shows it. */
export const presenceOf: (uid: bigint) => ReadonlySignal<OnlineInfo | undefined> = presence.of;

/** Those who are here now, of many. */
export async function findOnline(uids: readonly bigint[]): Promise<ReadonlySet<bigint>> {
  await presence.ask(uids);
  return new Set(uids.filter((uid) => presenceOf(uid).peek()?.isOnline));
}

/** Follows it for the session. Of people whom one follows, the service tells at once. */
export function keepPresence(session: Scope): void {
  presence.keep(session);
  // Across a block nobody is there, and both are again when it is taken back.
  for (const event of [blocked, unblocked]) subscribeEvent(event, presence.refresh, session);
  subscribePush(OnlinePushSchema, ({ event }) => event.case === 'onlineEvent' && presence.hear(event.value.uid, event.value), session);
}

/** Whether somebody has deleted their account: then they have no name any more. */
export const hasDeletedAccount = (uid: bigint): boolean => presenceOf(uid).value?.nickName === '';

/** The open room that the person is in; 0n for none. */
export const roomIdOf = (info: OnlineInfo | undefined): bigint => info?.channelOnline?.channel?.channelId ?? 0n;
