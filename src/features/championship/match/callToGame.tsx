import { useState } from 'preact/hooks';
import { subscribePush } from '#core/push';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { sessionScope } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { currentRoom, currentRoomId, openRoomByLink } from '#features/room';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import { showInTurn, showTwoButtonDialog } from '#ui/overlay';
import { showBanner } from '#ui/overlay/banner';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';

const SHOWN_MS = 10_000;
/** Who comes to the room so long after the match has begun doesn't come for it. */
const LATE_MS = 600_000;

/** Calls the person into the room of their team when its game begins soon. */
export function callToGames(scope: Scope): void {
  subscribePush(
    ChampionPushMessageSchema,
    ({ event }) => {
      if (event.case !== 'gameBegin') return;
      const { tempChannelId: roomId, seasonName, gameBeginTime } = event.value;
      remindOfId(roomId, gameBeginTime?.seconds ?? 0n);
      if (currentRoomId.peek() === roomId) return;
      const title = lookupMessage('championship_enter_room_dialog_description', { gameInfo: formatIgnoringPound(seasonName) });
      const answer = (enters: boolean) => {
        close();
        if (enters) void openRoomByLink(roomId, { channel_source: 58 });
      };
      const close = showBanner(() => <EnterRoomPrompt key={`team ${roomId}`} title={title} onResult={answer} />);
      const waiting = scope.child(`call into ${roomId}`);
      setScopedTimeout(waiting, waiting.end, SHOWN_MS);
      watch(waiting, () => {
        if (currentRoomId.value === roomId) close(); // they have found the way by themselves
      });
    },
    scope,
  );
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

/** Asks for ten seconds whether the person comes. */
function EnterRoomPrompt({ title, onResult }: { title: string; onResult: (enters: boolean) => void }) {
  const [until] = useState(() => Date.now() + SHOWN_MS);
  const seconds = useSecondsLeft(until, () => onResult(false));
  return (
    <div role="alertdialog" aria-label={title} class="flex flex-col gap-1 rounded-card bg-[#127386] p-3 text-white shadow-float">
      <p class="flex items-center gap-2 font-semibold text-sm">
        <Picture name="assets/championship/img_championship_trophy.webp" class="size-12 shrink-0" />
        {title}
      </p>
      <p class="flex items-center justify-end gap-2 font-semibold text-xs">
        <span class="tabular-nums">{lookupMessage('share_dialog_button_cd', { cd: seconds })}</span>
        <button type="button" class="pressable touch-target rounded-full bg-accent px-3 py-1 text-on-accent" onClick={() => onResult(true)}>
          {lookupMessage('championship_enter_room_dialog_enter_button')}
        </button>
      </p>
    </div>
  );
}
