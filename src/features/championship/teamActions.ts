import { openPage, openPages } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentRoom, openRoomByLink } from '#features/room';
import { openShareSheet } from '#features/share';
import { lookupMessage } from '#l10n';
import { ChampionService } from '#proto/champion/champion_pb';
import { type TeamMember, TeamStatus } from '#proto/champion/team_pb';
import { showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { invitationCard, summaryOf, writeInvitation } from './joining/invitation';
import type { Season } from './season';

/** What the person can do with the team in which they are. */
export function createTeamActions({ own, team, ownGame, isLeader, load, describe }: Season) {
  /** Leaves the team for good. Tells whether they have. */
  async function quit(): Promise<boolean> {
    const isOver = team.peek()?.status === TeamStatus.TEAM_STATUS_DISBAND;
    const sure =
      isOver ||
      (await showTwoButtonDialog({
        title: lookupMessage('champion_quit_dialog_title'),
        message: isLeader.peek() ? lookupMessage('champion_quit_dialog_content') : undefined,
        danger: true,
      }));
    if (!sure) return false;
    const hasPrize = !isOver && own.peek()?.reward?.item.length;
    try {
      await unaryCall(ChampionService.method.dismissTeam, {});
    } catch (error) {
      showRequestError(error);
      await load();
      return false;
    }
    if (hasPrize) showLocalizedToast('champion_quit_success');
    await load();
    return true;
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
      const [free] = room.seats.free.peek();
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
    const isOut = await showTwoButtonDialog({
      title: lookupMessage('champion_kick_dialog_title', { nickname }),
      message: lookupMessage('champion_kick_dialog_content'),
      danger: true,
      onConfirm: () => unaryCall(ChampionService.method.kickMember, { uid }),
    });
    if (isOut) showLocalizedToast('champion_kick_user_success');
  }

  /** Invites friends, or others by a link, to the places that are left in the team. */
  async function invite() {
    if (!ownGame.value || !team.value) return;
    const { id, capacity } = team.value;
    const invitation = { ...describe(ownGame.value), teamId: id };
    const link = `${location.origin}/#/championship?join_team=${encodeURIComponent(writeInvitation(invitation))}`;
    const text = lookupMessage('championship_share_im_content', { content: summaryOf(invitation) });
    const members = () => team.value?.member.map(({ uid }) => uid) ?? [];
    const title = lookupMessage('my_champion_invite');
    const content = { kind: 'team', link, text, members, capacity, card: invitationCard(team.value, ownGame.value) } as const;
    const sheet = openShareSheet(content, { title, button: title });
    // Whoever moves over to a friend's team meanwhile has no more places to give away in this one.
    const stop = team.subscribe(
      (now) =>
        now?.id === id ||
        openPages
          .peek()
          .find(({ name }) => name === 'share_sheet')
          ?.close(),
    );
    await sheet.finally(stop);
  }

  /** The teams of a game. Who founds one there calls others into it. */
  async function showTeams(gameId: string) {
    const hasFounded = await openPage('competition/teamApply', { gameId });
    await load();
    if (hasFounded) await invite();
  }

  return { quit, ready, automatch, remove, invite, showTeams };
}
