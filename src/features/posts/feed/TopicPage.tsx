/*
 * Shows one topic as a list of its posts under a cover, with two tabs that choose which feed the
 * list reads. Both feeds are made on the first render, so a change of tab merely picks the other
 * one by index, and what each has loaded stays. The topic's details come by a request of their
 * own; until they are there, the name from the page's parameters stands in the top bar. The cover
 * watches its own heading and reports when that leaves the view, which moves the name into the top
 * bar.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { type PageProps, pushRouteLink } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Sort } from '#proto/ugc/feeds/feeds_pb';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { useFetched } from '#ui/lists/useFetched';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { NewPostButton } from '../NewPostButton';
import { FeedList } from './FeedList';
import { createTopicFeed } from './feeds';
import { TopicCounts } from './TopicCounts';
import { TopicGroups } from './TopicGroups';

/**
 * The places here must match the labels in the tab bar: index 0 is popular, index 1 is latest. The
 * tab index picks from the feeds made in this order.
 */
const orders = [Sort.SORT_POPULAR, Sort.SORT_LATEST] as const;

/** What a topic is about, its groups, and what people write about it: the best or the newest first. */
export default function TopicPage({ parameters: { topicId = 0n, topicName = '' }, scope }: PageProps<'ugcTopicPost'>) {
  // Made once for the life of the page. Each feed subscribes to events on the scope, so making
  // them on every render would pile up subscriptions and lose the loaded posts.
  const feeds = useMemo(() => orders.map((order) => createTopicFeed(topicId, order, scope)), []);
  const tabs = useMemo(() => createTabController(), []);
  // The request takes a list of ids. With one id asked for, the first entry is the topic, or
  // undefined if the answer is empty.
  const topic = useFetched(async () => (await unaryCall(Ugc.method.getTopicDetails, { topicIdList: [topicId] })).topicInfoList[0]);
  /** The name stands on the cover, and in the top bar once that is out of sight. */
  const isPastCover = useSignal(false);
  // With || rather than ??, an empty name in the answer also falls back to the one from the
  // parameters.
  const name = topic?.name || topicName;
  const isPopular = tabs.index.value === 0;
  return (
    <div class="in-room relative flex size-full flex-col bg-surface [--color-panel:var(--color-night)]">
      <ThemedTopBar title={!topic || isPastCover.value ? `# ${name}` : undefined} />
      <div class="min-h-0 flex-1">
        <FeedList
          feed={feeds[tabs.index.value]!}
          header={
            <>
              {topic && (
                <Cover
                  topic={topic}
                  onPast={(isPast) => {
                    isPastCover.value = isPast;
                  }}
                />
              )}
              {topic?.bannerContent && <Announcement text={topic.bannerContent} link={topic.bannerUrl} />}
              <TopicGroups topicId={topicId} />
            </>
          }
          pinned={
            <BadgeTabBar
              controller={tabs}
              tabs={[{ label: lookupMessage('ugc_tab_topic_popular') }, { label: lookupMessage('ugc_tab_topic_latest') }]}
              class="h-full bg-surface px-2"
            />
          }
          emptyText={lookupMessage(isPopular ? 'ugc_page_topic_popular_empty' : 'ugc_page_topic_latest_empty')}
        />
      </div>
      <NewPostButton from="topicDetail" topicInfo={{ id: topicId, name }} />
    </div>
  );
}

/** What goes on about the topic elsewhere in the app */
const Announcement = ({ text, link }: { text: string; link: string }) => (
  <TapGuard
    disabled={!link}
    class="mb-2 flex min-h-11 w-full items-center gap-2 bg-surface px-4 py-2 text-sm"
    onTap={() => pushRouteLink(link)}
  >
    <Picture name="assets/ugc/ic_banner_volume_high.webp" class="size-6 shrink-0" />
    <span dir="auto" class="line-clamp-4 min-w-0 flex-1">
      {text}
    </span>
    {link && <Picture name="assets/ugc/ic_banner_arrows_right.webp" class="size-4 shrink-0" />}
  </TapGuard>
);

/**
 * A topic without details still gets its heading, which the observer below needs; the description
 * is left out then and the picture gets an empty address.
 */
function Cover({ topic, onPast }: { topic: TopicInfo; onPast: (isPast: boolean) => void }) {
  const { name, hotTag, topicDetail } = topic;
  const title = useRef<HTMLHeadingElement>(null);
  useEffect(() => {
    // Several changes may arrive in one batch, and the last entry is the current state. The
    // observer also reports once right after it starts, so the page learns where the heading is
    // without any scrolling.
    const observer = new IntersectionObserver((entries) => onPast(!entries.at(-1)!.isIntersecting));
    observer.observe(title.current!);
    return () => observer.disconnect();
  }, []);
  return (
    <section class="relative flex min-h-37.5 flex-col justify-end gap-1 overflow-hidden p-4 text-white">
      <NetworkImageView address={topicDetail?.detailCoverUrl ?? ''} class="absolute inset-0 size-full rtl:-scale-x-100" />
      <span class="absolute inset-0 bg-linear-to-t from-black/70 to-black/10" />
      <h2 ref={title} class="relative flex items-center gap-1 font-bold text-lg">
        {hotTag && <NetworkImageView address={hotTag} fit="contain" class="size-5 shrink-0" />}
        <bdi class="line-clamp-2"># {name}</bdi>
      </h2>
      {topicDetail?.description && (
        <p dir="auto" class="relative line-clamp-4 text-sm">
          {topicDetail.description}
        </p>
      )}
      <p class="relative flex gap-3 text-white/80 text-xs">
        <TopicCounts topic={topic} />
      </p>
    </section>
  );
}
