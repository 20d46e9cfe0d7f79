import { logError } from '#core/log';
import { ServiceError, unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { InviteStatus } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import type { GameInfo } from '#proto/champion/team_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { describeOwnGame } from '../ownGame';
import { remindOfGame } from '../reminder';
import type { Season } from '../season';
import { type Invitation, inviteRefusals, summaryOf } from './invitation';
import { showModeLocked } from './ModeLockedDialog';

const WALLET_AFTER_MS = 200;

/** "Entry fee: 10 🔮", or "Free" */
export const EntryFee = ({ fee }: { fee: number }) =>
  fee ? (
    <span class="inline-flex items-center gap-1">
      {lookupMessage('championship_reserve_simple_dialog_content', { fee })}
      <Picture name="assets/championship/ic_game_crystal.webp" class="size-4" />
    </span>
  ) : (
    <span>{lookupMessage('gift_price_free')}</span>
  );

/** Asks whether somebody really wants to play then, for this fee. */
async function confirmGame(game: Omit<Invitation, 'teamId'>): Promise<boolean> {
  const sure = await showTwoButtonDialog({
    name: '/championship_reserve_simple_dialog',
    title: lookupMessage('championship_reserve_simple_dialog_title', { gameInfo: summaryOf(game) }),
    message: <EntryFee fee={game.fee} />,
    confirmLabel: lookupMessage('championship_reserve_simple_dialog_positive_button'),
  });
  return sure === true;
}

/** Who has signed up already only decides with whom they play. */
const confirmTeam = async (): Promise<boolean> =>
  (await showTwoButtonDialog({
    title: lookupMessage('competition_create_team_confirm_dialog_title'),
    message: lookupMessage('competition_create_team_confirm_dialog_content'),
    confirmLabel: lookupMessage('competition_create_team_confirm_dialog_positive'),
  })) === true;

/** Signing up for a game: alone, with a team of one's own, or with somebody else's. */
export function createSignUp(
  { schedule, games, own, team, hasNoTeam, registration, isLeader, maxRound, load, describe, modeOf }: Season,
  scope: Scope,
) {
  async function signUp(game: Omit<Invitation, 'teamId'>, call: () => Promise<unknown>, confirm = confirmGame): Promise<boolean> {
    if (!(await confirm(game))) return false;
    try {
      await runWithLoading(call);
      showLocalizedToast('championship_reserve_success');
      await load();
      if (games.peek().some(({ id }) => id === game.gameId)) void remindOfGame(game);
      return true;
    } catch (error) {
      if (error instanceof ServiceError && error.reason === 'CUSTOM_ERROR_NOT_ENOUGH_MONEY') {
        showLocalizedToast('championship_reserve_fail_not_enough_fee');
        setScopedTimeout(scope, () => void openWallet({ currency: 'crystal' }), WALLET_AFTER_MS);
        return false;
      }
      logError('championship', 'join team fail, err:', error);
      await load();
      const mode = modeOf(game.gameId);
      if (error instanceof ServiceError && error.reason === 'CUSTOM_ERROR_GAME_MODE_LOCK') {
        if (mode) void showModeLocked(mode);
      } else showRequestError(error);
      return false;
    }
  }

  const mayFound = ({ roundIndex }: GameInfo): boolean => hasNoTeam.value && roundIndex === 1;

  /** Whether one can sign up for a game: alone, or for the next round with the team that has won. */
  function mayRegister(game: GameInfo): boolean {
    const { roundIndex, gameModeId } = game;
    if (hasNoTeam.value) return mayFound(game) && registration.value?.info?.id !== game.id;
    const { round, actions } = describeOwnGame(own.value!, maxRound.value, correctedNow());
    const next = actions?.includes('next') ? round + 1 : actions?.includes('again') ? round : 0;
    return isLeader.value && roundIndex === next && gameModeId === team.value?.gameModeId;
  }

  async function signUpFor(game: GameInfo, call: () => Promise<unknown>, confirm = confirmGame): Promise<boolean> {
    const mode = modeOf(game.id);
    if (mode?.unlockStatus?.isUnlock !== false) return signUp(describe(game), call, confirm);
    await showModeLocked(mode);
    return false;
  }
  /** Signs up alone, to be invited or matched with others; or the whole team for its next game. */
  const register = (game: GameInfo): Promise<boolean> =>
    signUpFor(game, () => unaryCall(ChampionService.method.gameRegister, { gameId: game.id }, { once: true }));
  /** Signs up with a team of one's own, which others can join. */
  const found = (game: GameInfo): Promise<boolean> =>
    signUpFor(
      game,
      () => unaryCall(ChampionService.method.createTeam, { gameId: game.id }, { once: true }),
      registration.peek()?.info?.id === game.id ? confirmTeam : confirmGame,
    );

  /** What a link tells of the game may be wrong: the schedule knows it, and the service whose team it is. */
  async function join({ teamId, ...told }: Invitation): Promise<boolean> {
    if (!schedule.peek()) await load(); // a link may be quicker than the schedule
    const game = games.peek().find(({ id }) => id === told.gameId);
    try {
      const { status } = await unaryCall(ChampionService.method.getTeamInviteInfoV2, { teamId, gameId: told.gameId });
      if (status === InviteStatus.INVITE_STATUS_TEAM_LEADER_CONFIRM) {
        const { moveOver } = await import('./applications');
        const hasMoved = await moveOver(teamId, true);
        await load();
        return hasMoved;
      }
      const refusal = game ? inviteRefusals[status] : 'championship_invite_invalid';
      if (refusal) {
        showLocalizedToast(refusal);
        return false;
      }
    } catch (error) {
      showRequestError(error);
      return false;
    }
    return signUp(describe(game!), () => unaryCall(ChampionService.method.joinTeam, { teamId }, { once: true }));
  }

  return { mayRegister, mayFound, register, found, join };
}
