/*
 * Shows a card that offers to turn on notices, above the list of chats or in a conversation. It is
 * drawn only while the browser may still be asked and the place is due by its own record. The
 * first condition is one signal for all cards, the second belongs to each card; a return to the
 * app and both buttons bring them up to date.
 */
import { signal, useSignal } from '@preact/signals';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { overChats } from '#features/notices/offerNotices';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { askPermission } from '#platform/permissions';
import { mayAskForNotices, onNoticesDecided } from '#platform/systemNotice';
import { useReturn } from '#ui/lists/useReturn';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';

interface Place {
  howOften: HowOften;
  title: PlainMessageKey;
  content: PlainMessageKey;
}

/**
 * The list uses the record from the notices feature, while the conversation has its own key and
 * waits 7 nights.
 */
const places = {
  list: {
    howOften: overChats,
    title: 'im_guide_notification_title',
    content: 'im_guide_notification_content',
  },
  chat: {
    howOften: { key: 'chat_notice_prompt_closed_at', nights: 7 },
    title: 'im_guide_notification_title_1',
    content: 'im_guide_notification_content_1',
  },
} as const satisfies Record<string, Place>;

/** Asked when the app has time: some browsers take a while to answer. */
const mayAsk = signal(mayAskForNotices());
/**
 * Writing the shared signal draws every card again that has read it, not only the one that was
 * pressed.
 */
const look = () => {
  mayAsk.value = mayAskForNotices();
};
void onNoticesDecided(look);

/** Offers to tell of new messages while the person looks elsewhere. Who doesn't want it is left alone for some days. */
export function NoticePrompt({ place }: { place: keyof typeof places }) {
  const { howOften, title, content } = places[place];
  const isTime = useSignal(isDue(howOften));
  // Not every browser tells what was decided in its settings.
  useReturn(() => {
    look();
    isTime.value = isDue(howOften);
  });
  // This has to stay below the hooks, which must run in the same order at each drawing.
  if (!mayAsk.value || !isTime.value) return null;
  // The cross runs this at once, the other button after the browser's question has been answered.
  // The answer isn't looked at: a refusal counts as shown, too.
  const close = () => {
    noteShown(howOften);
    look();
    // The signal holds the result of the last look, so the note alone wouldn't hide the card.
    isTime.value = false;
  };
  return (
    <div class={`flex items-center gap-2 bg-surface py-1 ps-4 pe-1 text-xs ${place === 'list' ? 'mx-4 my-1 rounded-card bg-fill' : ''}`}>
      <Picture name="assets/noti/ico_im_notice.webp" class="size-5 shrink-0" />
      <span class="flex-1">
        <span class="line-clamp-2 font-semibold">{lookupMessage(title)}</span>
        <span class="line-clamp-2 text-ink-quiet">{lookupMessage(content)}</span>
      </span>
      <CapsuleButton size="small" onPress={() => askPermission('notifications').then(close)}>
        {lookupMessage('im_guide_notification_btn')}
      </CapsuleButton>
      <CompactIconButton label={lookupMessage('close')} class="size-11" onPress={close}>
        <Picture name="assets/common/ic_general_close.webp" class="size-4" />
      </CompactIconButton>
    </div>
  );
}
