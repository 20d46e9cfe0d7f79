import { useSignal } from '@preact/signals';
import { isDue, noteShown } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { askPermission } from '#platform/permissions';
import { mayAskForNotices } from '#platform/systemNotice';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { Picture } from '#ui/pictures/Picture';

const howOften = { key: 'chat_notice_prompt_closed_at', nights: 7 };

/** Asked when the app has time: some browsers take a while to answer. */
let mayAsk = mayAskForNotices();

/** Offers to tell of new messages while the person looks elsewhere. Who doesn't want it is asked again after a week. */
export function NoticePrompt() {
  const isWanted = useSignal(mayAsk && isDue(howOften));
  if (!isWanted.value) return null;
  const close = () => {
    noteShown(howOften);
    mayAsk = mayAskForNotices();
    isWanted.value = false;
  };
  return (
    <div class="flex items-center gap-2 bg-surface py-1 ps-4 pe-1 text-xs">
      <span class="flex-1">{lookupMessage('guide_open_notify_dialog_title')}</span>
      <CapsuleButton size="small" onPress={() => askPermission('notifications').then(close)}>
        {lookupMessage('guide_open_notify_dialog_turn_on')}
      </CapsuleButton>
      <CompactIconButton label={lookupMessage('close')} class="size-11" onPress={close}>
        <Picture name="assets/common/ic_general_close.webp" class="size-4" />
      </CompactIconButton>
    </div>
  );
}
