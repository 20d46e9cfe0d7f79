/*
 * Draws one post of the wall as a card with its writer, text, media, tags and a last row that
 * depends on whose card it is. One's own card ends with counts, another's with a field for a quick
 * comment. The writer's strength is compared with the viewer's own profile to decide whether it
 * also serves as a link. What is commented from here is written back to the post object, which
 * outlives the card's view.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { mentionPlainText } from '#core/mentions';
import { type OpenPage, openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { myProfile } from '#features/account';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { UserAvatar } from '#features/people/UserAvatar';
import { commentOnPost } from '#features/posts/comments/commentInput';
import { PictureCaption } from '#features/posts/PostContent';
import { PostMedia } from '#features/posts/PostMedia';
import { WrittenText } from '#features/posts/PostText';
import { loadPost } from '#features/posts/post';
import { actionsAgainst } from '#features/posts/postActions';
import { writtenText } from '#features/posts/timeText';
import { chosenTags, recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified } from '#features/profile/gameCards/tiles';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { SayHi } from './SayHi';

/** Somebody who looks for people to play with: who, how they play, what they wish for. */
export function WantedCard({ post, action, class: className = 'mx-4' }: { post: WantedPost; action?: ComponentChildren; class?: string }) {
  // The button that opens the post fills the card but lies behind its content, and "isolate" keeps
  // it from sinking below the card itself. Text and chips therefore let taps fall through to it,
  // while links and buttons in the text take them again. New content needs the same treatment, or
  // it will block the way to the post.
  const { userInfo, content, tags, attachments, updateAt, postId, topicInfo } = post;
  // Without a writer there is nobody to show or greet, so the whole card is left out.
  if (!userInfo) return null;
  const { uid, nickname, gender } = userInfo;
  // May be missing, and is shown just when at least one evaluation stands behind it. An average
  // without any would tell nothing.
  const rating = post.skillIntroduction?.scoreDetail;
  return (
    // Whoever is tapped comes wholly into view, and is found there again on the way back.
    <article
      class={`relative isolate mb-3 scroll-my-16 rounded-card bg-ink/5 p-4 ${className}`}
      onPointerUp={({ currentTarget }) => currentTarget.scrollIntoView({ block: 'nearest', behavior: 'smooth' })}
    >
      <button
        type="button"
        aria-label={lookupMessage('ugc_post_detail_title')}
        class="absolute inset-0 -z-10 rounded-card"
        onClick={() => void openPage('ugcPost', { postId, source: 'playmateWall' })}
      />
      <header class="flex items-center gap-2.5">
        <TapGuard class="flex min-w-0 flex-1 items-center gap-2.5" onTap={() => void openPage('myHome', { uid, name: nickname, gender })}>
          <OnlineAvatar uid={uid} size={44} />
          <span class="min-w-0">
            <span class="flex items-center gap-1 font-semibold text-sm">
              <PersonName uid={uid} name={nickname} onDark class="truncate" />
              <GenderSign gender={gender} class="size-3.5" />
            </span>
            <span class="text-ink-quiet text-xs">{writtenText(Number(updateAt) * 1000)}</span>
          </span>
        </TapGuard>
        {action ?? (
          <>
            <SayHi uid={uid} name={nickname} postId={postId} />
            <CompactIconButton
              label={lookupMessage('more')}
              class="-me-2 size-9"
              onPress={() => void showActionSheet(actionsAgainst(postId), { label: 'more', inRoom: true })}
            >
              <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-5" />
            </CompactIconButton>
          </>
        )}
      </header>
      <p dir="auto" class="pointer-events-none mt-3 w-fit whitespace-pre-wrap break-words text-sm [&_:is(a,button)]:pointer-events-auto">
        {topicInfo && (
          <button
            dir="auto"
            type="button"
            class="me-2 text-accent"
            onClick={() => void openPage('ugcTopicPost', { topicId: topicInfo.id, topicName: topicInfo.name })}
          >
            #{topicInfo.name}
          </button>
        )}
        <WrittenText text={content} />
      </p>
      <div class="mt-2 empty:hidden">
        <PostMedia attachments={attachments} caption={(page) => <CardCaption postId={postId} page={page} />} />
      </div>
      <div class="pointer-events-none mt-3 flex flex-wrap gap-1.5 empty:hidden">
        {chosenTags(tags).map((tag) => (
          <GameTagChip key={tag}>{tag}</GameTagChip>
        ))}
        {uid !== currentUserId.value && <ProvenPower card={tags} />}
        {rating && rating.evaluationCount > 0 && (
          <GameTagChip highlighted icon={<Picture name="assets/ladder_players/im_sk_score_star_yellow.webp" class="size-3" />}>
            {rating.avgScoreComposite} ({rating.evaluationCount})
          </GameTagChip>
        )}
      </div>
      {uid === currentUserId.value ? <Counts post={post} /> : <QuickComment post={post} />}
    </article>
  );
}

