/*
 * Draws the strip in a team's room that shows the state of its game, both sides and what the
 * leader may do, and posts each new state once as a message in the room's chat. A scope made for
 * each room owns the championship model, the watcher and the timer, and ends when the room changes
 * or the strip goes away. Rendering reads the signals of the model directly, so a change of the
 * team draws the strip anew, while effects and timers peek at them and take the value of that
 * moment. What has been posted is kept outside the component and so outlives it.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { useComputed } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { longClockText } from '#core/clock';
import { openPage } from '#core/pages';
import { createScope, type Scope, setScopedTimeout, watch } from '#core/scope';
import { correctedNow, onThisClock } from '#core/serverClock';
import { openUserCard } from '#features/room/card/openUserCard';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { TeamGameResult as Result, TeamGameStatus as State } from '#proto/champion/enums_pb';
import type { UserTeamInfo } from '#proto/champion/team_pb';
import { leaveInPeaceWhile } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { type Championship, createChampionship } from '../championship';
import { dayTimeText } from '../GameTime';
import { showGuide } from '../guide';
import { opponentsOf } from '../ownGame';
import { remindOfId } from './callToGame';
import { LeaderButton } from './LeaderButton';
import { MeetOpponents } from './Opponents';
import { TeamFaces } from './TeamFaces';

/** What the chat of the team's room tells of its game; `standing` is how that stands, in a sentence. */
function noticeOf(
  { lastGameStatus, lastGameResult, lastGameRecord }: UserTeamInfo,
  standing: string,
): { text: string; hasGuide: boolean } | undefined {
  // Without a record, `info` is undefined and the compensation 0, so the cases below need no check
  // of their own.
  const { info, compensationAmethyst = 0 } = lastGameRecord ?? {};
  switch (lastGameStatus) {
    case State.TEAM_GAME_STATUS_PREPARE: {
      // A missing begin time leaves the time out of the sentence instead of formatting an invalid
      // date. The round uses `||`, so that 0 becomes 1 as well as undefined.
      const time = info?.beginTime ? dayTimeText(new Date(timestampMs(info.beginTime))) : '';
      return { text: lookupMessage('championship_channel_screen_booking', { time, seasonRound: info?.roundIndex || 1 }), hasGuide: true };
    }
    case State.TEAM_GAME_STATUS_NOT_READY:
    case State.TEAM_GAME_STATUS_NOT_ENOUGH_MEMBER:
      return { text: standing, hasGuide: false };
    case State.TEAM_GAME_STATUS_PLAYING:
      return { text: lookupMessage('championship_channel_join'), hasGuide: true };
    case State.TEAM_GAME_STATUS_MATCHING_FAILED:
      // This has to come before the compensation: a game with this result tells its standing even
      // if amethysts are set in the record.
      if (lastGameResult === Result.TEAM_GAME_RESULT_OTHER) return { text: standing, hasGuide: false }; // played, without a winner
      return compensationAmethyst
        ? { text: lookupMessage('championship_channel_match_fail_app', { amethyst: compensationAmethyst }), hasGuide: false }
        : { text: lookupMessage('champion_game_result_match_failed'), hasGuide: false };
    // Any other status, also a missing one, has nothing to tell, and the caller then posts no
    // message.
    default:
      return undefined;
  }
}

/**
 * How long after the strip has appeared the absent teammates are named.
 */
const MISSED_MS = 60_000;
/**
 * How long a game that is being played still counts as near, from the moment of the match: one
 * matched at 12:00:00 does so until just before 12:00:20.
 */
const FOUND_MS = 20_000;

/** Until somebody has seen against whom they play, nothing is offered to them. */
function isMatchNear({ lastGameStatus: state, lastGameRecord }: UserTeamInfo): boolean {
  if (state === State.TEAM_GAME_STATUS_PLAYING) {
    const { matchTime } = lastGameRecord ?? {};
    // The match time is the server's, so it is compared with the corrected time and not with
    // `Date.now()`. Without a match time the game doesn't count as near.
    return matchTime !== undefined && correctedNow() < timestampMs(matchTime) + FOUND_MS;
  }
  return state === State.TEAM_GAME_STATUS_PREPARE || state === State.TEAM_GAME_STATUS_MATCHING;
}

/** What the chat of a room has been told already of each game: whoever comes back to its page doesn't read it again. */
const told = new WeakMap<Room, Set<string>>();
function isNews(room: Room, text: string): boolean {
  // The set belongs to the room object, so it can be collected together with it, and another
  // object for the same room starts with nothing told.
  const before = told.get(room) ?? new Set();
  told.set(room, before);
  // Asking also records: the first call with a text gives true, the next one with the same text
  // false. `add` returns the set, which is truthy. So this belongs last in a condition, after
  // everything else that could stop the message.
  return !before.has(text) && Boolean(before.add(text));
}

/** Before the game, the team's chat tells once who is still away. */
function tellWhoIsMissing(scope: Scope, { own }: Championship, room: Room): void {
  const tell = () => {
    const { team, lastGameStatus, lastGameRecord } = own.peek() ?? {};
    // Checked when the timer fires, not when it is set: within that minute the game may have
    // begun, or the team may have been given another room. No team at all ends here too.
    if (lastGameStatus !== State.TEAM_GAME_STATUS_PREPARE || team?.tempChannelId !== room.id) return;
    // Being here means having a seat: the members are compared with the users on the seats.
    const here = new Set(room.seats.all.peek().map(({ micUid }) => micUid));
    // The key holds both the game and the player, so the same teammate can be named again before
    // another game, but not twice for this one.
    for (const { uid, nickname } of team.member)
      if (!here.has(uid) && isNews(room, `${lastGameRecord?.id} without ${uid}`)) room.chat.notice({ about: 'teammateAbsent', nickname });
  };
  setScopedTimeout(scope, tell, MISSED_MS);
}

