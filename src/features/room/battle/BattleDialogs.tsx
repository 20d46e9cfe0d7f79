/*
 * Shows the two dialogs around a battle between rooms: the invitation beforehand and the result
 * afterwards. Both count down and close by themselves. The invitation ends in one answer, which
 * askToBattle turns into a request or a toast, or into nothing when a battle is already running.
 * The result sends nothing; it only shows the outcome as seen from this room.
 */
import { type ReadonlySignal, useSignalEffect } from '@preact/signals';
import { useMemo } from 'preact/hooks';
import { clockText } from '#core/clock';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { PkChannel, PkInfo } from '#proto/topic_channel/pk_pb';
import { runWithLoading, showAppDialog, showLocalizedToast, showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import type { Room } from '../room';
import { RoomRank } from './RoomRank';

/** Another room wants to play against this one: asks whoever looks after it, as long as the invitation holds. */
export async function askToBattle({ battle, scope }: Room, info: PkInfo, invitationId: bigint, endsAt: number): Promise<void> {
  // An invitation can arrive when its time is over or a battle has begun; then the person isn't
  // bothered at all.
  if (endsAt <= Date.now() || battle.running.peek()) return;
  const answer = await showAppDialog<Answer>(
    (dialog) => <Invitation info={info} until={endsAt} running={battle.running} onAnswer={(said) => dialog.close(said)} />,
    { name: 'PkGameInviteDialog', label: lookupMessage('channel_pk_game_invite_title'), dismissible: false, about: scope },
  );
  // Nothing is left to tell the service: either the dialog closed without an answer, or a battle
  // is running already.
  if (!answer || answer === 'answered') return;
  // Running out of time shows the same toast as a refusal, but no refusal is sent.
  if (answer === 'late') return showLocalizedToast('channel_pk_game_send_invite_refused');
  try {
    // Only a clear yes or no gets here. The toast for a refusal waits until the service has taken
    // it, so a failed one shows just the error.
    await runWithLoading<unknown>(() => (answer === 'yes' ? battle.accept(invitationId) : battle.refuse(invitationId)));
    if (answer === 'no') showLocalizedToast('channel_pk_game_send_invite_refused');
  } catch (error) {
    showRequestError(error);
  }
}

/** Somebody else who looks after the room may have answered before. */
type Answer = 'yes' | 'no' | 'late' | 'answered';

interface InvitationProps {
  info: PkInfo;
  until: number;
  running: ReadonlySignal<PkInfo | undefined>;
  onAnswer: (answer: Answer) => void;
}

function Invitation({ info: { fromChannel }, until, running, onAnswer }: InvitationProps) {
  // The countdown gives its answer through the same onAnswer as the buttons, so the caller has one
  // place to decide.
  const left = useSecondsLeft(until, () => onAnswer('late'));
  // Runs once on mount as well as on each change, so a battle that began between the check in
  // askToBattle and the drawing of the dialog closes it too.
  useSignalEffect(() => {
    if (running.value) onAnswer('answered');
  });
  // The inviting room may be absent from the message; the dialog then still opens, with id 0n and
  // no name.
  const { channelId = 0n, channelName = '' } = fromChannel ?? {};
  return (
    <div class="flex w-[calc(100cqw-80px)] flex-col items-center rounded-sheet border border-white/20 bg-[#2A0F45] px-6 py-8 text-white">
      <h2 class="font-semibold text-base">{lookupMessage('channel_pk_game_invite_title')}</h2>
      <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={88} class="mt-4 rounded-chip border-2 border-white/20" />
      <p dir="auto" class="mt-2 text-center text-sm text-white/80">
        {channelName}
      </p>
      <button
        type="button"
        class="pressable mt-8 h-12 w-full rounded-full border border-[#51FFF7] bg-linear-to-r from-[#FF18A3] to-[#1154FF] font-semibold tabular-nums"
        onClick={() => onAnswer('yes')}
      >
        {lookupMessage('channel_pk_game_invite_accept')} <bdi>({clockText(left)})</bdi>
      </button>
      <button type="button" class="pressable touch-target mt-3 text-sm text-white/80" onClick={() => onAnswer('no')}>
        {lookupMessage('channel_pk_game_invite_cannel')}
      </button>
    </div>
  );
}

/**
 * Keeps picture, words and colour of an outcome together; the Record type makes the compiler
 * refuse a missing one.
 */
const outcomes: Record<'win' | 'fail' | 'draw', { picture: PictureName; text: PlainMessageKey; card: string }> = {
  win: { picture: 'assets/channel/pk_game_result_win.png', text: 'cross_room_pk_victory', card: 'from-[#FFEFC5]' },
  fail: { picture: 'assets/channel/pk_game_result_fail.png', text: 'cross_room_pk_fail', card: 'from-[#C1C2D0]' },
  draw: { picture: 'assets/channel/pk_game_result_draw.png', text: 'cross_room_pk_draw', card: 'from-[#BDD0C4]' },
};

const SHOWN_MS = 10_000;

/** How the battle has ended for this room; closes by itself. 0 has won when nobody has. */
export const showBattleResult = (room: Room, winner: bigint, side?: PkChannel): Promise<void> =>
  showAppDialog((dialog) => <Result room={room} winner={winner} side={side} close={() => dialog.close()} />, {
    name: 'PkGameResultDialog',
    label: lookupMessage('in_channel_pk_result_screen_msg_title'),
  });

interface ResultProps {
  room: Room;
  winner: bigint;
  /** How this room has done */
  side?: PkChannel;
  /**
   * Called by the countdown and by the button alike.
   */
  close: () => void;
}

function Result({ room, winner, side, close }: ResultProps) {
  // The end is fixed once, on mount. Worked out at each drawing it would move on with the clock,
  // always ten seconds ahead, and the dialog wouldn't close by itself.
  const left = useSecondsLeft(
    useMemo(() => Date.now() + SHOWN_MS, []),
    close,
  );
  // For room 7n, a winner of 7n is a win and 9n a defeat. 0n counts as false and so means a draw,
  // which is why the room's own id is compared first.
  const { picture, text, card } = outcomes[winner === room.id ? 'win' : winner ? 'fail' : 'draw'];
  return (
    <div class="flex w-[calc(100cqw-80px)] flex-col items-center gap-6">
      <div class={`flex w-full flex-col items-center gap-2 rounded-sheet bg-linear-to-b to-white px-6 py-6 text-deep ${card}`}>
        <Picture name={picture} class="size-28" />
        <h2 class="font-extrabold text-2xl">{lookupMessage(text)}</h2>
        <AvatarImage uid={room.id} url={avatarUrl('channel', room.id, '')} size={72} class="rounded-card-small" />
        <span dir="auto" class="text-center text-sm">
          {room.info.name.value}
        </span>
        {side?.pkRankInfo && (
          <span class="flex items-center gap-2 text-sm">
            <RoomRank rank={side.pkRankInfo} />
            {side.pkRankSettlement && (
              <b dir="ltr" class="rounded-full bg-gold px-2 text-on-gold">
                +{side.pkRankSettlement.addStar}
              </b>
            )}
          </span>
        )}
      </div>
      <button type="button" class="pressable h-11 rounded-full bg-white/20 px-6 text-white tabular-nums" onClick={close}>
        {lookupMessage('close')} ({left})
      </button>
    </div>
  );
}
