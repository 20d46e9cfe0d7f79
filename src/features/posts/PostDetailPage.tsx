import { useSignal } from '@preact/signals';
import { useEffect, useMemo, useRef, useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { SortType } from '#proto/ugc/comments_pb';
import type { CommentInfo } from '#proto/ugc/post_pb';
import { BadgeTabBar } from '#ui/BadgeTabBar';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showRequestError } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { TextField } from '#ui/TextField';
import { ThemedTopBar, TopBarAction } from '#ui/ThemedTopBar';
import { createTabController } from '#ui/tabs';
import { CommentRow } from './CommentRow';
import { createComments, writeComment } from './comments';
import { PostListItem } from './PostListItem';
import { loadPost, type Post, postDeleted } from './post';
import { offerPostActions } from './postActions';

/** One post with what people answer. */
export default function PostDetailPage({ parameters: { postId = 0n }, page, scope }: PageProps<'ugcPost'>) {
  useState(() => subscribeEvent(postDeleted, (id) => id === postId && page.close(), scope));
  const post = useSignal<Post | undefined>(undefined);
  const failed = useSignal(false);
  async function load() {
    failed.value = false;
    try {
      post.value = await loadPost(postId);
    } catch {
      failed.value = true;
    }
  }
  useEffect(() => void load(), []);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('ugc_post_detail_title')}
        actions={
          post.value && (
            <CompactIconButton label={lookupMessage('more')} onPress={() => void offerPostActions(post.peek()!)}>
              <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-6" />
            </CompactIconButton>
          )
        }
      />
      {post.value ? <Discussion post={post.value} /> : failed.value ? <NetworkErrorView onRetry={load} /> : <LoadingView />}
    </div>
  );
}

const orders = [SortType.HOT, SortType.NEW] as const;

function Discussion({ post }: { post: Post }) {
  const tabs = useMemo(() => createTabController(), []);
  const lists = useMemo(() => orders.map((order) => createComments(post, order)), [post]);
  const text = useSignal('');
  const replyTo = useSignal<CommentInfo | undefined>(undefined);
  const input = useRef<HTMLDivElement>(null);
  const focus = () => input.current?.querySelector<HTMLElement>('input,textarea')?.focus();
  const list = lists[tabs.index.value]!;

  async function send() {
    const content = text.value.trim();
    if (!content) return;
    try {
      const comment = await writeComment(post, content, replyTo.value);
      text.value = '';
      if (comment && !replyTo.value) for (const one of lists) one.items.value = [comment, ...one.items.value];
      else for (const one of lists) void one.refresh();
      replyTo.value = undefined;
    } catch (error) {
      showRequestError(error);
    }
  }

  const replyName = replyTo.value?.creator?.nickname;
  return (
    <>
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView text={lookupMessage('ugc_page_detail_comment_empty')} />}
        header={
          <>
            <PostListItem post={post} detail onComment={focus} />
            <div class="flex items-center justify-between border-fill border-t-8 px-4 py-1">
              <h2 class="font-bold text-sm">
                {lookupMessage('ugc_post_comment_title')} ({post.value.statistics?.commentCount ?? 0})
              </h2>
              <BadgeTabBar
                controller={tabs}
                tabs={[{ label: lookupMessage('ugc_tab_topic_popular') }, { label: lookupMessage('ugc_tab_topic_latest') }]}
              />
            </div>
          </>
        }
      >
        {(comment) => (
          <CommentRow
            post={post}
            comment={comment}
            onReply={(to) => {
              replyTo.value = to;
              focus();
            }}
            onDeleted={() => {
              for (const one of lists) one.items.value = one.items.value.filter(({ id }) => id !== comment.id);
            }}
          />
        )}
      </PullRefreshList>
      <div ref={input} class="flex shrink-0 items-end gap-2 border-divider border-t px-4 pt-2 pb-[max(8px,env(safe-area-inset-bottom))]">
        <TextField
          value={text}
          label={lookupMessage('ugc_input_hint_text')}
          hint={replyName ? lookupMessage('ugc_input_hint_text_reply_to', { nickName: replyName }) : lookupMessage('ugc_input_hint_text')}
          lines={4}
          maxLength={500}
          class="min-w-0 flex-1"
        />
        <TopBarAction onPress={send} disabled={!text.value.trim()}>
          {lookupMessage('channel_bottom_game_send')}
        </TopBarAction>
      </div>
    </>
  );
}
