/*
 * Claims the reward for new users and shows how much it was, with a button to create a room. The
 * claim is made only when the turn of the dialog has come, since the amount and the kind of room
 * come with its answer.
 */
import { unaryCall } from '#core/rpc';
import { areOffersOff, type HowOften, isDue, noteShown } from '#core/store/howOften';
import { isNewUser } from '#features/account';
import { currentRoomId } from '#features/room';
import { lookupMessage } from '#l10n';
import { GoldenBeanApi } from '#proto/kesto/activity/golden_bean_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { openOwnRoom } from '../create/ownRoom';

const once: HowOften = { key: 'newer_beans_shown', inAll: 1 };
const CHANNEL_SOURCE = 82;

/** Gives newcomers their first golden beans, and leads them into a room of their own, unless they are in a room already. */
export async function welcomeWithBeans(isHome: () => boolean): Promise<void> {
  // Checked at once and again when the turn comes: by then the person may have left home, entered
  // a room or already got the beans through another call.
  const isWelcome = () => isHome() && !currentRoomId.peek() && isDue(once);
  if (areOffersOff() || !isNewUser.peek() || !isWelcome()) return;
  // The claim is part of what waits for its turn, so nothing is claimed for somebody who is no
  // longer welcome then.
  await showInTurn(
    async () => {
      const { rewardAmount, tabId } = await unaryCall(GoldenBeanApi.method.claimNewUserGoldenBeanReward, {}, { silent: true, once: true });
      noteShown(once); // not before: without a network they come next time
      // A reward of 0 shows no dialog, yet counts as done, as it was noted above.
      if (rewardAmount > 0n) await showBeans(Number(rewardAmount), tabId);
    },
    { kind: 'celebration', when: isWelcome },
  );
}

/**
 * The amount is written in the English manner whatever the language, 1000 as "1,000". The dialog
 * closes once the room is created; until then it stays, so the button can be pressed again.
 */
async function showBeans(amount: number, tabId: number): Promise<void> {
  const title = lookupMessage('new_user_dialog_title');
  await showAppDialog(
    (dialog) => (
      <div class="relative mx-6 flex w-82 max-w-[calc(100cqw-48px)] flex-col items-center gap-5 rounded-sheet bg-gradient-play deepened px-5 pt-10 pb-5 text-center text-white">
        <CompactIconButton label={lookupMessage('close')} class="absolute! inset-e-2 top-2 size-10" onPress={() => dialog.close()}>
          <Picture name="assets/common/ic_general_close.webp" class="size-5" />
        </CompactIconButton>
        <h2 class="font-bold text-base">{title}</h2>
        <p class="flex animate-pop-in items-center gap-2 font-bold text-3xl text-gold-pale">
          <Picture name="assets/home/new_user_gift_bean_ic.png" class="size-15" />
          {amount.toLocaleString('en-US')}
        </p>
        <CapsuleButton wide onPress={() => openOwnRoom({ tabId }, CHANNEL_SOURCE, { onCreated: () => dialog.close() })}>
          {lookupMessage('home_create_room')}
        </CapsuleButton>
      </div>
    ),
    { name: 'NewUserGiftDialog', label: title },
  );
}
