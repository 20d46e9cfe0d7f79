import { timestampDate, timestampMs } from '@bufbuild/protobuf/wkt';
import { computed, signal } from '@preact/signals';
import { logError, logWarn } from '#core/log';
import { subscribePush, whenHeardAgain } from '#core/push';
import { ServiceError, unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { currentRoom, openRoomByLink } from '#features/room';
import { openShareSheet } from '#features/share';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { InviteStatus } from '#proto/champion/applications_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import type { GetScheduleV3Resp } from '#proto/champion/seasons_pb';
import { type GameInfo, type TeamMember, TeamStatus } from '#proto/champion/team_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { type Invitation, invitationCard, inviteRefusals, noteForming, summaryOf, writeInvitation } from './invitation';
import { showModeLocked } from './ModeLockedDialog';
import { describeOwnGame } from './ownGame';
import { remindOfGame } from './reminder';

const WALLET_AFTER_MS = 200;
const DAY_MS = 86_400_000;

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

/** The games of the season, and the team with which the person has signed up for one. */
export function createChampionship(scope: Scope) {
  const schedule = signal<GetScheduleV3Resp | undefined>(undefined);
  const failure = signal<unknown>(undefined);
  const modes = computed(() => schedule.value?.season?.mode ?? []);
  /** The person's team and how its game stands */
  const own = computed(() => schedule.value?.team);
  const team = computed(() => own.value?.team);
  const games = computed(() => modes.value.flatMap(({ game }) => game));
  /** For whom still has to find a team: the game for which they have signed up */
  const registration = computed(() => schedule.value?.registerInfo);
  const ownGame = computed(() => registration.value?.info ?? own.value?.lastGameRecord?.info);
  const isLeader = computed(() => team.value !== undefined && team.value.leaderId === currentUserId.value);
  const maxRound = computed(() => modes.value.find(({ id }) => id === team.value?.gameModeId)?.maxRound ?? 1);

  async function load(): Promise<boolean> {
    failure.value = undefined;
    try {
      schedule.value = await unaryCall(ChampionService.method.getScheduleV3, {}, { silent: true });
    } catch (error) {
      logWarn('championship', 'the schedule is not known', error);
      failure.value = error;
    }
    return !failure.value;
  }

  watch(scope, () => {
    const isFree =
      isLeader.value && team.value!.status === TeamStatus.TEAM_STATUS_PREPARE && team.value!.member.length < team.value!.capacity;
    if (schedule.value) noteForming(isFree ? timestampMs(ownGame.value!.forbidSignUp!) : 0);
  });

  // Others come into the team and leave it, and it is called into its room.
  subscribePush(ChampionPushMessageSchema, () => void load(), scope);
  whenHeardAgain(load, scope);

  /** The list changes when it is too late for one of its games. */
  watch(scope, () => {
    const ends = games.value.flatMap(({ forbidSignUp }) => (forbidSignUp ? timestampMs(forbidSignUp) - correctedNow() : []));
    const next = Math.min(...ends.filter((time) => time > 0), DAY_MS);
    return ends.length ? setScopedTimeout(scope, () => void load(), next) : undefined;
  });

  const describe = (game: GameInfo): Omit<Invitation, 'teamId'> => ({
    gameId: game.id,
    gameTime: timestampDate(game.beginTime!),
    gameMode: game.mode?.value ?? '',
    teamSize: game.teamSize?.value ?? '',
    fee: game.roundIndex > 1 ? 0 : (modes.value.find(({ id }) => id === game.gameModeId)?.fee?.fee ?? 0),
  });

  const modeOf = (gameId: string) => modes.peek().find(({ game }) => game.some(({ id }) => id === gameId));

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

  const hasNoTeam = () => !team.value || team.value.status === TeamStatus.TEAM_STATUS_DISBAND;
  const mayFound = ({ roundIndex }: GameInfo): boolean => hasNoTeam() && roundIndex === 1;

  /** Whether one can sign up for a game: alone, or for the next round with the team that has won. */
  function mayRegister(game: GameInfo): boolean {
    const { roundIndex, gameModeId } = game;
    if (hasNoTeam()) return mayFound(game) && registration.value?.info?.id !== game.id;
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

  async function quit() {
    const isOver = team.peek()?.status === TeamStatus.TEAM_STATUS_DISBAND;
    const sure =
      isOver ||
      (await showTwoButtonDialog({
        title: lookupMessage('champion_quit_dialog_title'),
        message: isLeader.peek() ? lookupMessage('champion_quit_dialog_content') : undefined,
        danger: true,
      }));
    if (!sure) return;
    try {
      await unaryCall(ChampionService.method.dismissTeam, {});
    } catch (error) {
      showRequestError(error);
    }
    await load();
  }

  /** The leader says that the team can begin. That is done where the team is: in its room, on a seat. */
  async function ready() {
    const channelId = team.peek()?.tempChannelId ?? 0n;
    const room = currentRoom.peek();
    if (room?.id !== channelId) {
      await openRoomByLink(channelId, { channel_source: 58 });
      return;
    }
    try {
      const free = room.seats.all.peek().find(({ micUid, micStatus }) => !micUid && micStatus !== MicStatus.LOCK);
      if (!room.seats.mine.peek() && free) await room.seats.take(free.micId);
      await unaryCall(ChampionService.method.tryTeamGameReady, { teamId: team.peek()?.id });
      showLocalizedToast('championship_team_ready_success');
    } catch (error) {
      showRequestError(error);
    }
    await load();
  }

  /** Finds players for the free places of the team. */
  async function automatch() {
    try {
      await unaryCall(ChampionService.method.matchGame, { gameId: ownGame.peek()?.id });
    } catch (error) {
      showRequestError(error);
    }
    await load();
  }

  /** The leader puts somebody out of the team. */
  async function remove({ uid, nickname }: Pick<TeamMember, 'uid' | 'nickname'>) {
    await showTwoButtonDialog({
      title: lookupMessage('champion_kick_dialog_title', { nickname }),
      message: lookupMessage('champion_kick_dialog_content'),
      danger: true,
      onConfirm: () => unaryCall(ChampionService.method.kickMember, { uid }),
    });
  }

  /** Invites friends, or others by a link, to the places that are left in the team. */
  async function invite() {
    if (!ownGame.value || !team.value) return;
    const invitation = { ...describe(ownGame.value), teamId: team.value.id };
    const link = `${location.origin}/#/championship?join_team=${encodeURIComponent(writeInvitation(invitation))}`;
    const text = lookupMessage('championship_share_im_content', { content: summaryOf(invitation) });
    const { member, capacity } = team.value;
    await openShareSheet({
      kind: 'team',
      link,
      text,
      members: member.map(({ uid }) => uid),
      capacity,
      card: invitationCard(team.value, ownGame.value),
    });
  }

  return {
    schedule,
    failure,
    modes,
    own,
    team,
    ownGame,
    registration,
    isLeader,
    maxRound,
    load,
    describe,
    mayRegister,
    mayFound,
    register,
    found,
    join,
    quit,
    remove,
    invite,
    ready,
    automatch,
  };
}

export type Championship = ReturnType<typeof createChampionship>;
