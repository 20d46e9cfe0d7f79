/*
 * Shows the crystals somebody has won and, if they leave the box ticked, opens the page for
 * writing a post about it. showPrize adds the once-only rule and the queue around congratulate,
 * which can also be called directly and then opens its dialog at once, without a mark. The state
 * of the checkbox comes back as the dialog's result and decides whether the page is opened.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import type { NewMark } from '#core/store/newMark';
import { lookupMessage } from '#l10n';
import type { BBPointShareGuide } from '#proto/champion/notices_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/** Congratulates somebody once on crystals that they have won, and helps them to tell others. */
export async function showPrize(mark: NewMark, prize: BBPointShareGuide, when: () => boolean): Promise<void> {
  // Saves queueing for a prize already seen; the same check runs again when the turn comes, as the
  // mark may have been cleared meanwhile.
  if (!mark.isDue()) return;
  const show = () => {
    mark.clear();
    return congratulate(prize);
  };
  await showInTurn(show, { kind: 'news', when: () => mark.isDue() && when() });
}

export async function congratulate({ awardNumDesc, awardScene }: Pick<BBPointShareGuide, 'awardNumDesc' | 'awardScene'>): Promise<void> {
  const tellsOthers = await showAppDialog<boolean>((dialog) => <Prize amount={awardNumDesc} onDone={dialog.close} />, {
    name: 'diamond_share_dialog',
    label: lookupMessage('diamond_share_dialog_title'),
  });
  // The amount arrives as text. "50" is handed on as 50, while text that isn't a number, and "0",
  // become undefined, so the page gets no count instead of NaN or zero.
  if (tellsOthers) void openPage('ugcPostCreater', { diamondCount: Number(awardNumDesc) || undefined, diamondScene: awardScene });
}

function Prize({ amount, onDone }: { amount: string; onDone: (tellsOthers: boolean) => void }) {
  // Ticked from the start, so pressing the button straight away already leads to the post.
  const isShared = useSignal(true);
  return (
    <div class="mx-10 flex w-73.75 max-w-full flex-col items-center gap-4 rounded-sheet bg-white px-6 pt-8 pb-6 text-center text-deep">
      <h2 class="font-semibold text-base">{lookupMessage('diamond_share_dialog_title')}</h2>
      <p class="relative flex justify-center">
        <Picture name="assets/championship/img_diamond_share_dialog.webp" class="size-50" />
        <b class="absolute bottom-1 flex items-center gap-1 rounded-full bg-white px-3 font-bold text-2xl tabular-nums">
          {amount}
          <Picture name="assets/championship/ic_game_crystal.webp" class="size-6" />
        </b>
      </p>
      <CapsuleButton look="dark" wide onPress={() => onDone(isShared.value)}>
        {lookupMessage('ok')}
      </CapsuleButton>
      <label class="touch-target flex items-center gap-2 text-deep/70 text-sm">
        <input
          type="checkbox"
          checked={isShared.value}
          class="size-4 accent-accent"
          onChange={({ currentTarget }) => {
            isShared.value = currentTarget.checked;
          }}
        />
        {lookupMessage('diamond_share_dialog_sync')}
      </label>
    </div>
  );
}
