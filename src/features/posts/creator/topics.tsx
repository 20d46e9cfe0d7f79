/*
 * Fetches the topics a post can have and lets the person choose one, either from a short row of
 * chips or from a sheet with a search field. useTopics supplies the topics for a row, and
 * TopicChips draws them without keeping the choice itself: the caller passes it in and hears of
 * changes. pickTopic opens the sheet, where AllTopics asks topicsCalled anew as the text changes
 * and closes the sheet with the topic that was pressed.
 */
import { useSignal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Search, SearchMode } from '#proto/search/search_pb';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { useFetched } from '#ui/lists/useFetched';
import { showSheet } from '#ui/overlay';
import { Chip } from '#ui/press/chips';
import { SearchField } from '#ui/write/SearchField';

const SHOWN_TOPICS = 12;

/** What posts can be about; nothing until it is known. */
export const useTopics = (): readonly TopicInfo[] => useFetched(findTopics) ?? none;
/**
 * One array for all calls, so that whoever compares by identity sees no change between renders
 * while the topics are still on their way.
 */
const none: readonly TopicInfo[] = [];

const findTopics = async () => (await unaryCall(Ugc.method.getTopicList, { count: SHOWN_TOPICS }, { silent: true })).topics;

interface TopicChipsProps {
  topics: readonly TopicInfo[];
  chosen: bigint | undefined;
  /** Told nothing when the choice is taken back. */
  onChoose: (topic: TopicInfo | undefined) => void;
  look?: 'dark' | 'accent';
}

/**
 * The row works as a choice that can be undone: with 5n chosen, a press on 5n tells undefined, and
 * a press on 7n tells topic 7n.
 */
export const TopicChips = ({ topics, chosen, onChoose, look }: TopicChipsProps) => (
  <div class="flex flex-wrap gap-2">
    {topics.map((topic) => (
      <Chip key={topic.id} look={look} selected={topic.id === chosen} onPress={() => onChoose(topic.id === chosen ? undefined : topic)}>
        <bdi># {topic.name}</bdi>
      </Chip>
    ))}
  </div>
);

const MOST_FOUND = 50;

/**
 * Without a keyword there is nothing to search for, so the plain list of topics is asked for
 * instead. An answer that lacks the part about topics counts as nothing found.
 */
async function topicsCalled(keyword: string): Promise<readonly TopicInfo[]> {
  if (!keyword) return (await unaryCall(Ugc.method.getTopicList, { count: MOST_FOUND })).topics;
  const request = { keyword, limit: { limit: MOST_FOUND }, ugcTopicSearchMode: SearchMode.MODE_FUZZY_MATCH };
  return (await unaryCall(Search.method.search, request)).ugcTopicSearchResult?.ugcTopicSearchResults ?? [];
}

/** Lets the person choose among all topics there are. */
export const pickTopic = (chosen: bigint | undefined): Promise<TopicInfo | undefined> =>
  showSheet<TopicInfo>((sheet) => <AllTopics chosen={chosen} onPick={sheet.close} />, {
    title: lookupMessage('ugc_topic_collection_title'),
    height: 640,
  });

/**
 * Unlike the chips, a row hands over its topic even when that one is chosen already, so nothing is
 * taken back here. The text for an empty list waits for an answer with no topics; while topics is
 * undefined, neither rows nor that text are shown.
 */
function AllTopics({ chosen, onPick }: { chosen: bigint | undefined; onPick: (topic: TopicInfo) => void }) {
  const keyword = useSignal('');
  const text = keyword.value.trim();
  // Trimmed before it is used, so "tea" and "tea " are the same question, and blanks alone count
  // as no keyword.
  const topics = useFetched(() => topicsCalled(text), [text]);
  return (
    <div class="flex h-full flex-col">
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      <p class="px-4 pb-1 text-ink-quiet text-xs">{lookupMessage('ugc_post_creator_topic_picker_desc')}</p>
      <ul class="min-h-0 flex-1 overflow-y-auto">
        {topics?.map((topic) => (
          <li key={topic.id}>
            <button
              type="button"
              aria-pressed={topic.id === chosen}
              class={`pressable min-h-11 w-full truncate px-4 text-start text-sm ${topic.id === chosen ? 'text-accent' : ''}`}
              onClick={() => onPick(topic)}
            >
              <bdi># {topic.name}</bdi>
            </button>
          </li>
        ))}
        {topics?.length === 0 && <EmptyStateView text={lookupMessage('ugc_post_creator_topic_picker_empty')} />}
      </ul>
    </div>
  );
}
