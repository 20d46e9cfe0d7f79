import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { askTogether } from '#core/askTogether';
import { logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { DecorationType } from '#proto/core/enums_pb';
import { DecorationChangeSchema, type DecorationInfo } from '#proto/decoration/decoration_pb';
import { Friendship, type FriendsIdentityTag } from '#proto/friendship/friendship_pb';
import { IntimacyUpdateEventSchema } from '#proto/friendship/intimacy_pb';
import { LevelEventSchema } from '#proto/profile/pushes_pb';
import { VIPUpdatePushSchema } from '#proto/vemo/vip/vip_pb';

/** What a person has earned and wears. */
export type Standing = FriendsIdentityTag;

const FRESH_MS = 180_000;

interface Known {
  standing: Signal<Standing | undefined>;
  askedAt: number;
}
const known = new Map<bigint, Known>();

/**
 * How a person stands: levels, VIP rank, what they wear, how close they are to who is signed in. Nothing for most
 * people. It is asked for when something shows it, together with that of all others who appear in the same moment.
 */
export function standingOf(uid: bigint): ReadonlySignal<Standing | undefined> {
  const before = known.get(uid);
  if (before) return before.standing;
  const watched = () => void (Date.now() - entry.askedAt > FRESH_MS && ask(uid));
  const entry: Known = { standing: signal<Standing | undefined>(undefined, { watched }), askedAt: 0 };
  known.set(uid, entry);
  return entry.standing;
}

const ask = askTogether(async (uidList) => {
  if (!currentUserId.peek()) return;
  for (const uid of uidList) known.get(uid)!.askedAt = Date.now();
  try {
    const { friends } = await unaryCall(Friendship.method.batchGetFriendsIdentityTags, { uidList: [...uidList] }, { silent: true });
    for (const uid of uidList) {
      const entry = known.get(uid);
      if (entry) entry.standing.value = friends[`${uid}`];
    }
  } catch (error) {
    for (const uid of uidList) if (known.has(uid)) known.get(uid)!.askedAt = 0;
    logWarn('standing', 'what people wear is not known', error);
  }
});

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
  const refresh = (uid: bigint) => known.has(uid) && ask(uid);
  subscribePush(DecorationChangeSchema, ({ uid }) => refresh(uid), session);
  subscribePush(LevelEventSchema, () => refresh(me), session);
  subscribePush(VIPUpdatePushSchema, ({ uid }) => refresh(uid), session);
  subscribePush(IntimacyUpdateEventSchema, ({ info }) => info && refresh(info.peerUid), session);
  session.own(() => {
    for (const entry of known.values()) {
      entry.standing.value = undefined;
      entry.askedAt = 0;
    }
  });
}
