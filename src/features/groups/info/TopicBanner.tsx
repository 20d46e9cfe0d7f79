/*
 * Shows a strip with a topic's title, picture and two counts, and a button that opens the topic's
 * page. The content comes from a request that is tied to the topic and to a counter, and a timer
 * raises that counter while the document is visible. Until there is an answer nothing is drawn.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { useFetched } from '#ui/lists/useFetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { formatCompactNumber } from '#ui/tell/compactNumber';

const NEWS_EVERY_MS = 10_000;

/** What people write about in the posts to which a group belongs, and the way there. */
export function TopicBanner({ info: { groupId, sourceId, sourceType } }: { info: GroupInfo }) {
  const topic = { groupId, sourceId, sourceType };
  const looks = useSignal(0);
  useEffect(() => {
    // Raising the counter is what asks for fresh numbers, since it is among the dependencies of
    // the fetch below. A hidden document skips its turn, so after a return the numbers stay as
    // they were until the next tick.
    const timer = setInterval(() => document.hidden || looks.value++, NEWS_EVERY_MS);
    return () => clearInterval(timer);
  }, []);
  const banner = useFetched(() => unaryCall(Group.method.getGroupBannerInfo, topic, { silent: true }), [sourceId, looks.value]);
  if (!banner) return null;
  const { title, subTitle, memberCount, avatarUrl } = banner;
  // The first count arrives as text: '1200' gives 1200, while an empty or non-numeric text ends as
  // 0 and not as NaN.
  const [interactions, posts] = [Number(subTitle) || 0, memberCount].map((count) => formatCompactNumber(count));
  return (
    <div class="relative isolate flex shrink-0 items-center gap-2 bg-deep px-4 py-2 text-white">
      {avatarUrl && (
        <span class="absolute inset-0 -z-10 opacity-50">
          <NetworkImageView address={avatarUrl} class="size-full" />
        </span>
      )}
      <Picture name="assets/group/ic_14_label_topic.webp" class="size-5 shrink-0" />
      <span class="min-w-0 flex-1">
        <bdi class="block truncate font-semibold text-sm">{title}</bdi>
        <span class="text-2xs opacity-80">
          {lookupMessage('ugc_topic_detail_number_interaction', { number: interactions! })} ·{' '}
          {lookupMessage('ugc_topic_detail_number_post', { number: posts! })}
        </span>
      </span>
      <CapsuleButton size="small" onPress={() => void openPage('ugcTopicPost', { topicId: sourceId, topicName: title })}>
        {lookupMessage('home_playmate_go')}
      </CapsuleButton>
    </div>
  );
}
