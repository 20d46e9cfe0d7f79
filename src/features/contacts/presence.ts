import type { ReadonlySignal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import { Online, type OnlineInfo } from '#proto/friendship/online_pb';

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
export const keepPresence = presence.keep;

/** Whether somebody has deleted their account: then they have no name any more. */
export const hasDeletedAccount = (uid: bigint): boolean => presenceOf(uid).value?.nickName === '';

/** The open room that the person is in; 0n for none. */
export const roomIdOf = (info: OnlineInfo | undefined): bigint => info?.channelOnline?.channel?.channelId ?? 0n;
