/*
 * Shows a dialog with the amount of a day's first beans and waits for the answer. Only the big
 * button closes it with true, and only then is the caller's `take` run; the cross closes it
 * without a value, which counts as no. The function settles after `take` has finished, so an error
 * in `take` reaches whoever awaits it.
 */
import { lookupMessage } from '#l10n';
import { type SignInAutoPopupInfo, SignInAutoPopupKind } from '#proto/kesto/activity/golden_bean_pb';
import { showAppDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

/** Tells of a day's first beans, and leads to where they are taken. */
export async function offerBeans({ kind, rewardAmount }: SignInAutoPopupInfo, take: () => Promise<void>): Promise<void> {
  // The kind changes nothing but the title; the text, the amount and the button are the same for
  // both.
  const isFirstWeek = kind === SignInAutoPopupKind.SIGN_IN_AUTO_POPUP_KIND_SEVEN_DAY;
  const title = lookupMessage(isFirstWeek ? 'gold_bean_check_in_title_newer' : 'gold_bean_check_in_title_normal');
  // Worked out beforehand, the title serves both as the heading and as the dialog's label, so the
  // two can't differ.
  const isWanted = await showAppDialog<boolean>(
    (dialog) => (
      <div class="relative mx-7.5 flex w-90 max-w-[calc(100cqw-60px)] flex-col items-center gap-3 rounded-sheet bg-surface px-7 pt-6 pb-5 text-center">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-5" />
        </CompactIconButton>
        <span class="grid size-20 place-items-center rounded-full bg-[#f3b43b]">
          <Picture name="assets/home/user_bean_task_ic.png" class="size-13" />
        </span>
        <h2 class="font-bold text-xl">{title}</h2>
        <p class="text-ink-quiet text-sm">{lookupMessage('gold_bean_check_in_content')}</p>
        <p class="flex w-full items-center justify-center gap-1 rounded-sheet bg-fill py-4 font-bold text-2xl text-pink">
          <Picture name="assets/home/user_bean_task_ic.png" class="size-9" />
          <bdi>+{`${rewardAmount}`}</bdi>
        </p>
        <CapsuleButton wide onPress={() => dialog.close(true)}>
          {lookupMessage('gold_bean_reward_button')}
        </CapsuleButton>
      </div>
    ),
    { name: 'GoldBeanDialog', label: title, dismissible: false },
  );
  // Both false and undefined end here without a call.
  if (isWanted) await take();
}
