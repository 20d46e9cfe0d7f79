import type { ReadonlySignal } from '@preact/signals';
import { aboutPeople } from '#core/aboutPeople';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationBindPushSchema, type RelationShipInfo } from '#proto/friendship/relations_pb';

const bonds = aboutPeople<readonly RelationShipInfo[]>('bonds', {
  async load(uids) {
    const load = async (uid: bigint) => (await unaryCall(Friendship.method.getRelationInfo, { uid }, { silent: true })).infos;
    return new Map(await Promise.all(uids.map(async (uid) => [uid, await load(uid)] as const)));
  },
  freshMs: 0,
});

/** Whom somebody calls their partner, bestie or friend. */
export const bondsOf: (uid: bigint) => ReadonlySignal<readonly RelationShipInfo[] | undefined> = bonds.of;

/** What the signed-in person is to somebody, if anything. */
export const bondWith = (uid: bigint): RelationShipInfo | undefined => bondsOf(currentUserId.value).value?.find((bond) => bond.uid === uid);

export function keepBonds(session: Scope): void {
  bonds.keep(session);
  // It tells that something has begun or ended, and not with whom.
  subscribePush(RelationBindPushSchema, bonds.refreshShown, session);
}
