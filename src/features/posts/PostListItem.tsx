import { useSignal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { openPage } from '#core/pages';
import type { OpenPage } from '#core/pages/stack';
import { currentUserId } from '#core/session';
import { currentLanguage, lookupMessage } from '#l10n';
import type { Placemark, TopicInfo } from '#proto/ugc/post_pb';
import { formatFeedCount } from '#ui/compactNumber';
import { showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { AuthorRow } from './AuthorRow';
import { commentOnPost } from './comments/commentInput';
import { onRest } from './feed/autoplay';
import { postHidden } from './feed/hiddenPosts';
import { PostMedia } from './PostMedia';
import { PostText } from './PostText';
import { isLiked, type Post, postDeleted, toggleLike } from './post';
import { sharePost } from './postActions';

/** How long one looks at a post before it asks what one thinks of it */
const DWELL_MS = 5000;

interface PostListItemProps {
  post: Post;
  /** All posts of this list are by people whom one follows. */
  onlyFollowed?: boolean | undefined;
  /** It stands over all others. */
  pinned?: boolean;
}

/** One post among others. A tap opens it. */
export function PostListItem({ post, onlyFollowed, pinned = false }: PostListItemProps) {
  const item = useRef<HTMLElement>(null);
  const isDwelt = useSignal(false);
  useEffect(
    () =>
      onRest(item.current!, DWELL_MS, () => {
        isDwelt.value = true;
      }),
    [],
  );
  return (
    <article ref={item} class="relative bg-surface px-4 pt-4 pb-2 in-room:bg-transparent">
      <OpenPost post={post} />
      {pinned && <Picture name="assets/ugc/ugc_item_top_ic.png" class="absolute inset-e-0 top-0 size-7.5" />}
      <AuthorRow post={post} onlyFollowed={onlyFollowed} />
      <PostContent post={post} />
      <ActionBar post={post} item={item} />
      {isDwelt.value && <CommentHint post={post} item={item} />}
    </article>
  );
}

/** One post of a person's own page: when, and what. */
export function TimelineItem({ post }: { post: Post }) {
  const { content, topicInfo, attachments, createAt } = post.value;
  const date = new Date(Number(createAt));
  const year = date.getFullYear() === new Date().getFullYear() ? undefined : 'numeric';
  return (
    <article class="relative flex bg-surface py-4 pe-4 in-room:bg-transparent">
      <OpenPost post={post} />
      <time class="w-23 shrink-0 ps-4 pe-2 font-semibold text-base">
        {new Intl.DateTimeFormat(currentLanguage.value, { day: 'numeric', month: 'short', year }).format(date)}
      </time>
      <div class="min-w-0 flex-1">
        <PostText content={content} folds />
        <TopicLine topic={topicInfo} />
        <PostMedia attachments={attachments} most={6} caption={(page) => <PictureCaption post={post} page={page} />} />
      </div>
    </article>
  );
}

const openPost = (post: Post, isComment?: boolean) => openPage('ugcPost', { postId: post.peek().id, isComment });

const OpenPost = ({ post, onTap = () => openPost(post) }: { post: Post; onTap?: (() => unknown) | undefined }) => (
  <button type="button" aria-label={lookupMessage('ugc_post_detail_title')} class="absolute inset-0" onClick={() => void onTap()} />
);

/** What a post says and shows. Its own page shows all of it. */
export function PostContent({ post, whole = false }: { post: Post; whole?: boolean }) {
  const { content, topicInfo, attachments, placemark } = post.value;
  return (
    <>
      <PostText content={content} folds={!whole} />
      <TopicLine topic={topicInfo} />
      <PostMedia
        attachments={attachments}
        most={whole ? undefined : 6}
        caption={(page) => <PictureCaption post={post} page={page} toPost={whole ? page.close : undefined} />}
      />
      <Place placemark={placemark} />
    </>
  );
}

interface PictureCaptionProps {
  post: Post;
  page: OpenPage;
  /** Where the post stands right below, the way to it is back. */
  toPost?: (() => void) | undefined;
}

/** Who shows a picture, what they say about it, and what one thinks of it. It leaves with the post. */
function PictureCaption({ post, page, toPost }: PictureCaptionProps) {
  useState(() => {
    for (const event of [postDeleted, postHidden]) subscribeEvent(event, (id) => id === post.peek().id && page.close(), page.scope);
  });
  const { content, topicInfo } = post.value;
  return (
    <div class="relative">
      <OpenPost post={post} onTap={toPost} />
      <AuthorRow post={post} detail menu />
      <PostText content={content} folds onMore={toPost ?? (() => void openPost(post))} />
      <TopicLine topic={topicInfo} />
      <ActionBar post={post} toComments={toPost} invites />
    </div>
  );
}

function TopicLine({ topic }: { topic: TopicInfo | undefined }) {
  if (!topic?.name) return null;
  return (
    <button
      dir="auto"
      type="button"
      class="touch-target mb-2 block max-w-full truncate text-accent text-xs"
      onClick={() => void openPage('ugcTopicPost', { topicId: topic.id, topicName: topic.name })}
    >
      #{topic.name}
    </button>
  );
}

function Place({ placemark }: { placemark: Placemark | undefined }) {
  const name = placemark && (placemark.locality || placemark.subAdministrativeArea || placemark.administrativeArea || placemark.cityName);
  if (!name) return null;
  return (
    <p class="mb-2 inline-flex min-h-5.5 max-w-full items-center gap-0.5 rounded-full bg-ink/5 px-1.5 font-semibold text-2xs">
      <Picture name="assets/ugc/ico_dynamic_region.webp" class="size-3.5 shrink-0" />
      <bdi class="truncate">{name}</bdi>
    </p>
  );
}

interface ActionBarProps {
  post: Post;
  /** What shows the post among others */
  item?: RefObject<HTMLElement | null>;
  toComments?: (() => void) | undefined;
  /** Asks for a word about the post. */
  invites?: boolean;
}

function ActionBar({ post, item, invites, toComments = () => void openPost(post, true) }: ActionBarProps) {
  const { attitudeCount = 0, commentCount = 0, shareCount = 0 } = post.value.statistics ?? {};
  const liked = isLiked(post);
  const write = () => void commentOnPost(post, undefined, item?.current);
  return (
    <footer class="flex items-center justify-end gap-4">
      {invites && (
        <button
          type="button"
          class="relative min-h-8 min-w-0 flex-1 truncate rounded-full bg-ink/10 px-3 text-start text-ink-quiet text-xs"
          onClick={write}
        >
          {lookupMessage('ugc_photo_post_comment_hint')}
        </button>
      )}
      <Action label="share_dialog_title" count={shareCount} icon="assets/ugc/ic_share.webp" onPress={() => sharePost(post)} />
      <Action
        label="post_comment"
        count={commentCount}
        icon="assets/ugc/ic_24_post_comment.webp"
        onPress={commentCount ? toComments : write}
      />
      <Action
        label="post_like"
        count={attitudeCount}
        icon={liked ? 'assets/ugc/ic_24_post_like.webp' : 'assets/ugc/like_normal.webp'}
        pressed={liked}
        onPress={() => toggleLike(post).catch(showRequestError)}
      />
    </footer>
  );
}

interface ActionProps {
  label: 'share_dialog_title' | 'post_comment' | 'post_like';
  count: number;
  icon: PictureName;
  pressed?: boolean;
  onPress: () => unknown;
}

const Action = ({ label, count, icon, pressed, onPress }: ActionProps) => (
  <button
    type="button"
    aria-label={`${lookupMessage(label)} ${formatFeedCount(count)}`.trim()}
    aria-pressed={pressed}
    class="pressable relative flex min-h-11 min-w-8 items-center justify-end gap-1 text-ink-quiet text-sm tabular-nums"
    onClick={() => void onPress()}
  >
    {formatFeedCount(count)}
    <Picture name={icon} class="size-4.5" />
  </button>
);

/** Asks somebody who stays with a post for a word about it. */
const CommentHint = ({ post, item }: Pick<ActionBarProps, 'post' | 'item'>) => (
  <button
    type="button"
    class="relative mt-2 flex h-12 w-full animate-appear-late items-center gap-2"
    onClick={() => void commentOnPost(post, undefined, item?.current)}
  >
    <AvatarImage uid={currentUserId.value} size={36} />
    <span class="flex min-h-8 flex-1 items-center rounded-full bg-fill px-3 text-ink-quiet text-sm">
      {lookupMessage('ugc_input_hint_text')}
    </span>
  </button>
);
