/*
 * Searches all kinds at once and shows a short extract of each, with ways to the full lists. One
 * signal, result, decides what is seen: undefined shows earlier searches and topics, a keyword
 * alone shows nothing below the bar while the search runs, and a keyword with findings shows
 * Overview. Typed words come in through submit, which also records them; words from the history go
 * straight to look. From Overview, openAll leads to the page for a single kind.
 */
import { useSignal } from '@preact/signals';
import { useMemo, useState } from 'preact/hooks';
import { goBack, openPage, type PageProps } from '#core/pages';
import { TopicChips, useTopics } from '#features/posts/creator/topics';
import { whenPostsLeave } from '#features/posts/feed/feeds';
import { lookupMessage } from '#l10n';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { runWithLoading, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { Chip } from '#ui/press/chips';
import { SearchBar } from '#ui/write/SearchBar';
import { AgencySection, Rows, views } from './results';
import { createHistory, type Found, kinds, type SearchKind, search } from './search';

/** Of each kind; a list of its own has all */
const SHOWN = 2;

/** Finds people, rooms, groups, topics and posts. */
export default function SearchPage({ parameters: { keyword = '' }, scope }: PageProps<'search'>) {
  const text = useSignal(keyword);
  const history = useMemo(createHistory, []);
  /** Without what is found while it is still looked for */
  const result = useSignal<{ keyword: string; found?: Found } | undefined>(undefined);

  // useState serves to run this once, on the first draw; the scope is handed over with the
  // listener. Posts that are no longer wanted vanish from results already shown.
  useState(() =>
    whenPostsLeave((isWanted) => {
      const { found } = result.peek() ?? {};
      // A new object is needed, since a signal doesn't notice changes within its value.
      if (found) result.value = { ...result.peek()!, found: { ...found, post: found.post.filter((post) => isWanted(post.peek())) } };
    }, scope),
  );

  async function look(words: string) {
    if (!words.trim()) return;
    // Words chosen from the history have to appear in the field too. For " cats " the field keeps
    // the spaces, while search and result get "cats".
    text.value = words;
    const keyword = words.trim();
    // Kept for a failure: the person then gets back the former results, or the history if there
    // were none.
    const before = result.peek();
    result.value = { keyword };
    try {
      result.value = { keyword, found: await runWithLoading(() => search(keyword)) };
    } catch (error) {
      result.value = before;
      showRequestError(error);
    }
  }
  function submit(words: string) {
    // Checked here as well, because look turns blank words away only after they would have been
    // recorded.
    if (words.trim()) history.add(words);
    void look(words);
  }

  return (
    <div class="in-room flex size-full flex-col bg-surface [--color-panel:var(--color-night)]">
      <SearchBar autoFocus keyword={text} hint={lookupMessage('search_input_tips')} onSearch={submit} onCancel={goBack} />
      {!result.value && (
        <div class="min-h-0 flex-1 overflow-y-auto pb-6">
          <History history={history} onChoose={look} />
          <Topics />
        </div>
      )}
      {result.value?.found && <Overview keyword={result.value.keyword} found={result.value.found} />}
    </div>
  );
}

function History({ history, onChoose }: { history: ReturnType<typeof createHistory>; onChoose: (words: string) => Promise<void> }) {
  // In the field, small phones would cut it.
  if (!history.words.value.length) return <EmptyStateView text={lookupMessage('search_hint')} />;
  return (
    <section class="px-4 pt-2">
      <h2 class="flex items-center justify-between font-bold text-base">
        {lookupMessage('search_record')}
        <CompactIconButton label={lookupMessage('control_remove')} onPress={history.clear}>
          <Picture name="assets/home/ico_search_remove.webp" class="size-5 text-ink-quiet" />
        </CompactIconButton>
      </h2>
      <div class="mt-2 flex flex-wrap gap-2">
        {history.words.value.map((words) => (
          <Chip key={words} onPress={() => onChoose(words)}>
            {words}
          </Chip>
        ))}
      </div>
    </section>
  );
}

/** What people write about now, for who has no words yet */
function Topics() {
  // Without topics the whole section is left out, heading included.
  const topics = useTopics();
  if (!topics.length) return null;
  return (
    <section class="px-4 pt-6">
      <h2 class="mb-2 font-bold text-base">{lookupMessage('ugc_creator_hot_topic')}</h2>
      <TopicChips
        topics={topics}
        chosen={undefined}
        onChoose={(topic) => topic && openPage('ugcTopicPost', { topicId: topic.id, topicName: topic.name })}
      />
    </section>
  );
}

/**
 * Draws the agency, if one was found, and up to two rows of each kind that has hits. With three
 * people found, two are shown along with a button for more; with just two there is no button.
 */
function Overview({ keyword, found }: { keyword: string; found: Found }) {
  const present = kinds.filter((kind) => found[kind].length);
  // Uses the keyword that was searched for, not what has been typed into the field since.
  const openAll = (type: SearchKind) => openPage('searchDetail', { keyword, type });
  // The agency isn't one of the kinds, so it has to be checked separately before the page counts
  // as empty.
  if (!present.length && !found.agency) return <EmptyStateView text={lookupMessage('search_empty')} class="flex-1" />;
  // The chips on top appear only if there are at least two sections to choose between. People plus
  // an agency make 1 + 1 = 2 and show them; people alone or an agency alone make 1 and don't.
  return (
    <div class="min-h-0 flex-1 overflow-y-auto pb-[max(24px,env(safe-area-inset-bottom))]">
      {present.length + Number(Boolean(found.agency)) > 1 && present.length > 0 && (
        <nav class="scrollbar-none flex items-center gap-2 overflow-x-auto border-fill border-b-6 px-4 py-2 text-xs">
          <b class="shrink-0">{lookupMessage('search_select_title')}</b>
          {present.map((kind) => (
            <Chip key={kind} onPress={() => openAll(kind)}>
              {lookupMessage(views[kind].title)}
            </Chip>
          ))}
        </nav>
      )}
      {found.agency && <AgencySection agency={found.agency} />}
      {present.map((kind) => (
        <section key={kind}>
          <h2 class="flex items-center justify-between px-4 pt-4 pb-1 font-bold text-base">
            {lookupMessage(views[kind].title)}
            {found[kind].length > SHOWN && (
              <button
                type="button"
                class="touch-target flex items-center font-normal text-ink-quiet text-xs"
                onClick={() => void openAll(kind)}
              >
                {lookupMessage('more')}
                <Picture name="assets/channel/ic_general_arrows_right_black.webp" class="size-4" />
              </button>
            )}
          </h2>
          <Rows kind={kind} items={found[kind].slice(0, SHOWN)} />
        </section>
      ))}
    </div>
  );
}
