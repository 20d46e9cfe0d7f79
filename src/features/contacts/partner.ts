import { type ReadonlySignal, signal } from '@preact/signals';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { RelationBindPushSchema } from '#proto/friendship/relations_pb';
import { Couple, type CoupleInfo, CouplePushSchema } from '#proto/kesto/relation/relation_pb';

interface Partner extends Pick<CoupleInfo, 'intimacy' | 'currentLevel' | 'nextLevel'> {
  readonly uid: bigint;
}

const partner = signal<Partner | undefined>(undefined);
/** With whom the signed-in person is a couple, and how far the two have come. */
export const myPartner: ReadonlySignal<Partner | undefined> = partner;

export function keepPartner(session: Scope): void {
  session.own(() => {
    partner.value = undefined;
  });
  const refresh = whenHeard(async () => {
    const { CoupleInfos } = await unaryCall(Couple.method.getCoupleInfoWithUids, {}, { silent: true });
    const [uid, info] = Object.entries(CoupleInfos)[0] ?? [];
    if (!session.ended) partner.value = uid && info ? { ...info, uid: BigInt(uid) } : undefined;
  }, session);
  subscribePush(RelationBindPushSchema, refresh, session);
  subscribePush(
    CouplePushSchema,
    ({ uid1, uid2, event }) => {
      const before = partner.peek();
      if (!before || ![uid1, uid2].includes(before.uid) || !event.case) return;
      const { intimacy } = event.value;
      // Of a new level it tells the one that has been reached, and the one after it.
      const [currentLevel, nextLevel] =
        event.case === 'levelUpgrade' ? [event.value.fromLevel, event.value.toLevel] : [event.value.currentLevel, event.value.nextLevel];
      partner.value = { ...before, intimacy, currentLevel, nextLevel };
    },
    session,
  );
}
