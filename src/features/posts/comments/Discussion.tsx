/*
 * Shows a post as the header of a list of comment threads, over a bar with what one can do. There
 * are two lists of the same post's threads, one for each order, and the tab picks the one to be
 * seen. What is written or changed here goes into both, so the other tab doesn't fall behind. The
 * rows only report a change; this component is the one that puts it into the lists. Writing has
 * two ways in, the bar and the writes prop, and both end in the same function.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { toChatByUid } from '#features/chat';
import { CompanionSkills } from '#features/companions/skills/CompanionSkills';
import { SayHi } from '#features/teams/SayHi';
import { lookupMessage } from '#l10n';
import { SortType } from '#proto/ugc/comments_pb';
import { PostType } from '#proto/ugc/post_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showRequestError } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import { formatFeedCount } from '#ui/tell/compactNumber';
import { AuthorRow } from '../AuthorRow';
import { PostContent } from '../PostContent';
import { isLiked, type Post, toggleLike } from '../post';
import { StrengthPrompt } from '../StrengthPrompt';
import { CommentRow } from './CommentRow';
import { commentOnPost } from './commentInput';
import { createComments, type Thread } from './comments';

/**
 * The index of a tab is the index in here: 0 for HOT, 1 for NEW. The labels given to BadgeTabBar
 * have to keep the same order.
 */
const orders = [SortType.HOT, SortType.NEW] as const;

interface DiscussionProps {
  post: Post;
  /** One came to write, or to read what others wrote. */
  startsWithComment: boolean;
  /**
   * Handed to both lists when they are made; a later change has no effect as long as the post
   * stays the same.
   */
  soughtId: bigint | undefined;
  /** A link asks for a comment. */
  writes: boolean;
  toTop: number;
  /**
   * Hears true when the author's row is out of view and false when it is back.
   */
  onPastAuthor: (past: boolean) => void;
}

/** A post, and below it what people answer. */
export function Discussion({ post, startsWithComment, soughtId, writes, toTop, onPastAuthor }: DiscussionProps) {
  const tabs = useMemo(() => createTabController(), []);
  // Made anew only for another post object. Otherwise each render would start with fresh lists and
  // lose the threads already loaded.
  const lists = useMemo(() => orders.map((order) => createComments(post, order, soughtId)), [post]);
  const author = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Several changes may come in one call, and the last entry is the latest state.
    const observer = new IntersectionObserver((entries) => onPastAuthor(!entries.at(-1)!.isIntersecting));
    observer.observe(author.current!);
    // The effect runs on mount alone, so the input opens once and not again when writes changes
    // later.
    if (writes) void write();
    return () => observer.disconnect();
  }, []);

  const { id, creator, type } = post.value;
  // Puts the new comment on top in both orders, with no answers yet, so that its author sees it at
  // once in either tab. Nothing happens if no comment came of it.
  async function write() {
    const comment = await commentOnPost(post);
    if (comment) for (const { items } of lists) items.value = [{ comment, answers: [] }, ...items.value];
  }
  // Replaces or removes in one pass, as flatMap drops an empty array. With threads 1, 2 and 3, a
  // change of 2 without now leaves 1 and 3; with now, the new thread takes the place of 2. A list
  // that doesn't hold the id keeps its threads as they are.
  function change({ comment: { id } }: Thread, now?: Thread) {
    for (const { items } of lists) items.value = items.value.flatMap((thread) => (thread.comment.id === id ? (now ?? []) : thread));
  }

  // Reading the tab's index while rendering subscribes to it, so a tap on a tab renders this again
  // with the other list.
  return (
    <>
      <PullRefreshList
        list={lists[tabs.index.value]!}
        toTop={toTop}
        atItems={startsWithComment}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_comments.webp" text={lookupMessage('ugc_page_detail_comment_empty')} />}
        header={
          <>
            <div class="px-4 pt-2">
              <div ref={author}>
                <AuthorRow post={post} detail />
              </div>
              <PostContent post={post} whole />
              <StrengthPrompt post={post} />
              {creator && type === PostType.POST_TYPE_PLAYMATE_WANTED && creator.uid !== currentUserId.value && (
                <div class="mb-3 flex justify-end">
                  <SayHi uid={creator.uid} name={creator.nickname} postId={id} />
                </div>
              )}
            </div>
            {creator && <CompanionSkills uid={creator.uid} from="post_content" class="" />}
            <div class="flex items-center justify-between border-fill border-t-8 px-4 py-1.5">
              <h2 class="font-bold text-sm">
                {lookupMessage('ugc_post_comment_title')} ({formatFeedCount(post.value.statistics?.commentCount ?? 0) || 0})
              </h2>
              <BadgeTabBar
                controller={tabs}
                tabs={[{ label: lookupMessage('ugc_tab_topic_popular') }, { label: lookupMessage('ugc_tab_topic_latest') }]}
              />
            </div>
          </>
        }
      >
        {(thread) => <CommentRow post={post} thread={thread} onChange={(now) => change(thread, now)} />}
      </PullRefreshList>
      <ActionBar post={post} onComment={write} />
    </>
  );
}

/** Comment, like, chat: what one can do with a post, always at hand. */
function ActionBar({ post, onComment }: { post: Post; onComment: () => unknown }) {
  // Reads the post's signal, so the count here follows a like without any prop changing. Chat is
  // left out below one's own post.
  const { creator, statistics } = post.value;
  const liked = isLiked(post);
  return (
    <footer class="flex shrink-0 divide-x divide-divider pt-2 pb-[max(8px,env(safe-area-inset-bottom))] shadow-[0_-1px_1px_rgb(0_0_0/0.12)] rtl:divide-x-reverse">
      <Action onPress={onComment}>
        <Picture name="assets/ugc/post_tab_message.webp" class="size-6" />
        {lookupMessage('post_comment')}
      </Action>
      <Action pressed={liked} onPress={() => toggleLike(post).catch(showRequestError)}>
        <Picture name={liked ? 'assets/ugc/ic_24_post_like.webp' : 'assets/ugc/post_discover_like.webp'} class="size-6" />
        {lookupMessage(liked ? 'post_liked' : 'post_like')} {formatFeedCount(statistics?.attitudeCount ?? 0)}
      </Action>
      {creator?.uid !== currentUserId.value && (
        <Action onPress={() => toChatByUid(creator?.uid ?? 0n, { from_function: 'post_content' })}>
          <Picture name="assets/ugc/post_discover_comments.webp" class="size-6" />
          {lookupMessage('post_chat')}
        </Action>
      )}
    </footer>
  );
}

/**
 * Without pressed the attribute is left out, and the button isn't announced as one that can be on
 * or off. The result of onPress is not awaited, which is why the like catches its own error.
 */
const Action = ({ pressed, onPress, children }: { pressed?: boolean; onPress: () => unknown; children: ComponentChildren }) => (
  <button
    type="button"
    aria-pressed={pressed}
    class="pressable flex min-h-11 flex-auto items-center justify-center gap-1 px-1 text-sm"
    onClick={() => void onPress()}
  >
    {children}
  </button>
);
