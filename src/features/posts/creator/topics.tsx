import { unaryCall } from '#core/rpc';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { Chip } from '#ui/chips';
import { useFetched } from '#ui/useFetched';

const SHOWN_TOPICS = 12;

/** What posts can be about; nothing until it is known. */
export const useTopics = (): readonly TopicInfo[] => useFetched(findTopics) ?? none;
const none: readonly TopicInfo[] = [];

async function findTopics() {
  const { topics } = await unaryCall(Ugc.method.getTopicList, { count: SHOWN_TOPICS }, { silent: true });
  return topics.slice(0, SHOWN_TOPICS);
}

interface TopicChipsProps {
  topics: readonly TopicInfo[];
  chosen: bigint | undefined;
  /** Told nothing when the choice is taken back. */
  onChoose: (topic: TopicInfo | undefined) => void;
  look?: 'dark' | 'accent';
}

export const TopicChips = ({ topics, chosen, onChoose, look }: TopicChipsProps) => (
  <div class="flex flex-wrap gap-2">
    {topics.map((topic) => (
      <Chip key={topic.id} look={look} selected={topic.id === chosen} onPress={() => onChoose(topic.id === chosen ? undefined : topic)}>
        # {topic.name}
      </Chip>
    ))}
  </div>
);
