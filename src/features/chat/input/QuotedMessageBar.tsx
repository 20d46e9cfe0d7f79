/*
 * Shows the message quoted in the draft, with a button that drops it again. It holds no state of
 * its own: the draft's quoted signal decides whether there is a bar at all.
 */
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Quote } from '../cards/ReplyCard';
import type { Conversation } from '../conversation/conversation';

/** The message that the next text answers. */
export function QuotedMessageBar({ chat: { draft } }: { chat: Conversation }) {
  // Reading the signal here makes the bar render again when another message is quoted or the quote
  // is dropped.
  const message = draft.quoted.value;
  if (!message) return null;
  return (
    <div class="flex h-12 items-center gap-3 border-divider border-b px-4">
      <div class="min-w-0 flex-1">
        <Quote message={message} />
      </div>
      <CompactIconButton label={lookupMessage('cancel')} onPress={() => draft.setReferredMessage()}>
        <Picture name="assets/im/ic_referred_mesage_close.webp" class="size-6" />
      </CompactIconButton>
    </div>
  );
}
