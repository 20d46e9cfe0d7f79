/*
 * Handles applications for a place in a team, from both sides. `applyToTeam` either creates an
 * application or, for the leader of a team of one, goes through `moveOver`; `writeToLeader` then
 * takes the resulting number into the conversation. `hasApplied` tells whether an answer is still
 * due, and `answerApplication` is the leader's side. Most failures end here as a toast and an
 * `undefined` or `false` result, but those of `hasApplied` reach the caller.
 */
import { ServiceError, unaryCall } from '#core/rpc';
import { toChatByUid } from '#features/chat';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type ApplyTeamInfo, GetTeamListListType, ApplyStatus as Status } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import type { TeamInfo } from '#proto/champion/team_pb';
import type { TransferTeamLeaderResp } from '#proto/champion/teams_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import type { Championship } from '../championship';

/**
 * The `Record` type demands a text for each known status, so adding one to the enum without a text
 * here fails to compile.
 */
const statusTexts: Readonly<Record<Status, PlainMessageKey>> = {
  [Status.NOT_APPLY]: 'competition_team_apply_no_apply',
  [Status.APPLYING]: 'competition_team_apply_applying',
  [Status.REJECTED]: 'competition_team_apply_rejected',
  [Status.WITHDRAW]: 'competition_team_apply_withdraw',
  [Status.SUCCESS]: 'competition_team_apply_success',
  [Status.TEAM_FULL]: 'competition_team_apply_team_full',
  [Status.TEAM_DISMISSED]: 'competition_team_apply_team_dismiss',
  [Status.EXPIRED]: 'competition_team_apply_expired',
};
/**
 * The check matters at run time: a newer service can send a status number that this enum doesn't
 * know, which gives an empty text.
 */
export const applicationStatusText = (status: Status): string => (statusTexts[status] ? lookupMessage(statusTexts[status]) : '');

/**
 * Keyed by the `reason` of a `ServiceError`. `applyToTeam` also uses `HAS_MEMBER` to refuse
 * without asking the service.
 */
const transferRefusals: Readonly<Record<string, PlainMessageKey>> = {
  HAS_MEMBER: 'championship_transfer_team_fail_toast_has_member',
  HAS_APPLY: 'championship_transfer_team_fail_toast_has_apply',
};

/** Gives up a team of one for another: to play there at once, or to ask for a place. */
export async function moveOver(teamId: bigint, skipApply: boolean): Promise<TransferTeamLeaderResp | undefined> {
  const sure = await showTwoButtonDialog({
    title: lookupMessage(skipApply ? 'competition_join_team_confirm_dialog_title' : 'competition_apply_team_confirm_dialog_title'),
    message: lookupMessage(skipApply ? 'competition_join_team_confirm_dialog_content' : 'competition_apply_team_confirm_dialog_content'),
    confirmLabel: lookupMessage(skipApply ? 'join_group' : 'competition_apply_team_confirm_dialog_positive'),
  });
  // Callers can't tell a cancelled dialog from a failed request: both give `undefined`. Failures
  // have been shown by then.
  if (!sure) return undefined;
  try {
    const moved = await runWithLoading(() => unaryCall(ChampionService.method.transferTeamLeader, { teamId, skipApply }, { once: true }));
    showLocalizedToast(
      skipApply ? 'championship_transfer_team_success_toast_join' : 'championship_transfer_team_success_toast_application',
    );
    return moved;
  } catch (error) {
    // An error of another kind gives `false`, and an unknown or missing reason gives `undefined`;
    // both fall through to the general error message.
    const text = error instanceof ServiceError && transferRefusals[error.reason ?? ''];
    if (text) showLocalizedToast(text);
    else showRequestError(error);
    return undefined;
  }
}

/** Whether a team still has to answer the person. */
export async function hasApplied(options: { timeoutMs?: number } = {}): Promise<boolean> {
  const listType = GetTeamListListType.LIST_MY_APPLY;
  // Failures are passed on because callers read them differently: the page of teams takes one as
  // "has applied", while signing up stops with an error. An empty list gives `false`.
  const { teams } = await unaryCall(ChampionService.method.getTeamList, { listType }, { silent: true, ...options });
  return teams.some(({ applyStatus }) => applyStatus === Status.APPLYING);
}

/** Opens the conversation with the leader of a team, where the application stands as well. */
export async function writeToLeader({ applyId, operationMessageId, teamInfo }: ApplyTeamInfo): Promise<void> {
  // Sends the application's message just when the conversation has none yet. A failure is shown,
  // but the conversation opens all the same.
  if (!operationMessageId) await unaryCall(ChampionService.method.sendTeamApplyOperateMsg, { applyId }).catch(showRequestError);
  const { leaderId, member } = teamInfo!;
  void toChatByUid(leaderId, { name: member.find(({ uid }) => uid === leaderId)?.nickname });
}

/** Asks the leader of a team for a place in it. Who leads one alone gives it up for that. Tells the application's number. */
export async function applyToTeam({ team, hasNoTeam, isLeader }: Championship, { id: teamId }: TeamInfo): Promise<bigint | undefined> {
  // A leader with one member, themselves, is asked to give up the team; with three members they
  // get a toast and no request is sent. Somebody without a team, or in a team that they don't
  // lead, goes on to the ordinary application below.
  if (!hasNoTeam.peek() && isLeader.peek()) {
    if (team.peek()!.member.length === 1) return (await moveOver(teamId, false))?.applyId;
    showLocalizedToast(transferRefusals.HAS_MEMBER!);
    return undefined;
  }
  try {
    const { applyId } = await runWithLoading(() => unaryCall(ChampionService.method.createTeamApply, { teamId }, { once: true }));
    showLocalizedToast('competition_team_apply_page_apply_success');
    return applyId;
  } catch (error) {
    // Too little money gets its own toast and opens the wallet; other errors get the general
    // message. Both give `undefined`, which callers read as not applied.
    if (error instanceof ServiceError && error.reason === 'CUSTOM_ERROR_NOT_ENOUGH_MONEY') {
      showLocalizedToast('championship_reserve_fail_not_enough_fee');
      void openWallet({ currency: 'crystal' });
    } else showRequestError(error);
    return undefined;
  }
}

/** Answers somebody who would like to play in the person's team. False when that was no longer possible. */
export async function answerApplication(applyId: bigint, agrees: boolean): Promise<boolean> {
  const { approveTeamApply, rejectTeamApply } = ChampionService.method;
  try {
    await (agrees ? unaryCall(approveTeamApply, { applyId }) : unaryCall(rejectTeamApply, { applyId }));
    showLocalizedToast(agrees ? 'champion_agree_join_team_apply_info_toast' : 'champion_reject_join_team_apply_info_toast');
    // Reached only after the service has accepted the answer, so callers can rely on `true` for
    // updating what they show.
    return true;
  } catch (error) {
    showRequestError(error);
    return false;
  }
}
