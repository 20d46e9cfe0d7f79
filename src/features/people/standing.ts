import type { ReadonlySignal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { DecorationType } from '#proto/core/enums_pb';
import { DecorationChangeSchema, type DecorationInfo } from '#proto/decoration/decoration_pb';
import { Friendship, type FriendsIdentityTag } from '#proto/friendship/friendship_pb';
import { type IntimacyInfo, IntimacyUpdateEventSchema } from '#proto/friendship/intimacy_pb';
import { LevelEventSchema } from '#proto/profile/pushes_pb';
import { VIPUpdatePushSchema } from '#proto/vemo/vip/vip_pb';
import { keepIntimacies, keptIntimacy } from './intimacy';

/** What a person has earned and wears. */
export type Standing = FriendsIdentityTag;

const standings = aboutPeople<Standing>('standing', {
  async load(uids) {
    const { friends } = await unaryCall(Friendship.method.batchGetFriendsIdentityTags, { uidList: [...uids] }, { silent: true });
    const told = new Map(Object.entries(friends).map(([uid, standing]) => [BigInt(uid), standing]));
    keepIntimacies(uids, told);
    return told;
  },
  freshMs: 180_000,
});

/** How a person stands: levels, VIP rank, what they wear, how close they are to who is signed in. Nothing for most people. */
export const standingOf: (uid: bigint) => ReadonlySignal<Standing | undefined> = standings.of;

/** How close somebody is to who is signed in; as it was last known, until the service has told. */
export function intimacyWith(uid: bigint): IntimacyInfo | undefined {
  const standing = standingOf(uid).value;
  return standing ? standing.intimacyInfo : keptIntimacy(uid);
}

/** The decoration of a kind that the person wears now. One is still there in the second in which it ends. */
export const wornBy = (standing: Standing | undefined, type: DecorationType): DecorationInfo | undefined =>
  standing?.tags?.decorationList.find((one) => one.decorationType === type && isCurrent(one));

const isCurrent = ({ end }: DecorationInfo): boolean => end > 0n && BigInt(Math.floor(Date.now() / 1000)) <= end;

/** Medals and award tags, in the order in which they are shown. */
export const medalsOf = (standing: Standing | undefined): readonly DecorationInfo[] =>
  standing?.tags?.decorationList.filter(
    (one) => [DecorationType.AWARD_TAG, DecorationType.PERSONAL_MEDAL].includes(one.decorationType) && isCurrent(one),
  ) ?? [];

/** Follows what changes for the signed-in person, and forgets everything with them. */
export function keepStandings(session: Scope): void {
  const me = currentUserId.peek();
  const { refresh, keep } = standings;
  subscribePush(DecorationChangeSchema, ({ uid }) => refresh(uid), session);
  subscribePush(LevelEventSchema, () => refresh(me), session);
  subscribePush(VIPUpdatePushSchema, ({ uid }) => refresh(uid), session);
  subscribePush(IntimacyUpdateEventSchema, ({ info }) => info && refresh(info.peerUid), session);
  keep(session);
}
