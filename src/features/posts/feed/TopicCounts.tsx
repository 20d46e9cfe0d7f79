import { lookupMessage } from '#l10n';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { formatFeedCount } from '#ui/tell/compactNumber';

const countOf = (number: bigint = 0n) => formatFeedCount(number) || '0';

/** How many people have to do with a topic, and how many posts there are. */
export const TopicCounts = ({ topic: { postCount, topicDetail } }: { topic: TopicInfo }) => (
  <>
    <span>{lookupMessage('ugc_topic_detail_number_interaction', { number: countOf(topicDetail?.reactUserCount) })}</span>
    <span>{lookupMessage('ugc_topic_detail_number_post', { number: countOf(postCount) })}</span>
  </>
);
