import { signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { sessionScope } from '#core/session';
import { Profile } from '#proto/profile/profile_pb';
import { VisitPushEventSchema } from '#proto/profile/visitors_pb';

/** One more than is told as a number */
const COUNTED = 100;
const tag = 'my_visit';

/** Who has looked at the signed-in person's profile: how many, and who of them since they last looked there. */
export const visitors = signal<{ count: number; fresh: readonly bigint[] }>({ count: 0, fresh: [] });
let followed: Scope | undefined;

/** Asked for when it is first shown, then kept until the person signs out. */
export function followVisitors(): void {
  const session = sessionScope();
  if (followed === session) return;
  followed = session;
  const refresh = whenHeard(async () => {
    const { visitors: latest } = await unaryCall(Profile.method.getVisitors, { count: COUNTED }, { silent: true });
    const fresh = latest.filter(({ read }) => !read).map(({ uid }) => uid);
    if (!session.ended) visitors.value = { count: latest.length, fresh };
  }, session);
  subscribePush(VisitPushEventSchema, refresh, session);
  session.own(() => {
    visitors.value = { count: 0, fresh: [] };
  });
}

export function markVisitorsRead(): void {
  visitors.value = { ...visitors.peek(), fresh: [] };
  unaryCall(Profile.method.markVisitorsAsRead, {}, { silent: true }).then(
    () => logInfo(tag, 'markVisitRead, finished'),
    (error) => logWarn(tag, 'the visits stay new', error),
  );
}

/** Lets somebody know that one has looked at their profile; whether they may, the service knows. */
export function payVisit(host: bigint): void {
  unaryCall(Profile.method.addVisitRecord, { host }, { silent: true }).then(
    () => logInfo(tag, `payVisit:${host}, finished`),
    (error) => logWarn(tag, 'the visit is not known to them', error),
  );
}
