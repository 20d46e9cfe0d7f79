import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { Chip } from '#ui/chips';

const SHOWN_TOPICS = 12;

/** What posts can be about; nothing until it is known. */
export function useTopics(): readonly TopicInfo[] {
  const topics = useSignal<readonly TopicInfo[]>([]);
  useEffect(() => {
    unaryCall(Ugc.method.getTopicList, { count: SHOWN_TOPICS }, { silent: true }).then(
      (answer) => {
        topics.value = answer.topics.slice(0, SHOWN_TOPICS);
      },
      (error) => logWarn('post', 'there are no topics', error),
    );
  }, []);
  return topics.value;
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
