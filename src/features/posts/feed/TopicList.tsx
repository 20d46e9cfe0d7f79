/*
 * Shows categories at the side and the topics of the chosen one beside them, each topic with its
 * best post. Choosing a category takes its list from a map, or makes it on first use, so that
 * coming back finds what was loaded. A tap on the chosen category and a rise of toTop from outside
 * both end in one number, which refreshes the list and brings it to the top.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { mentionPlainText } from '#core/mentions';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import type { PostInfo, TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { useFetched } from '#ui/lists/useFetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { PostCover } from '../PostCover';
import { loadTopics } from './feeds';
import { TopicCounts } from './TopicCounts';

/** The tab of those that people have begun last, beside the categories of the service */
const NEWEST = -1n;

/**
 * One list for each category. NEWEST is known only in the app, so loadTopics gets undefined in its
 * place. All topics come in one load, and no cursor is passed on.
 */
const createTopics = (category: bigint) =>
  createPagedList<TopicInfo>({
    keyOf: ({ id }) => id,
    load: async () => ({ items: await loadTopics(category === NEWEST ? undefined : category) }),
  });

/** What people write about, by categories, the liveliest first. Each leads to all that was written about it. */
export function TopicList({ toTop = 0 }: { toTop: number | undefined }) {
  const categories = useFetched(async () => {
    // The newest go second: [A, B, C] becomes [A, newest, B, C]. When the service names no
    // category, "all" is undefined and so is the result, and the side stays without buttons.
    const [all, ...others] = (await unaryCall(Ugc.method.getTopicIndexList, {}, { silent: true })).topicIndexList;
    return all && [all, { id: NEWEST, name: lookupMessage('ugc_tab_topic_latest') }, ...others];
  });
  // A plain map, which draws nothing anew when it changes. That is why it can be filled while
  // rendering.
  const [lists] = useState(() => new Map<bigint, ReturnType<typeof createTopics>>());
  const chosen = useSignal(0n);
  const taps = useSignal(0);
  // An unknown category gets its list here, in the render that first shows it; storing a known one
  // again changes nothing.
  const list = lists.get(chosen.value) ?? createTopics(chosen.value);
  lists.set(chosen.value, list);
  // With toTop at 2 and one tap here it is 3. Both numbers only grow here, so a rise of either is
  // a change.
  const asked = toTop + taps.value;
  // Nothing happens at 0, before anybody has tapped. Another category leaves the number as it is
  // and so causes no refresh. The void keeps the promise from being returned, as an effect may
  // return only a cleanup function.
  useEffect(() => void (asked && list.refresh()), [asked]);
  /** Whoever has read all of one category goes on with the next. */
  const next = categories?.[categories.findIndex(({ id }) => id === chosen.value) + 1];
  function choose(category: bigint) {
    // Compared before the choice is stored, or else each choice would count as a repeated tap and
    // refresh its list.
    if (category === chosen.peek()) taps.value++;
    chosen.value = category;
  }
  // The key gives each category a list view of its own, so that none takes over the scroll
  // position of another. The button to the next category hangs on the last topic, hence an empty
  // category has none.
  return (
    <div class="flex size-full">
      <nav class="scrollbar-none flex w-24 shrink-0 flex-col overflow-y-auto" aria-label={lookupMessage('ugc_topic_collection_title')}>
        {categories?.map(({ id, name }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === chosen.value}
            class="min-h-16 shrink-0 bg-fill px-1 font-semibold text-ink-quiet text-xs aria-pressed:bg-transparent aria-pressed:text-ink"
            onClick={() => choose(id)}
          >
            {id === NEWEST ? <NewTag /> : <span class="line-clamp-2">{name}</span>}
          </button>
        ))}
        <span class="flex-1 bg-fill" />
      </nav>
      <PullRefreshList key={chosen.value} list={list} toTop={asked} class="min-w-0 flex-1">
        {(topic, index) => (
          <>
            <TopicCard topic={topic} />
            {next && index === list.items.value.length - 1 && (
              <button
                type="button"
                class="pressable mx-auto flex min-h-11 items-center gap-1 px-4 text-ink-quiet text-sm"
                onClick={() => choose(next.id)}
              >
                {next.name}
                <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4" />
              </button>
            )}
          </>
        )}
      </PullRefreshList>
    </div>
  );
}

const NewTag = () => (
  <span class="rounded-chip border-2 border-pink/20 bg-link bg-clip-padding px-1 py-0.5 font-bold text-2xs text-white italic">
    {lookupMessage('ugc_tab_topic_latest')}
  </span>
);

/**
 * A topic without posts, whether its count is 0n or missing, shows a hint in place of the two
 * counts. Pressing the card opens its posts, with the name passed along beside the id.
 */
function TopicCard({ topic }: { topic: TopicInfo }) {
  const { id, name, postCount, hotTag, post } = topic;
  return (
    <div class="px-3 pb-3">
      <TapGuard
        class="flex w-full flex-col gap-2 rounded-card-small border border-ink/10 p-3 text-start active:bg-fill"
        onTap={() => openPage('ugcTopicPost', { topicId: id, topicName: name })}
      >
        <span class="flex w-full items-center gap-2">
          <span class="min-w-0 flex-1">
            <span class="flex items-center gap-1">
              {hotTag && <NetworkImageView address={hotTag} fit="contain" class="h-4 w-4 shrink-0" />}
              <bdi class="truncate font-semibold text-sm"># {name}</bdi>
            </span>
            <span class="flex gap-3 text-ink-quiet text-xs">
              {postCount ? <TopicCounts topic={topic} /> : lookupMessage('topic_collection_non_top_post_tip')}
            </span>
          </span>
          <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />
        </span>
        {post && <TopPost post={post} />}
      </TapGuard>
    </div>
  );
}

/** The best of what was written about a topic, in two lines */
function TopPost({ post: { content, attachments, statistics } }: { post: PostInfo }) {
  // Missing statistics count as 0 for both comments and likes. Mentions in the content are turned
  // into plain text first.
  return (
    <span class="flex w-full items-center gap-2 border-divider border-t pt-2">
      <PostCover attachments={attachments} class="size-12" />
      <span class="min-w-0 flex-1">
        <span dir="auto" class="line-clamp-2 text-xs">
          {mentionPlainText(content)}
        </span>
        <span class="mt-1 flex items-center justify-end gap-1 text-ink-quiet text-xs tabular-nums">
          {String(statistics?.commentCount ?? 0)}
          <Picture name="assets/ugc/ico_dynamic_details_comments.webp" class="me-2 size-4" />
          {String(statistics?.attitudeCount ?? 0)}
          <Picture name="assets/ugc/ico_dynamic_details_like_normal.webp" class="size-4" />
        </span>
      </span>
    </span>
  );
}
