/*
 * Draws the second line of a chat row from what previewOf works out for the chat and the present
 * moment. Some previews hold only until a given time, so the component keeps its own clock and
 * moves it on when that time comes.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { parseMentions } from '#core/mentions';
import { isNewcomer } from '#features/contacts/newcomers';
import { Picture } from '#ui/pictures/Picture';
import type { ChatInfo } from '../store/chats';
import { peerOfSession } from '../store/session';
import { previewOf } from './preview';

/** Stands before what somebody said. Names and words are each read their own way. */
export const SaidBy = ({ name }: { name: string }) => (
  <span class="me-0.5 flex max-w-1/2 shrink-0 text-ink-quiet text-xs">
    <bdi class="truncate">{name}</bdi>:
  </span>
);

/** What was last said in a chat, in one line. */
export function ChatPreview({ chat }: { chat: ChatInfo }) {
  const now = useSignal(Date.now());
  const { icon, tag, sender, text = '', isUrgent, changesAt } = previewOf(chat, now.value);
  useEffect(() => {
    // Without such a moment no timer is set.
    if (!changesAt) return;
    const timer = setTimeout(
      () => {
        // Writing the signal renders the line again, and previewOf then sees the later time. The
        // delay is capped because timers hold it in 32 signed bits: anything above 2147483647 ms,
        // about 24.8 days, would fire at once.
        now.value = Date.now();
      },
      Math.min(changesAt - Date.now(), 2 ** 31 - 1),
    );
    // Drops the old timer when the moment changes or the row goes away.
    return () => clearTimeout(timer);
  }, [changesAt]);
  return (
    <span class="flex min-w-0 flex-1 items-center gap-0.5">
      {icon === 'draft' && <Picture name="assets/im/ico_list_editor_red.webp" class="size-4.5 shrink-0" />}
      {icon === 'gift' && <Picture name="assets/im/ico_chatting_im_gift.webp" class="size-4.5 shrink-0 text-ink-quiet" />}
      {chat.newcomerAward && isNewcomer(peerOfSession(chat.sessionId).id) && (
        <span class="shrink-0 text-link text-xs">{chat.newcomerAward}</span>
      )}
      {sender && <SaidBy name={sender} />}
      <span dir="auto" class={`truncate text-xs ${isUrgent ? 'text-pink' : 'text-ink-quiet'}`}>
        {tag && <span class="text-link">{tag} </span>}
        {parseMentions(text).map((piece, index) => (typeof piece === 'string' ? piece : <bdi key={index}>{piece.shown}</bdi>))}
      </span>
    </span>
  );
}
