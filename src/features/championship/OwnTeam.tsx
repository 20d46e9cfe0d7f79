/*
 * Draws the person's team from two sources: the team and game records handed in, and the standing
 * that the championship object derives. The team's status and the standing decide together which
 * parts appear, such as free places, applicants, opponents, the prize and the buttons. Actions go
 * back through the championship object, or open a chat, a profile or the room. It keeps no state
 * besides the countdown.
 */
import { timestampDate } from '@bufbuild/protobuf/wkt';
import { longClockText } from '#core/clock';
import { openPage } from '#core/pages';
import { onThisClock } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { toChatByUid } from '#features/chat';
import { openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { type TeamInfo, type TeamMember, TeamStatus, type UserTeamInfo } from '#proto/champion/team_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import type { Championship } from './championship';
import { GameTime } from './GameTime';
import { Applicants } from './joining/Applicants';
import { LeaderButton } from './match/LeaderButton';
import { MeetOpponents } from './match/Opponents';
import { opponentsOf } from './ownGame';
import { EmptyPlace, FreePlace, NewcomerPoints, Player } from './Player';
import { Outcome } from './results/Outcome';

/**
 * The page hands in own and its team together and draws this only while there is a team, so team
 * needs no check here.
 */
interface Props {
  own: UserTeamInfo;
  team: TeamInfo;
  championship: Championship;
  /** Shows the games for which the team can sign up next. */
  showGames: () => void;
}

/** The person's team: how its game stands, who plays, what they have won, and what comes next. */
export function OwnTeam({ own, team, championship, showGames }: Props) {
  // isLeader is a signal and is read while drawing, so the leader's controls come and go with it.
  const { isLeader, standing, quit, remove, invite, showTeams } = championship;
  // Counts on a standing being there whenever the person has a team. Drawing this without one
  // would throw at the first use of game.
  const game = standing()!;
  // The end is converted by onThisClock before it is counted down here. Without an end the 0
  // leaves no seconds, and the countdown is not drawn.
  const secondsLeft = useSecondsLeft(game.until ? onThisClock(game.until) : 0);
  // A disbanded team is still shown, so that its result can be seen. Its newcomer points and the
  // way to its room are gone, and the button to quit reads as one to close.
  const isOver = team.status === TeamStatus.TEAM_STATUS_DISBAND;
  // Only in this status are open places drawn, and only then can the leader remove somebody or see
  // applicants.
  const isPreparing = team.status === TeamStatus.TEAM_STATUS_PREPARE;
  // A disbanded team can be left whatever else holds. Otherwise neither a running game nor a
  // search for opponents may be under way: a preparing team may quit, but not while isMatching is
  // set.
  const mayQuit = isOver || (team.status !== TeamStatus.TEAM_STATUS_PLAYING && !game.isMatching);
  // Without opponents the whole row with its picture is left out.
  const opponents = opponentsOf(own);
  // Only the first item of the reward is shown. A missing reward becomes an empty list, so prize
  // is undefined and its line is not drawn.
  const [prize] = own.reward?.item ?? [];

  // Unless the game is waiting, the header needs the last game record with its info and begin
  // time, and drawing throws without them. Members can be removed by the leader in round 1 only,
  // and never the leader. With a capacity of 5 and 3 members, two places follow: buttons to invite
  // for the leader, plain places for the others.
  return (
    <section aria-label={lookupMessage('my_champion_title')} class="flex flex-col gap-3 rounded-card bg-[#1DC6E8]/20 p-4">
      <header class="flex flex-wrap items-center gap-x-2 gap-y-1 font-semibold text-gold text-sm">
        <Picture name="assets/championship/ic_date_gold.webp" class="size-4" />
        {game.isWaiting ? (
          lookupMessage('my_champion_game_name_waiting_register')
        ) : (
          <span>
            <GameTime at={timestampDate(own.lastGameRecord!.info!.beginTime!)} /> {lookupMessage('championship_round')} {game.round}
          </span>
        )}
        <Outcome result={own.lastGameResult} />
        {team.freshmanExtraRp !== undefined && !isOver && <NewcomerPoints points={team.freshmanExtraRp} />}
        {game.badge && <span class="font-normal text-white/50 text-xs">{lookupMessage(game.badge)}</span>}
        {secondsLeft > 0 && <span class="ms-auto text-accent-bright tabular-nums">{longClockText(secondsLeft)}</span>}
      </header>
      <p class="flex gap-1.5 text-white/80 text-xs">
        <Picture name="assets/championship/ic_detail.webp" class="size-4 shrink-0" />
        {game.text}
      </p>
      <ul class="flex items-start gap-2.5">
        {team.member.map((member) => (
          <Player
            key={member.uid}
            player={member}
            onOpen={() => openPlayer(member, game.isFull)}
            onRemove={
              isLeader.value && isPreparing && game.round === 1 && member.uid !== team.leaderId ? () => void remove(member) : undefined
            }
          />
        ))}
        {isPreparing &&
          Array.from({ length: Math.max(0, team.capacity - team.member.length) }, (_, index) =>
            isLeader.value ? <FreePlace key={index} onInvite={invite} /> : <EmptyPlace key={index} />,
          )}
      </ul>
      {isLeader.value && isPreparing && !game.isFull && (
        <Applicants since={own} onOthers={() => showTeams(own.lastGameRecord?.info?.id ?? '')} />
      )}
      {opponents.length > 0 && (
        <div class="flex items-start gap-2">
          <Picture name="assets/championship/img_vs.webp" class="size-8 shrink-0 self-center" />
          <ul class="flex gap-1">
            {opponents.map((player) => (
              <Player key={player.uid} player={player} isOpponent onOpen={() => void openPage('myHome', { uid: player.uid })} />
            ))}
          </ul>
        </div>
      )}
      <MeetOpponents own={own} />
      {prize && (
        <p class="flex items-center gap-1 rounded-chip bg-white/5 px-3 py-2 text-xs">
          {lookupMessage('my_champion_my_jackpot')}
          <button
            type="button"
            aria-label={lookupMessage('champion_reward_page_details')}
            class="touch-target me-auto"
            onClick={({ currentTarget }) => showAnchoredPopup(currentTarget, lookupMessage('my_champion_my_jackpot_float_hint'))}
          >
            <Picture name="assets/common/ic_question_light.webp" class="size-4" />
          </button>
          <NetworkImageView address={prize.imageUrl} class="size-4" />
          <b class="font-semibold tabular-nums">{prize.num?.value}</b>
        </p>
      )}
      <div class="flex flex-wrap gap-3">
        {mayQuit && (
          <CapsuleButton look="quiet" size="medium" class="flex-1 text-sm!" onPress={quit}>
            {lookupMessage(isOver ? 'close' : 'my_champion_quit')}
          </CapsuleButton>
        )}
        {team.tempChannelId > 0n && !isOver && (
          <CapsuleButton
            look="quiet"
            size="medium"
            class="flex-1 text-sm!"
            onPress={() => openRoomByLink(team.tempChannelId, { channel_source: 58 })}
          >
            {lookupMessage('championship_enter_room_dialog_enter_button')}
          </CapsuleButton>
        )}
        {isLeader.value && <LeaderButton game={game} championship={championship} showGames={showGames} />}
      </div>
    </section>
  );
}

/** Teammates who play together have something to say to each other. */
function openPlayer({ uid, nickname: name }: TeamMember, isFull: boolean): void {
  // Pressing one's own picture does nothing. This also keeps a full team from opening a chat with
  // oneself.
  if (uid === currentUserId.peek()) return;
  // isFull comes from the standing. Until the team is complete, a press leads to the profile
  // instead of a chat.
  if (isFull) void toChatByUid(uid, { name });
  else void openPage('myHome', { uid, name });
}
