import { openPage } from '#core/pages';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';

/** Stands where conversations would be, and leads to people whom one could write to. */
export const NoChats = ({ text, class: className = '' }: { text: PlainMessageKey; class?: string }) => (
  <EmptyStateView
    picture="assets/default/empty_messages.webp"
    text={lookupMessage(text)}
    action={lookupMessage('recommend_fresh_man_page_title')}
    onAction={() => openPage('fresh_man')}
    class={className}
  />
);
