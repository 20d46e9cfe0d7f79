/*
 * Greets the author of a team card, and once that has worked turns into a button that opens the
 * conversation. The answer is remembered in the user settings, and a signal mirrors it for
 * drawing.
 */
import { useSignal } from '@preact/signals';
import { userSettingGetBool, userSettingSet } from '#core/store/userSettings';
import { toChatByUid } from '#features/chat';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { answerCard } from './greeting';

/** Answers somebody's card on the team wall, and then leads to the conversation. */
export function SayHi({ uid, name, postId }: { uid: bigint; name: string; postId: bigint }) {
  // Kept per post rather than per person, so another card of the same person can be answered too.
  const answeredKey = `teamWallPoked_${postId}`;
  const greeted = useSignal(userSettingGetBool(answeredKey));
  async function press() {
    if (greeted.value) return void toChatByUid(uid, { name, from_function: 'teamwall' });
    // The setting and the signal change only after a successful answer; otherwise the button stays
    // as it is and can be pressed again.
    if (!(await answerCard(postId))) return;
    userSettingSet(answeredKey, true);
    greeted.value = true;
  }
  return (
    <CapsuleButton
      size="small"
      look={greeted.value ? 'outline' : 'accent'}
      class="shrink-0"
      icon={!greeted.value && <Picture name="assets/play_wall/ic_taps.webp" class="size-4" />}
      onPress={() => press().catch(showRequestError)}
    >
      {lookupMessage(greeted.value ? 'order_detail_go_to_chat_btn' : 'channel_user_say_hi')}
    </CapsuleButton>
  );
}
