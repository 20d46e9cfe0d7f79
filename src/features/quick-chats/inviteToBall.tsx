/*
 * Proposes the ball in a dialog that closes once the person accepts or declines. The reason given
 * by the caller selects the texts, the picture and the sample to try: quick chats for "guide", an
 * ID to copy for "recommend". Accepting goes through the same switch as the settings, while
 * declining changes nothing.
 */
import { useSignal } from '@preact/signals';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { switchBall } from './ball';
import { SampleChats } from './SampleChats';

/** Why the ball is proposed: for its quick chats, or for copying IDs */
export type Why = 'guide' | 'recommend';

/**
 * Both records are indexed by the reason, so a further reason needs an entry in each, besides its
 * own title and content messages.
 */
const pictures = { guide: 'assets/channel/img_float_ball_guide.webp', recommend: 'assets/channel/float_ball_recommend.webp' } as const;
const names = { guide: 'FloatBallGuideDialog', recommend: 'VoiceBallRecommendDialog' };

/** Shows what the ball does, to be tried at once, and switches it on for who wants it. */
export const inviteToBall = (room: Room, why: Why): Promise<void> =>
  showAppDialog((dialog) => <Invitation room={room} why={why} close={() => dialog.close()} />, {
    name: names[why],
    label: lookupMessage(`float_ball_${why}_dialog_title`),
  });

/**
 * Only the title, content, picture and sample differ; both buttons use the guide's texts for
 * either reason. Anything but "guide" gets the sample ID.
 */
const Invitation = ({ room, why, close }: { room: Room; why: Why; close: () => void }) => (
  <div class="flex max-h-[calc(100dvh-48px)] w-[calc(100cqw-80px)] max-w-90 flex-col gap-4 overflow-y-auto rounded-sheet bg-surface px-6 pt-8 pb-6 text-center">
    <h2 class="font-semibold text-base">{lookupMessage(`float_ball_${why}_dialog_title`)}</h2>
    <p class="text-ink-quiet text-sm">{lookupMessage(`float_ball_${why}_dialog_content`)}</p>
    <Picture name={pictures[why]} class="mx-auto h-32 w-full shrink-0 overflow-hidden rounded-card-small" />
    {why === 'guide' ? <SampleChats title="float_ball_guide_dialog_play_tips" /> : <SampleId />}
    <CapsuleButton
      look="dark"
      onPress={async () => {
        // Nothing is awaited before switchBall, because the floating window it may open needs a
        // tap that has just happened.
        close();
        // Turning on asks nothing further. The window opens only if the room has "outsideGame";
        // otherwise just the setting and the toast change.
        await switchBall(true, room);
      }}
    >
      {lookupMessage('float_ball_guide_dialog_positive')}
    </CapsuleButton>
    <button type="button" class="pressable touch-target text-ink-quiet text-sm" onClick={close}>
      {lookupMessage('float_ball_guide_dialog_negative')}
    </button>
  </div>
);

/** How an ID is copied from the ball. Nothing is copied here, so that what was copied before stays. */
function SampleId() {
  // Goes from false to true once and stays so until the dialog is opened again. The picture below
  // has this value as its key, so the change mounts a new element and the pop-in animation plays
  // for the check mark; further taps change nothing.
  const isCopied = useSignal(false);
  return (
    <button
      type="button"
      aria-label={lookupMessage('championship_copy_id')}
      class="pressable touch-target mx-auto flex items-center gap-2 rounded-full bg-fill px-4 py-2 font-semibold text-sm tabular-nums"
      onClick={() => {
        isCopied.value = true;
      }}
    >
      1234 5678
      <Picture
        key={String(isCopied.value)}
        name={isCopied.value ? 'assets/channel/ic_quick_chat_check.webp' : 'assets/channel/ic_16_copy.webp'}
        class="size-4 animate-pop-in text-accent"
      />
    </button>
  );
}
