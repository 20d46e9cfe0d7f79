import { logError } from '#core/log';
import { ServiceError, unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { balances, refreshCoins } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { InviteStatus } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import type { GameInfo } from '#proto/champion/team_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { remindOfGame } from '../reminder';
import type { Season } from '../season';
import { hasApplied, moveOver } from './applications';
import { type Invitation, summaryOf } from './invitation';
import { showModeLocked } from './ModeLockedDialog';
import { refusalFor } from './refusals';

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

/** Teams that somebody has asked for a place forget them once they have a team of their own. */
async function confirmTeam(): Promise<boolean> {
  if (!(await hasApplied())) return true;
  const sure = await showTwoButtonDialog({
    title: lookupMessage('competition_create_team_confirm_dialog_title'),
    message: lookupMessage('competition_create_team_confirm_dialog_content'),
    confirmLabel: lookupMessage('competition_create_team_confirm_dialog_positive'),
  });
  return sure === true;
}

/** Signing up for a game: alone, with a team of one's own, or with somebody else's. */
export function createSignUp(
  { schedule, games, team, hasNoTeam, registration, isLeader, load, describe, standing, modeOf }: Season,
  scope: Scope,
) {
  /** Crystals that were paid for another game come back. */
  async function canPay(fee: number): Promise<boolean> {
    if (!fee) return true;
    try {
      await refreshCoins();
    } catch {
      return true; // the service decides
    }
    const { info } = registration.peek() ?? {};
    return balances.peek().amethyst + (info ? describe(info).fee : 0) >= fee;
  }
  function lacksCrystals(): false {
    showLocalizedToast('championship_reserve_fail_not_enough_fee');
    setScopedTimeout(scope, () => void openWallet({ currency: 'crystal' }), WALLET_AFTER_MS);
    return false;
  }

  async function signUp(game: Omit<Invitation, 'teamId'>, call: () => Promise<unknown>, confirm = confirmGame): Promise<boolean> {
    try {
      if (!(await canPay(game.fee))) return lacksCrystals();
      if (!(await confirm(game))) return false;
      await runWithLoading(call);
    } catch (error) {
      if (error instanceof ServiceError && error.reason === 'CUSTOM_ERROR_NOT_ENOUGH_MONEY') return lacksCrystals();
      logError('championship', 'join team fail, err:', error);
      await load();
      const mode = modeOf(game.gameId);
      if (error instanceof ServiceError && error.reason === 'CUSTOM_ERROR_GAME_MODE_LOCK') {
        if (mode) void showModeLocked(mode);
      } else showRequestError(error);
      return false;
    }
    showLocalizedToast('championship_reserve_success');
    await load();
    if (games.peek().some(({ id }) => id === game.gameId)) await remindOfGame(game);
    return true;
  }

  const mayFound = ({ roundIndex }: GameInfo): boolean => hasNoTeam.value && roundIndex === 1;

  /** Whether one can sign up for a game: alone, or for the next round with the team that has won. */
  function mayRegister(game: GameInfo): boolean {
    const { roundIndex, gameModeId } = game;
    if (hasNoTeam.value) return mayFound(game) && registration.value?.info?.id !== game.id;
    const { round, actions } = standing()!;
    const next = actions?.includes('next') ? round + 1 : actions?.includes('again') ? round : 0;
    return roundIndex === next && gameModeId === team.value?.gameModeId;
  }

  async function signUpFor(game: GameInfo, call: () => Promise<unknown>, confirm = confirmGame): Promise<boolean> {
    if (!hasNoTeam.peek() && !isLeader.peek()) {
      showLocalizedToast('championship_reserve_fail_not_team_leader');
      return false;
    }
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
      // Who has signed up already only decides with whom they play.
      async (asked) => (registration.peek()?.info?.id === game.id || (await confirmGame(asked))) && confirmTeam(),
    );

  /**
   * What a link tells of the game may be wrong: the schedule knows it, and the service whose team it is. Only later rounds
   * stand in nobody else's schedule; they cost nothing.
   */
  async function join({ teamId, ...told }: Invitation): Promise<boolean> {
    if (!schedule.peek()) await load(); // a link may be quicker than the schedule
    const listed = games.peek().find(({ id }) => id === told.gameId);
    const game = listed ? describe(listed) : { ...told, fee: 0 };
    try {
      const { status } = await unaryCall(ChampionService.method.getTeamInviteInfoV2, { teamId, gameId: told.gameId });
      if (status === InviteStatus.INVITE_STATUS_TEAM_LEADER_CONFIRM) {
        const hasMoved = await moveOver(teamId, true);
        await load();
        return hasMoved !== undefined;
      }
      const refusal = await refusalFor(status);
      if (refusal) {
        showLocalizedToast(refusal);
        return false;
      }
      const call = () => unaryCall(ChampionService.method.joinTeam, { teamId }, { once: true });
      // Who has signed up for this game has agreed to its time and its fee.
      const hasAgreed = status === InviteStatus.INVITE_STATUS_OK_REGISTERED;
      return await signUp(game, call, hasAgreed ? async () => true : confirmGame);
    } catch (error) {
      showRequestError(error);
      return false;
    }
  }

  return { mayRegister, mayFound, register, found, join };
}
