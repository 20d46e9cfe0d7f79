/*
 * Turns the status of an invitation into the message that explains a refusal, or `undefined` if
 * the person may go on. One status needs a second request, since its message depends on whether
 * the person leads other players.
 */
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import type { PlainMessageKey } from '#l10n';
import { InviteStatus } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeamStatus } from '#proto/champion/team_pb';

/**
 * Partial by its type: a status that is neither here nor in `welcome` gets the message about an
 * unsupported version.
 */
const refusals: { readonly [Each in InviteStatus]?: PlainMessageKey } = {
  [InviteStatus.INVITE_STATUS_OUT_OF_DATE]: 'championship_invite_invalid',
  [InviteStatus.INVITE_STATUS_NOT_SAME_GAME]: 'championship_team_can_not_join_by_sessions',
  [InviteStatus.INVITE_STATUS_TEAM_FULL]: 'championship_team_is_full',
  [InviteStatus.INVITE_STATUS_TEAM_NOF_FOUND]: 'championship_team_not_found',
  [InviteStatus.INVITE_STATUS_USER_ALREADY_TEAM]: 'championship_team_user_has_team',
  [InviteStatus.INVITE_STATUS_NOT_ENOUGH_FEE]: 'championship_reserve_fail_not_enough_fee',
};

/**
 * `refusalFor` checks these first; a status missing here would be refused.
 */
const welcome: readonly InviteStatus[] = [
  InviteStatus.INVITE_STATUS_OK_NOT_REGISTER,
  InviteStatus.INVITE_STATUS_OK_REGISTERED,
  InviteStatus.INVITE_STATUS_TEAM_LEADER_CONFIRM,
];

/** Why somebody who was invited doesn't get into a team any more. Who leads others reads what to do about it. */
export async function refusalFor(status: InviteStatus): Promise<PlainMessageKey | undefined> {
  if (welcome.includes(status)) return undefined;
  // What this app doesn't know, a newer one does.
  if (status !== InviteStatus.INVITE_STATUS_USER_ALREADY_TEAM) return refusals[status] ?? 'championship_team_version_not_support';
  const { team } = await unaryCall(ChampionService.method.getUserGameStatus, {}, { silent: true });
  // All three conditions must hold. A leader alone in a team, with `member.length` 1, gets the
  // plain message about already having one. A failed request rejects to the caller.
  const leadsOthers = team?.status === TeamStatus.TEAM_STATUS_PREPARE && team.leaderId === currentUserId.peek() && team.member.length > 1;
  return leadsOthers ? 'championship_transfer_team_fail_toast_has_member' : refusals[status];
}
