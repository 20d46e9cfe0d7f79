/*
 * The full page for answering waiting newcomers, with the switch for automatic greetings on top
 * and a card for each newcomer below. One list object, created on mount, supplies both the
 * newcomers and the greetings the cards offer. Its refresh is the single way to bring the page up
 * to date, and coming back, editing and answering all lead to it.
 */
import { useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { SectionList } from '#ui/lists/rows';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useComeback } from '#ui/lists/useComeback';
import { useReturn } from '#ui/lists/useReturn';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { AutoGreetingRow } from './AutoGreetingRow';
import { NewcomerCard } from './NewcomerCard';
import { createWaitingNewcomers } from './waitingNewcomers';

/** Newcomers who wait to be greeted: a tap is enough, once the person has prepared what to say. */
export default function GreetingInboxPage(_props: PageProps<'chatSayHi'>) {
  // Passing the function makes Preact call it once on mount, so later renders keep the same list
  // and its loaded entries.
  const [list] = useState(createWaitingNewcomers);
  useComeback(list.refresh);
  useReturn(list.refresh);
  async function edit() {
    await openPage('sayhi_edit_page');
    // Waits for the editing page to complete, since the greetings on the cards come from this list
    // and may have changed there.
    await list.refresh();
  }
  return (
    <div class="flex size-full flex-col bg-fill [--top-bar-ground:transparent]">
      <ThemedTopBar
        title={lookupMessage('am_fix_translation_103')}
        actions={
          <button type="button" class="pressable touch-target flex items-center gap-1 text-ink-quiet text-xs" onClick={edit}>
            <Picture name="assets/im/icon_say_hi_edit.webp" class="size-4" />
            {lookupMessage('my_edit')}
          </button>
        }
      />
      <SectionList class="mx-4 my-2 shrink-0 overflow-hidden rounded-card">
        <AutoGreetingRow />
      </SectionList>
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_messages.webp" text={lookupMessage('am_fix_translation_144')} />}
      >
        {(newcomer) => <NewcomerCard newcomer={newcomer} greetings={list.greetings()} onAnswered={list.refresh} />}
      </PullRefreshList>
    </div>
  );
}
