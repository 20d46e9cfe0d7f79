import { timestampMs } from '@bufbuild/protobuf/wkt';
import { untracked } from '@preact/signals';
import { useState } from 'preact/hooks';
import { logInfo } from '#core/log';
import { openPage } from '#core/pages';
import { isPushConnected, subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { correctedNow, onThisClock } from '#core/serverClock';
import { currentUserId, sessionScope } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { currentRoom, currentRoomId, openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { ChampionService } from '#proto/champion/champion_pb';
import { TeamGameStatus } from '#proto/champion/enums_pb';
import { type ChampionPushMessage, ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import { showInTurn, showTwoButtonDialog } from '#ui/overlay';
import { showNotice } from '#ui/overlay/banner';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';

const SHOWN_MS = 10_000;
/** Who has missed the call hears it again, until the game begins. */
const AGAIN_MS = 90_000;
/** Who comes to the room so long after the match has begun doesn't come for it. */
const LATE_MS = 600_000;

/** Whether somebody still plays in the team that meets in this room, as far as this news says */
function isStillWanted({ event }: ChampionPushMessage, roomId: bigint): boolean {
  if (event.case === 'userTeamUpdate') {
    const { tempChannelId, member = [] } = event.value.userTeamInfo?.team ?? {};
    return tempChannelId === roomId && member.some(({ uid }) => uid === currentUserId.peek());
  }
  return event.case !== 'userTeamDismiss' && event.case !== 'userKicked';
}

/** Asks whether the person comes, now and again, as long as their team waits for them in this room. */
function callInto(roomId: bigint, title: string, beginsAt: number, scope: Scope): void {
  const waiting = scope.child(`call into ${roomId}`);
  let question = waiting.child('no question');
  const answer = (way?: 'room' | 'tournament') => {
    question.end();
    if (way) waiting.end();
    if (way === 'room') void openRoomByLink(roomId, { channel_source: 58 });
    if (way === 'tournament') void openPage('championship');
  };
  function ask() {
    question = waiting.child('question');
    const draw = () => <EnterRoomPrompt key={`team ${roomId}`} title={title} onAnswer={answer} />;
    void showNotice(draw, { kind: 'request', ms: SHOWN_MS, about: question });
    if (Date.now() + AGAIN_MS < beginsAt) setScopedTimeout(waiting, ask, AGAIN_MS);
    else setScopedTimeout(waiting, waiting.end, SHOWN_MS);
  }
  ask();
  subscribePush(ChampionPushMessageSchema, (push) => isStillWanted(push, roomId) || waiting.end(), waiting);
  watch(waiting, () => {
    if (currentRoomId.value === roomId) queueMicrotask(waiting.end); // they have found the way by themselves
  });
}

/** Calls the person into the room of their team when its game begins soon, also if they open the app only after the others were called. */
export function callToGames(scope: Scope): void {
  let called = '';
  function call(roomId: bigint, game: string, match: bigint) {
    const id = `${roomId} ${match}`;
    if (called === id) return;
    called = id;
    remindOfId(roomId, match);
    if (currentRoomId.peek() === roomId) return;
    const title = lookupMessage('championship_enter_room_dialog_description', { gameInfo: game });
    callInto(roomId, title, onThisClock(Number(match) * 1000), sessionScope());
  }
  async function callLate() {
    const { signal } = sessionScope();
    const { team, gameRecord, gameStatus } = await unaryCall(ChampionService.method.getUserGameStatus, {}, { silent: true, signal });
    const { beginTime, teamSize, mode } = gameRecord?.info ?? {};
    if (gameStatus !== TeamGameStatus.TEAM_GAME_STATUS_PREPARE || !team?.tempChannelId || !beginTime) return;
    if (timestampMs(beginTime) > correctedNow()) call(team.tempChannelId, `${teamSize?.value} ${mode?.value}`, beginTime.seconds);
  }
  subscribePush(
    ChampionPushMessageSchema,
    ({ event }) => {
      if (event.case !== 'gameBegin') return;
      const { tempChannelId, seasonName, gameBeginTime } = event.value;
      call(tempChannelId, formatIgnoringPound(seasonName), gameBeginTime?.seconds ?? 0n);
    },
    scope,
  );
  watch(scope, () => {
    if (!currentUserId.value) called = ''; // who signs in again is called again
    if (!isPushConnected.value || !currentUserId.value) return;
    // Most people are in no team, and are told so.
    untracked(() => void callLate().catch((error) => logInfo('championship', `no team waits: ${error}`)));
  });
}

/** Who has told their ID before is found by it: it stands on their game card. */
async function isFoundInGame(): Promise<boolean> {
  const [{ gameIdOfCard }, { myGameCard }] = await Promise.all([
    import('#features/profile/gameCards/gameCard'),
    import('#features/profile/strength/strengthCheck'),
  ]);
  const card = myGameCard.peek();
  return Boolean(card && gameIdOfCard(card));
}

/** The others have to find one in the game: whoever comes to the team's room for a match is asked for their ID there, once. */
export function remindOfId(roomId: bigint, match: bigint): void {
  const leftMs = onThisClock(Number(match) * 1000) + LATE_MS - Date.now();
  if (leftMs <= 0) return;
  const mark = createNewMark(`championship_send_game_id_reminded_${match}`);
  const isThere = () => currentRoomId.peek() === roomId && mark.isDue();
  async function remind() {
    mark.clear();
    if (await isFoundInGame()) return;
    const message = lookupMessage('team_game_game_id_championship_hint');
    const isWilling = await showTwoButtonDialog({ message, confirmLabel: lookupMessage('championship_remind_message_button') });
    const room = currentRoom.peek();
    if (isWilling && room) await (await import('#features/room/gameBar/tellCode')).tellCode(room, 'identity');
  }
  const looking = sessionScope().child(`match ${match}`);
  setScopedTimeout(looking, looking.end, leftMs);
  watch(looking, () => {
    if (currentRoomId.value !== roomId) return;
    queueMicrotask(looking.end);
    void showInTurn(remind, { kind: 'news', when: isThere });
  });
}

/** Asks for ten seconds whether the person comes. What it says leads to the tournament, where the team can be looked at first. */
function EnterRoomPrompt({ title, onAnswer }: { title: string; onAnswer: (way?: 'room' | 'tournament') => void }) {
  const [until] = useState(() => Date.now() + SHOWN_MS);
  const seconds = useSecondsLeft(until, onAnswer);
  return (
    <div role="alertdialog" aria-label={title} class="flex flex-col gap-1 rounded-card bg-[#127386] p-3 text-white shadow-float">
      <button
        type="button"
        class="pressable flex items-center gap-2 text-start font-semibold text-sm"
        onClick={() => onAnswer('tournament')}
      >
        <Picture name="assets/championship/img_championship_trophy.webp" class="size-12 shrink-0" />
        {title}
      </button>
      <p class="flex items-center justify-end gap-2 font-semibold text-xs">
        <span class="tabular-nums">{lookupMessage('share_dialog_button_cd', { cd: seconds })}</span>
        <button
          type="button"
          class="pressable touch-target rounded-full bg-accent px-3 py-1 text-on-accent"
          onClick={() => onAnswer('room')}
        >
          {lookupMessage('championship_enter_room_dialog_enter_button')}
        </button>
      </p>
    </div>
  );
}
