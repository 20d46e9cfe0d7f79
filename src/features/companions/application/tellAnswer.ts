/*
 * Listens for changes of the application's status and shows a toast when it has been accepted or
 * rejected. The push only tells that there is an answer; the reason for a rejection is fetched
 * afterwards, once the profile is up to date. The subscription is tied to the given scope.
 */
import { logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { refreshMyProfile } from '#features/account';
import { CompanionAuditStatus as Status } from '#proto/core/enums_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { AccompanyAuditStatusPushSchema } from '#proto/gameaccompany/order_pb';
import { showLocalizedToast, showToast } from '#ui/overlay';

/** Who has applied to be hired hears the answer wherever they are in the app. */
export function tellAnswer(scope: Scope): void {
  async function tell() {
    await refreshMyProfile(); // it says who is a companion
    const { rejectedReason } = await unaryCall(GameAccompany.method.getCompanionStatus, {}, { silent: true });
    if (rejectedReason) showToast(rejectedReason);
    else showLocalizedToast('ladder_hired');
  }
  subscribePush(
    AccompanyAuditStatusPushSchema,
    ({ accompanyStatus }) => {
      // Other states, such as an application going under review, pass without a word.
      const isAnswer = accompanyStatus === Status.UserAuditStatus_Success || accompanyStatus === Status.UserAuditStatus_Reject;
      if (isAnswer) tell().catch((error) => logWarn('companions', 'the answer is not known', error));
    },
    scope,
  );
}