/** Whose pictures they are and what one can do about the card, once its page is known */
function CardCaption({ postId, page }: { postId: bigint; page: OpenPage }) {
  // The full post is loaded when the caption is first drawn, not with the card, so a wall of cards
  // doesn't cause a request for each. Until it is there, the picture has no caption.
  const post = useFetched(() => loadPost(postId));
  return post ? <PictureCaption post={post} page={page} /> : null;
}

/** How strong the writer is, as their own screen has shown it; for who hasn't shown theirs, the way to do the same */
function ProvenPower({ card }: { card: TagCollection | undefined }) {
  // The record comes from the card on the post, which belongs to the writer. The viewer's own is
  // looked up separately in their profile.
  const record = recordOfCard(card);
  // The same game is found by the id of the collection. While the profile is not loaded this is
  // undefined, and the viewer counts as one who hasn't shown their strength.
  const own = myProfile.value?.gameTags.find(({ id }) => id === card?.id);
  // Both are needed: a power that isn't identified is not shown, and neither is an identified
  // record without a power.
  if (!record?.power || !isIdentified(record)) return null;
  // Whoever has shown theirs needs no way there, so the button is disabled and loses its arrow. It
  // then also keeps the row's "pointer-events-none", and a tap on it opens the post like the rest
  // of the card. While enabled it takes taps itself.
  const isTold = isIdentified(recordOfCard(own));
  return (
    <button
      type="button"
      disabled={isTold}
      title={isTold ? undefined : lookupMessage('game_orc_power_ugc_title')}
      class="pressable touch-target enabled:pointer-events-auto disabled:opacity-100"
      onClick={() => void openPage('gameORCGuide', { source: 'post_guide' })}
    >
      <GameTagChip highlighted icon={<Picture name="assets/my/game_orc_power_ugc_ic_power.webp" class="size-3.5" />}>
        <span class="flex items-center gap-0.5">
          {lookupMessage('mlbb_tag_power')}: {record.power}
          {!isTold && <Picture name="assets/my/game_orc_power_ugc_arrows.webp" class="size-3" />}
        </span>
      </GameTagChip>
    </button>
  );
}

/** What others have made of one's own card */
function Counts({ post: { statistics } }: { post: WantedPost }) {
  // A post without statistics gives undefined for all three, which the default in the loop below
  // turns into 0. "as const" keeps the rows as tuples, so that each label remains a known message
  // key.
  const counts = [
    ['assets/home/discover_comments.webp', statistics?.commentCount, 'post_comment'],
    ['assets/home/ic_share.webp', statistics?.shareCount, 'channel_detail_share'],
    ['assets/home/discover_like.webp', statistics?.attitudeCount, 'post_like'],
  ] as const;
  return (
    <p class="pointer-events-none mt-3 flex justify-end gap-6 text-ink-quiet text-xs">
      {counts.map(([picture, count = 0, label]) => (
        <span key={picture} class="flex items-center gap-1">
          <Picture name={picture} label={lookupMessage(label)} class="size-4" />
          {count}
        </span>
      ))}
    </p>
  );
}

/** A few words under the card, written without leaving the wall; what one has said there stays in sight. */
function QuickComment({ post }: { post: WantedPost }) {
  // The signal takes its first value from the post and ignores it on later renders. A view made
  // anew starts from the post again, which is why the comment must be stored there too.
  const said = useSignal(post.tapComment);
  async function write() {
    // The wall's post is not enough for commenting, so the full one is loaded first. If no comment
    // comes back, the words shown stay as they were. A failure in either step rejects the promise,
    // and the click handler shows it as a request error.
    const comment = await commentOnPost(await loadPost(post.postId));
    // The card itself knows it, too: out of sight, its view is taken down.
    if (comment) post.tapComment = said.value = comment.content;
  }
  return (
    <button
      type="button"
      class="pressable touch-target mt-3 flex min-h-8 w-full items-center gap-2 rounded-full bg-ink/5 p-1 text-start text-xs"
      onClick={() => void write().catch(showRequestError)}
    >
      <UserAvatar uid={currentUserId.value} size={24} />
      {said.value ? (
        <bdi class="truncate">{mentionPlainText(said.value)}</bdi>
      ) : (
        <span class="text-ink-quiet">{lookupMessage('play_wall_item_comment_box_hint')}</span>
      )}
    </button>
  );
}
