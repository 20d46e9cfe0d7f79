import { useSignal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { currentUserId } from '#core/session';
import { currentLanguage, lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { AuthorRow } from './AuthorRow';
import { commentOnPost } from './comments/commentInput';
import { onRest } from './feed/autoplay';
import { OpenPost, PostActionBar } from './PostActionBar';
import { PostContent } from './PostContent';
import type { Post } from './post';
import { StrengthPrompt } from './StrengthPrompt';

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
      <StrengthPrompt post={post} />
      <PostActionBar post={post} item={item} />
      {isDwelt.value && <CommentHint post={post} item={item} />}
    </article>
  );
}

/** One post of a person's own page: when, and what. */
export function TimelineItem({ post }: { post: Post }) {
  const date = new Date(Number(post.value.createAt));
  const year = date.getFullYear() === new Date().getFullYear() ? undefined : 'numeric';
  return (
    <article class="relative flex bg-surface py-4 pe-4 in-room:bg-transparent">
      <OpenPost post={post} />
      <time class="w-23 shrink-0 ps-4 pe-2 font-semibold text-base">
        {new Intl.DateTimeFormat(currentLanguage.value, { day: 'numeric', month: 'short', year }).format(date)}
      </time>
      <div class="min-w-0 flex-1">
        <PostContent post={post} place={false} />
      </div>
    </article>
  );
}

/** Asks somebody who stays with a post for a word about it. */
const CommentHint = ({ post, item }: { post: Post; item: RefObject<HTMLElement | null> }) => (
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