/** In the room of a tournament team: how its game stands, against whom, and what its leader can do. */
export default function MatchStrip({ room }: { room: Room }) {
  // Made while rendering, because the model below needs it for the first draw already. The cleanup
  // of the first effect ends it.
  const scope = useMemo(() => createScope('match strip'), [room]);
  const championship = useMemo(() => createChampionship(scope), [room]);
  const { own, isLeader, standing } = championship;
  // Computed, so that the watcher below runs again only when the status itself changes, not on
  // every update of the team.
  const state = useComputed(() => own.value?.lastGameStatus);
  useEffect(() => {
    void championship.load();
    watch(scope, () => {
      if (!state.value) return;
      // Put off until the watcher has returned, so that signals read while the message is made
      // don't become its dependencies. Otherwise the watcher would run for changes other than that
      // of the status.
      queueMicrotask(() => {
        const notice = own.peek() && noticeOf(own.peek()!, standing()?.text ?? '');
        // The id of the game is part of the key: the same sentence is posted again for the next
        // game, but not when the page is opened a second time during this one.
        if (notice && isNews(room, `${own.peek()?.lastGameRecord?.id} ${notice.text}`))
          room.chat.add({ content: { case: 'championship', value: notice } });
      });
    });
    return () => scope.end();
  }, [room]);
  useEffect(() => tellWhoIsMissing(scope, championship, room), [room]);
  // As long as no team has been loaded the condition holds as well, so the quiet begins before the
  // first answer has come.
  useEffect(() => leaveInPeaceWhile(() => !own.peek() || isMatchNear(own.peek()!), scope, ['offer']), [room]);

  // Undefined until the team is known. Then neither comparison below holds, and nothing is drawn.
  const meetsIn = own.value?.team?.tempChannelId;
  // Who stays for the next round sees when that is, before the team is called together again.
  const isHere = meetsIn === room.id || meetsIn === 0n;
  // Stricter than `isHere`: a team that has no room yet (0n) is shown, but nobody is reminded for
  // it.
  const isNear = meetsIn === room.id && own.value?.lastGameStatus === State.TEAM_GAME_STATUS_PREPARE;
  useEffect(() => {
    // The call may have come before the app could hear it.
    const begins = own.peek()?.lastGameRecord?.info?.beginTime;
    // A push may have led to the same call before. The mark that `remindOfId` keeps for each
    // match, here the begin in seconds, stops a second question.
    if (isNear && begins) remindOfId(room.id, begins.seconds);
  }, [room, isNear]);
  const game = isHere ? standing() : undefined;
  // Hooks have to run in the same order on each render, so this stands above the early return and
  // counts from 0 when there is no end to wait for.
  const secondsLeft = useSecondsLeft(game?.until ? onThisClock(game.until) : 0);
  /** The team plays its next game as soon as it can. */
  const signUpNext = () => {
    // Takes the first game open to registration, in the order of the modes and of the games within
    // each. If there is none, the tournament page opens instead.
    const next = championship.modes.peek().flatMap((mode) => mode.game.filter(championship.mayRegister))[0];
    return next ? championship.register(next) : openPage('championship');
  };
  if (!game || !own.value) return null;
  const opponents = opponentsOf(own.value);
  const played = championship.ownGame.value;
  return (
    <section
      aria-label={lookupMessage('championship_entrance_v2_title')}
      class="mx-4 mb-1 flex shrink-0 flex-col gap-2 rounded-card-small bg-[#1DC6E8]/20 p-3"
    >
      <p class="flex items-start gap-2 text-white/80 text-xs">
        <span class="line-clamp-4 min-w-0 flex-1">
          {game.text}{' '}
          {own.value.lastGameStatus === State.TEAM_GAME_STATUS_PLAYING && (
            <button
              type="button"
              class="pressable touch-target font-bold text-accent-bright"
              onClick={() => void showGuide([played?.teamSize?.value, played?.mode?.value].filter(Boolean).join(' ') || undefined)}
            >
              {lookupMessage('champion_announcement_playing_guide')}
            </button>
          )}
        </span>
        {secondsLeft > 0 && <span class="font-semibold text-accent-bright tabular-nums">{longClockText(secondsLeft)}</span>}
      </p>
      <div class="flex items-start gap-2">
        <TeamFaces members={own.value.team?.member ?? []} onTap={(uid) => openUserCard(room, uid)} />
        {(game.isMatching || opponents.length > 0) && (
          <>
            <Picture name="assets/championship/img_vs.webp" class="size-7 shrink-0" />
            {game.isMatching ? (
              <span class="flex flex-1 justify-end gap-1">
                {own.value.team?.member.map(({ uid }) => (
                  <Picture key={uid} name="assets/championship/ic_champion_avatar_game_holder.webp" class="size-6" />
                ))}
              </span>
            ) : (
              <TeamFaces members={opponents} isOpponent onTap={(uid) => openUserCard(room, uid)} />
            )}
          </>
        )}
      </div>
      <MeetOpponents own={own.value} />
      {championship.hasNoTeam.value ? (
        <CapsuleButton size="medium" class="px-3! text-sm!" onPress={() => void openPage('championship')}>
          {lookupMessage('championship_channel_register')}
        </CapsuleButton>
      ) : (
        isLeader.value && (
          <div class="flex empty:hidden">
            <LeaderButton game={game} championship={championship} showGames={signUpNext} />
          </div>
        )
      )}
    </section>
  );
}
