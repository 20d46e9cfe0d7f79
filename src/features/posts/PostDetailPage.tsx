/*
 * Loads one post by its id and shows it with its discussion, or else a state for loading, gone or
 * failed. The top bar changes with scrolling: once the discussion reports that the author is out
 * of view, the name and a follow or chat button appear there. Deleting the post or blocking its
 * author closes the page, while blocking somebody else reloads the post and starts the discussion
 * afresh.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import type { PageProps } from '#core/pages';
import { currentUserId } from '#core/session';
import { contactOf, isFollowing, Relation } from '#features/contacts';
import { blocked } from '#features/contacts/blocking';
import { lookupMessage, requestErrorText } from '#l10n';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { AuthorTags, ChatButton, FollowAuthor } from './AuthorRow';
import { Discussion } from './comments/Discussion';
import { isPostGone, loadPost, type Post, postDeleted } from './post';
import { offerPostActions } from './postActions';

/** One post with what people answer. */
export default function PostDetailPage({
  parameters: { postId = 0n, commentId, isComment, isOpenBottomBar = false },
  page,
  scope,
}: PageProps<'ugcPost'>) {
  // A signal within a signal: the outer one is undefined until loading succeeds, the inner one is
  // the post itself. This is why its fields are reached through two peeks below.
  const post = useSignal<Post | undefined>(undefined);
  /** Counts whom the person blocks meanwhile: what those have written goes. */
  const blocks = useSignal(0);
  // Who opens one that is gone already reads so here.
  useState(() => {
    // Subscribed once, through the initializer. A page that has no post loaded stays open when the
    // event comes.
    subscribeEvent(postDeleted, (id) => id === postId && post.peek() && page.close(), scope);
    subscribeEvent(
      blocked,
      (uid) => {
        // With the author blocked nothing is left to show, so the page closes and the reload is
        // skipped.
        if (uid === post.peek()?.peek().creator?.uid) return page.close();
        // Serves as the key of Discussion: going from 0 to 1 mounts a new one, which drops what
        // the old one held.
        blocks.value++;
        void load(); // counts fewer comments
      },
      scope,
    );
  });
  const failure = useSignal<unknown>(undefined);
  /** The author has scrolled out of view, and stands in the top bar instead. */
  const isPastAuthor = useSignal(false);
  // A count, not a flag, so that each tap gives Discussion a new toTop value, even the second in a
  // row.
  const tapsOnTitle = useSignal(0);
  // Clears the last failure but keeps the post, so a reload doesn't flash the loading view.
  async function load() {
    failure.value = undefined;
    try {
      post.value = await loadPost(postId);
    } catch (error) {
      failure.value = error;
    }
  }
  // "void" makes the effect return undefined; a returned promise would be taken for a cleanup
  // function.
  useEffect(() => void load(), []);

  const loaded = post.value;
  // A loaded post comes first, so a failed reload after a block doesn't replace it with an error.
  // Without one, a post that is gone gets a plain message, while other failures offer a retry.
  // After a block, writes turns false, so the new discussion isn't told to write again.
  return (
    <div class="in-room flex size-full flex-col bg-surface [--color-panel:var(--color-night)]">
      <ThemedTopBar
        title={
          loaded && isPastAuthor.value ? (
            <AuthorTitle post={loaded} onTap={() => tapsOnTitle.value++} />
          ) : (
            lookupMessage('ugc_post_detail_title')
          )
        }
        actions={
          loaded && (
            <>
              {isPastAuthor.value && <FollowOrChat post={loaded} />}
              <CompactIconButton
                label={lookupMessage('more')}
                onPress={() => void offerPostActions(loaded, { mayShare: true, onHidden: page.close })}
              >
                <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-6" />
              </CompactIconButton>
            </>
          )
        }
      />
      {loaded ? (
        <Discussion
          key={blocks.value}
          post={loaded}
          startsWithComment={isComment === true || Boolean(commentId)}
          soughtId={commentId}
          writes={isOpenBottomBar && !blocks.value}
          toTop={tapsOnTitle.value}
          onPastAuthor={(past) => {
            isPastAuthor.value = past;
          }}
        />
      ) : isPostGone(failure.value) ? (
        <EmptyStateView picture="assets/default/empty_gone.webp" text={requestErrorText(failure.value)} />
      ) : failure.value ? (
        <NetworkErrorView error={failure.value} onRetry={load} />
      ) : (
        <LoadingView />
      )}
    </div>
  );
}

/** Whose post it is. A tap on the name leads back up to it. */
const AuthorTitle = ({ post, onTap }: { post: Post; onTap: () => void }) => (
  <span class="flex animate-appear-late flex-col items-center font-semibold text-sm">
    <button type="button" class="touch-target max-w-full truncate" onClick={onTap}>
      <bdi>{post.value.creator?.nickname}</bdi>
    </button>
    <AuthorTags post={post} most={2} />
  </span>
);

function FollowOrChat({ post }: { post: Post }) {
  const { creator } = post.value;
  if (!creator || creator.uid === currentUserId.value) return null;
  // Makes the same choice as the author's row. The contact's signal is read while drawing, so
  // after a follow the chat button takes over.
  return isFollowing(contactOf(creator.uid).value?.relation ?? Relation.RELATION_UNDEFINED) ? (
    <ChatButton uid={creator.uid} />
  ) : (
    <FollowAuthor post={post} />
  );
}
