/*
 * Turns the service's record of a team's latest game into what a screen can show: a text, times,
 * flags, an optional badge and the actions open to the leader. The state picks a branch of one
 * switch, and a shared helper adds the round, the times and the flags to what that branch
 * supplies. No clock is read and nothing is stored, so the caller passes the moment and has to ask
 * again as time moves on, because two of the branches change at a fixed distance from the start.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { TeamGameResult as Result, TeamGameStatus as State } from '#proto/champion/enums_pb';
import type { TeamMember, UserTeamInfo } from '#proto/champion/team_pb';

const MINUTE_MS = 60_000;
/**
 * From this long before the start, a team with free places is offered automatch instead of
 * invitations: for a game at 20:00, from 19:50 on.
 */
const AUTOMATCH_BEFORE_MS = 10 * MINUTE_MS;
const REPORTS_AFTER_MS = 10 * MINUTE_MS;

/** What the leader of a team can do for it right now */
export type LeaderAction = 'invite' | 'automatch' | 'ready' | 'report' | 'next' | 'again';

interface Reader {
  /**
   * Changes only the wording while a result is awaited. The actions come back the same for every
   * member, so they don't tell whether this reader may use them.
   */
  isLeader: boolean;
  /** Sat in the team's room in time, when the others didn't */
  hasCome: boolean;
  /** Crystals that everybody has paid for this game */
  fee: number;
  /** The last round of its mode */
  maxRound: number;
}

/** Who has come reads what they have got back. */
function notReadyText(round: number, { hasCome, fee }: Reader): PlainMessageKey {
  // From round two on the fee plays no part. In a first round without a fee, who has come reads
  // the same text as who hasn't.
  if (hasCome && round > 1) return 'champion_announcement_other_member_not_ready';
  return hasCome && fee ? 'champion_announcement_other_member_not_ready_first_round' : 'champion_announcement_member_not_ready';
}

/** How the game of a team stands at a moment of the service's time: what its members read, and what the leader can do. */
export function describeOwnGame(
  { team, lastGameRecord, lastGameResult: result, lastGameStatus: state }: UserTeamInfo,
  reader: Reader,
  now: number,
) {
  const { info, reportDeadline, compensationAmethyst } = lastGameRecord ?? {};
  const begins = info?.beginTime ? timestampMs(info.beginTime) : 0;
  const opens = info?.readyTime ? timestampMs(info.readyTime) : begins;
  // A round of 0 becomes 1 too, which ?? would let through.
  const round = info?.roundIndex || 1;
  const isFull = team !== undefined && team.member.length >= team.capacity;

  // The extras are spread last and are absent when a branch doesn't give them, so until, actions
  // and badge may be undefined in the result.
  const told = (text: string, more: { until?: number; actions?: LeaderAction[]; badge?: PlainMessageKey } = {}) => ({
    text,
    round,
    isFull,
    begins,
    opens,
    isMatching: state === State.TEAM_GAME_STATUS_MATCHING,
    isWaiting: state === State.TEAM_GAME_STATUS_MATCHING_FAILED,
    ...more,
  });

  switch (state) {
    case State.TEAM_GAME_STATUS_PREPARE: {
      const isNear = now >= begins - AUTOMATCH_BEFORE_MS;
      // A full team can get ready at any time; how near the start is matters only while places are
      // free.
      const actions: LeaderAction[] = isFull ? ['ready'] : isNear ? ['automatch'] : ['invite'];
      const text = lookupMessage(isFull ? 'champion_announcement_reserved_full_member' : 'champion_announcement_reserved');
      return told(text, { until: begins, actions });
    }
    case State.TEAM_GAME_STATUS_MATCHING:
      return told(lookupMessage('champion_announcement_matching'));
    case State.TEAM_GAME_STATUS_PLAYING: {
      if (now < begins + REPORTS_AFTER_MS)
        return told(lookupMessage('champion_announcement_playing'), { until: begins + REPORTS_AFTER_MS });
      // Reached from 20:10 on for a start at 20:00. The moment to count to is now the deadline for
      // the report, or 0 when the record has none.
      const until = reportDeadline ? timestampMs(reportDeadline) : 0;
      const text = reader.isLeader ? 'champion_announcement_waiting_for_result' : 'champion_announcement_waiting_for_result_member';
      return told(lookupMessage(text), { until, actions: ['report'] });
    }
    case State.TEAM_GAME_STATUS_WAITING_JUDGE:
      return told(lookupMessage('champion_announcement_waiting_judge'));
    case State.TEAM_GAME_STATUS_MATCHING_FAILED: {
      // There was an opponent, but no result that holds.
      if (result === Result.TEAM_GAME_RESULT_OTHER)
        return told(lookupMessage('championship_no_winner'), { actions: ['again'], badge: 'champion_game_result_end' });
      const badge = 'champion_game_result_match_failed';
      const text = compensationAmethyst
        ? lookupMessage('champion_announcement_matching_failed', { num: compensationAmethyst })
        : lookupMessage(badge);
      return told(text, { actions: ['again'], badge });
    }
    case State.TEAM_GAME_STATUS_FINISH_NORMAL:
      if (result === Result.TEAM_GAME_RESULT_LOSE) return told(lookupMessage('champion_announcement_result_lose'));
      // Whatever isn't a defeat is treated as a win here. After round 2 of 3 the text names round
      // 3 and the next round is offered; after round 3 no action is left.
      return round < reader.maxRound
        ? told(lookupMessage('champion_announcement_result_win', { round: round + 1 }), { actions: ['next'] })
        : told(lookupMessage('champion_announcement_win_last_round'));
    case State.TEAM_GAME_STATUS_NOT_READY:
      return told(lookupMessage(notReadyText(round, reader)), { badge: 'champion_game_result_no_ready' });
    case State.TEAM_GAME_STATUS_NOT_ENOUGH_MEMBER:
      return told(lookupMessage('champion_announcement_member_not_enough'), { badge: 'champion_game_result_end' });
    default:
      // Also taken when there is no state at all: the text is empty and only the badge says that
      // the game is over.
      return told('', { badge: 'champion_game_result_end' });
  }
}
export type OwnGame = ReturnType<typeof describeOwnGame>;

/** The other team of the latest game */
export const opponentsOf = ({ team, lastGameRecord }: UserTeamInfo): readonly TeamMember[] =>
  lastGameRecord?.team.find(({ id }) => id !== team?.id)?.member ?? [];
