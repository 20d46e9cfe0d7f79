import { useSignal } from '@preact/signals';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { type Mention, parseMentions } from '#core/mentions';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { FollowButton } from '#features/contacts/FollowButton';
import { openShareSheet } from '#features/share';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { PostMedia } from './PostMedia';
import { isLiked, type Post, toggleLike } from './post';
import { offerPostActions } from './postActions';
import { writtenText } from './timeText';

interface PostListItemProps {
  post: Post;
  /** On the post's own page the text is whole and a tap leads nowhere. */
  detail?: boolean;
  onComment?: () => void;
}

/** One post wherever posts are listed, and at the head of its own page. */
export function PostListItem({ post, detail, onComment }: PostListItemProps) {
  const { id, creator, createAt, attachments, topicInfo } = post.value;
  const open = () => void openPage('ugcPost', { postId: id });
  if (!creator) return null;
  return (
    <article class="bg-surface px-4 pt-4 pb-2 in-room:bg-transparent">
      <header class="flex items-center gap-2">
        <button type="button" aria-label={creator.nickname} onClick={() => void openPage('myHome', { uid: creator.uid })}>
          <AvatarImage uid={creator.uid} size={40} />
        </button>
        <div class="min-w-0 flex-1">
          <p class="truncate font-semibold text-sm">
            <bdi>{creator.nickname}</bdi>
          </p>
          <p class="text-ink-quiet text-xs">{writtenText(Number(createAt))}</p>
        </div>
        {creator.uid === currentUserId.value ? (
          <button type="button" aria-label={lookupMessage('more')} class="touch-target" onClick={() => void offerPostActions(post)}>
            <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-6" />
          </button>
        ) : (
          <FollowButton uid={creator.uid} source="post" />
        )}
      </header>
      <PostText post={post} whole={detail} onTap={detail ? undefined : open} />
      {topicInfo && (
        <button
          type="button"
          class="mt-2 rounded-full bg-fill px-3 py-1 font-semibold text-link text-xs"
          onClick={() => void openPage('ugcTopicPost', { topicId: topicInfo.id, topicName: topicInfo.name })}
        >
          # {topicInfo.name}
        </button>
      )}
      <PostMedia attachments={attachments} />
      <ActionBar post={post} onComment={onComment ?? open} />
    </article>
  );
}

function PostText({ post, whole, onTap }: { post: Post; whole?: boolean | undefined; onTap?: (() => void) | undefined }) {
  const { content } = post.value;
  const text = useRef<HTMLParagraphElement>(null);
  const isCut = useSignal(false);
  const isOpen = useSignal(Boolean(whole));
  useLayoutEffect(() => {
    isCut.value = !isOpen.value && text.current !== null && text.current.scrollHeight > text.current.clientHeight + 1;
  }, [content]);
  if (!content) return null;
  const words = (
    <p ref={text} dir="auto" class={`whitespace-pre-wrap break-words text-sm ${isOpen.value ? '' : 'line-clamp-4'}`}>
      {parseMentions(content).map((piece, index) =>
        typeof piece === 'string' ? piece : <MentionedName key={index} mention={piece} link={!onTap} />,
      )}
    </p>
  );
  return (
    <div class="mt-2">
      {onTap ? (
        <button type="button" class="block w-full text-start" onClick={onTap}>
          {words}
        </button>
      ) : (
        words
      )}
      {isCut.value && !isOpen.value && (
        <button
          type="button"
          class="font-semibold text-link text-sm"
          onClick={() => {
            isOpen.value = true;
          }}
        >
          {lookupMessage('post_full_text_tip')}
        </button>
      )}
    </div>
  );
}

/** A name leads to its person where the text around it isn't one link already. */
function MentionedName({ mention: { uid, name, shown }, link }: { mention: Mention; link: boolean }) {
  if (!link) return <span class="text-link">{shown}</span>;
  return (
    <button type="button" class="pressable inline text-link" onClick={() => void openPage('myHome', { uid, name })}>
      {shown}
    </button>
  );
}

function ActionBar({ post, onComment }: { post: Post; onComment: () => void }) {
  const { statistics } = post.value;
  const liked = isLiked(post);
  return (
    <footer class="mt-2 flex items-center gap-6 text-ink-quiet text-xs">
      <button
        type="button"
        aria-label={lookupMessage('post_like')}
        aria-pressed={liked}
        class={`pressable flex min-h-11 items-center gap-1 ${liked ? 'text-pink' : ''}`}
        onClick={() => void toggleLike(post).catch(showRequestError)}
      >
        <Picture
          name={liked ? 'assets/ugc/ico_dynamic_like_highlight.webp' : 'assets/ugc/ico_dynamic_details_like_normal.webp'}
          class="size-6"
        />
        {statistics?.attitudeCount || ''}
      </button>
      <button
        type="button"
        aria-label={lookupMessage('ugc_post_comment_title')}
        class="pressable flex min-h-11 items-center gap-1"
        onClick={onComment}
      >
        <Picture name="assets/ugc/ico_dynamic_details_comments.webp" class="size-6" />
        {statistics?.commentCount || ''}
      </button>
      <button
        type="button"
        aria-label={lookupMessage('share_dialog_title')}
        class="pressable flex min-h-11 items-center gap-1"
        onClick={() => void openShareSheet({ kind: 'post', post: post.value })}
      >
        <Picture name="assets/ugc/ico_dynamic_details_share.webp" class="size-6" />
        {statistics?.shareCount || ''}
      </button>
    </footer>
  );
}
