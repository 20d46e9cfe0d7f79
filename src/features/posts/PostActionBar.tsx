/*
 * Holds the buttons under a post for sharing, commenting and liking, and the ways to the post's
 * own page. PostActionBar takes its counts and the liked state from the post's signal, so they
 * follow the post wherever it is shown. The work itself is left to the post, share and comment
 * modules.
 */
import type { RefObject } from 'preact';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { formatFeedCount } from '#ui/tell/compactNumber';
import { commentOnPost } from './comments/commentInput';
import { isLiked, type Post, toggleLike } from './post';
import { sharePost } from './postActions';

/**
 * Uses peek, so a component that calls this doesn't subscribe to the post. With isComment true,
 * the post's page starts at the comments.
 */
export const openPost = (post: Post, isComment?: boolean) => openPage('ugcPost', { postId: post.peek().id, isComment });

/** Lies under what shows a post: a tap between its buttons leads to its own page. */
export const OpenPost = ({ post, onTap = () => openPost(post) }: { post: Post; onTap?: (() => unknown) | undefined }) => (
  <button type="button" aria-label={lookupMessage('ugc_post_detail_title')} class="absolute inset-0" onClick={() => void onTap()} />
);

interface PostActionBarProps {
  post: Post;
  /** What shows the post among others */
  item?: RefObject<HTMLElement | null>;
  /**
   * Replaces the way to the comments where they are already near; left out, the post's own page
   * opens at them.
   */
  toComments?: (() => void) | undefined;
  /** Asks for a word about the post. */
  invites?: boolean;
}

/** Passing on, comments, likes: how many there are, and the person's own. */
export function PostActionBar({ post, item, invites, toComments = () => void openPost(post, true) }: PostActionBarProps) {
  // A post without statistics counts as zero of each.
  const { attitudeCount = 0, commentCount = 0, shareCount = 0 } = post.value.statistics ?? {};
  const liked = isLiked(post);
  // The ref is read on the tap, not while drawing, because it is filled once the element is
  // mounted.
  const write = () => void commentOnPost(post, undefined, item?.current);
  // The comment button depends on the count: with 3 comments it leads to them, with 0 it starts
  // writing the first one. A failed like is caught here and shown, since Action drops the promise
  // it gets back.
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
  /**
   * Left out for share and comment: an undefined aria-pressed isn't rendered, so they aren't
   * announced as toggles.
   */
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
