import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { ThemedTopBar, TopBarAction } from '#ui/ThemedTopBar';
import { FeedList } from './FeedList';
import { createTopicFeed } from './feeds';
import { TopicGroups } from './TopicGroups';

export default function TopicPage({ parameters: { topicId = 0n, topicName = '' }, scope }: PageProps<'ugcTopicPost'>) {
  const feed = useMemo(() => createTopicFeed(topicId, scope), []);
  const write = () => openPage('ugcPostCreater', { from: 'topicDetail', topicInfo: { id: topicId, name: topicName } });
  return (
    <div class="flex size-full flex-col bg-fill">
      <ThemedTopBar
        title={`# ${topicName}`}
        actions={<TopBarAction onPress={write}>{lookupMessage('play_wall_release_page_post')}</TopBarAction>}
      />
      <div class="min-h-0 flex-1">
        <FeedList feed={feed} header={<TopicGroups topicId={topicId} />} emptyText={lookupMessage('ugc_page_topic_latest_empty')} />
      </div>
    </div>
  );
}
