import { signal } from '@preact/signals';
import { subscribePush, whenHeardAgain } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { CompanionAuditStatus as Status } from '#proto/core/enums_pb';
import { GameAccompany, type GetCompanionStatusResp } from '#proto/game_accompany/game_accompany_pb';
import { AccompanyAuditStatusPushSchema } from '#proto/gameaccompany/order_pb';

/** How far somebody is on their way to be hired, kept in step while a page shows it. */
export function createCompanionStatus(scope: Scope) {
  const status = signal<GetCompanionStatusResp | undefined>(undefined);
  const failure = signal<unknown>(undefined);
  async function refresh() {
    failure.value = undefined;
    try {
      status.value = await unaryCall(GameAccompany.method.getCompanionStatus, {}, { silent: true });
    } catch (error) {
      failure.value = error;
    }
  }
  subscribePush(AccompanyAuditStatusPushSchema, refresh, scope);
  whenHeardAgain(refresh, scope);
  return { status, failure, refresh };
}

export const isHired = (status: GetCompanionStatusResp): boolean => status.companionId > 0n;
/** Nothing can be changed while somebody looks at it. */
export const isUnderReview = ({ companionStatus }: GetCompanionStatusResp): boolean =>
  companionStatus === Status.UserAuditStatus_Review || companionStatus === Status.USER_AUDIT_STATUS_MODIFY;
