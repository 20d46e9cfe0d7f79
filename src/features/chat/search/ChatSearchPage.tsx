/*
 * Searches as one types and shows a few hits of each kind, or the earlier searches while the field
 * is blank. One keyword signal joins the parts: the search bar and a chosen history entry write
 * it, followKeyword looks up records for it, and Results finds people and groups for it. Names are
 * matched at once in memory while records come later from the database, so Results must cope with
 * records that are not there yet. Longer lists continue on the page for one kind.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { followKeyword } from '#core/followKeyword';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { EmptyStateView, LoadingView } from '#ui/lists/StatePlaceholder';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { SearchBar } from '#ui/write/SearchBar';
import { findChatRecords, findChats, forgetSearches, rememberSearch, searchHistory } from './chatSearch';
import { ChatHit, RecordHit } from './hits';

/** Of each kind so many are shown; one more is looked for, to know whether there are more. */
const SHOWN = 3;

/** Finds people, groups and words in the conversations that are on this device. */
export default function ChatSearchPage({ page, scope }: PageProps<'searchChat'>) {
  const keyword = useSignal('');
  // Asks for 4 conversations where 3 are shown; the fourth only makes the button for more appear.
  const [records] = useState(() => followKeyword(keyword, (text) => findChatRecords(text, SHOWN + 1), scope));
  // useState serves here to hand the callback to the scope once and not at each render. The
  // keyword is peeked at inside the callback, so the one remembered is the last one and not the
  // empty one of the first render; rememberSearch drops blanks.
  useState(() => scope.own(() => rememberSearch(keyword.peek())));
  // Mere spaces count as nothing, so the history stays in sight.
  const text = keyword.value.trim();
  return (
    <div class="flex size-full flex-col bg-surface">
      <SearchBar autoFocus keyword={keyword} hint={lookupMessage('search_chat_entrance_hint')} onCancel={() => page.close()} />
      <div class="min-h-0 flex-1 overflow-y-auto overscroll-contain pb-8">
        {text ? (
          <Results keyword={text} records={records.value} />
        ) : (
          <History
            onChoose={(chosen) => {
              keyword.value = chosen;
            }}
          />
        )}
      </div>
    </div>
  );
}

function Results({ keyword, records }: { keyword: string; records: Awaited<ReturnType<typeof findChatRecords>> | undefined }) {
  // Looked up anew at each render, in full length; Section does the cutting.
  const people = findChats(keyword, PeerType.USER);
  const groups = findChats(keyword, PeerType.GROUP);
  // Undefined records mean that the lookup has not answered yet, an empty array that it found
  // nothing. Only the latter may say so, or "nothing found" would flash up before the answer. As
  // soon as a person or group matches, the sections show without waiting.
  if (!people.length && !groups.length && !records?.length)
    return records ? <EmptyStateView text={lookupMessage('search_empty')} /> : <LoadingView />;
  // Makes the handler for one section. The source must be one that find in ChatHitsPage knows: a
  // word other than "group" or "message" searches people there.
  const more = (source: string) => () => void openPage('searchSubChat', { search_sub_keywords: keyword, name: '', source });
  return (
    <>
      <Section
        title={lookupMessage('search_chat_result_user_title')}
        items={people}
        more={lookupMessage('search_chat_more_users')}
        onMore={more('user')}
      >
        {(chat) => <ChatHit key={chat.sessionId} chat={chat} keyword={keyword} />}
      </Section>
      <Section
        title={lookupMessage('search_chat_result_chat_record_title')}
        items={records ?? []}
        more={lookupMessage('search_chat_more_chat_records')}
        onMore={more('message')}
      >
        {(record) => <RecordHit key={record.sessionId} record={record} keyword={keyword} />}
      </Section>
      <Section
        title={lookupMessage('search_chat_result_group_title')}
        items={groups}
        more={lookupMessage('search_chat_more_groups')}
        onMore={more('group')}
      >
        {(chat) => <ChatHit key={chat.sessionId} chat={chat} keyword={keyword} />}
      </Section>
    </>
  );
}

interface SectionProps<T> {
  title: string;
  /**
   * May be longer than what is shown: the surplus decides about the button. Of 4 items 3 are drawn
   * with a button, of 3 all are drawn without one.
   */
  items: readonly T[];
  more: string;
  onMore: () => void;
  /**
   * Called by map, so it has to give each element its key.
   */
  children: (item: T) => ComponentChildren;
}

function Section<T>({ title, items, more, onMore, children }: SectionProps<T>) {
  // No heading without hits, which lets Results list all three sections without checks of its own.
  if (!items.length) return null;
  return (
    <section class="pb-2">
      <h2 class="px-4 py-2 font-semibold text-ink-quiet text-sm">{title}</h2>
      {items.slice(0, SHOWN).map(children)}
      {items.length > SHOWN && (
        <button
          type="button"
          class="pressable flex min-h-11 w-full items-center justify-center gap-1 text-ink-quiet text-xs"
          onClick={onMore}
        >
          {more}
          <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-3" />
        </button>
      )}
    </section>
  );
}

function History({ onChoose }: { onChoose: (keyword: string) => void }) {
  // Read once per mount. That is enough because History leaves the page as soon as there is text
  // and is mounted afresh when the field is blank again.
  const keywords = useSignal(searchHistory());
  if (!keywords.value.length) return null;
  return (
    <section class="flex flex-col gap-2 px-4 py-2">
      <div class="flex items-center justify-between">
        <h2 class="font-semibold text-sm">{lookupMessage('search_record')}</h2>
        <CompactIconButton
          label={lookupMessage('control_clear')}
          onPress={() => {
            // Both steps are needed: the first empties the store, the second the copy taken at
            // mount, without which the chips would stay.
            forgetSearches();
            keywords.value = [];
          }}
        >
          <Picture name="assets/group/ic_delete.webp" class="size-5 text-ink-quiet" />
        </CompactIconButton>
      </div>
      <div class="flex flex-wrap gap-2">
        {keywords.value.map((one) => (
          <Chip key={one} selected={false} onPress={() => onChoose(one)}>
            {one}
          </Chip>
        ))}
      </div>
    </section>
  );
}
