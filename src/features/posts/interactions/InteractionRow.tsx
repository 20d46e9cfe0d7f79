/*
 * Draws one entry in the list of interactions, in one of two shapes chosen by the case of its
 * content. A group invitation leads to the group's chat and offers to join; anything else goes to
 * the reaction row, which handles comments and posts and draws nothing for other cases. A reaction
 * has three targets: the picture opens the person's home, the text and the preview both open the
 * post, and the button starts an answer.
 */
import { openPage } from '#core/pages';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { openGroupChat } from '#features/groups/openGroupChat';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { type Feed_InteractiveMsg_GroupInviteInteractMsg, InteractType } from '#proto/ugc/feeds/feeds_pb';
import type { PostInfo } from '#proto/ugc/post_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { TapGuard } from '#ui/press/TapGuard';
import { commentOnPost } from '../comments/commentInput';
import { coverOf } from '../cover';
import { StandingChip } from '../GameChips';
import { NamesInText } from '../NamesInText';
import { PostCover } from '../PostCover';
import { recallPost } from '../post';
import { writtenText } from '../timeText';
import type { Interaction } from './interactions';

export const InteractionRow = ({ interaction }: { interaction: Interaction }) =>
  interaction.interaction.case === 'groupInvite' ? (
    <Invitation invitation={interaction.interaction.value} interaction={interaction} />
  ) : (
    <Reaction interaction={interaction} />
  );

/** Somebody thinks that the person would like a group. */
function Invitation({
  invitation: { groupInfo, inviteId },
  interaction: { userInfo, createAt },
}: {
  invitation: Feed_InteractiveMsg_GroupInviteInteractMsg;
  interaction: Interaction;
}) {
  // Without the group there is nothing to open or join, so the row stays empty.
  if (!groupInfo) return null;
  const { groupId, name } = groupInfo;
  return (
    <div class="flex items-center gap-3 px-4 py-3">
      <TapGuard class="flex min-w-0 flex-1 gap-3 text-start" onTap={() => void openGroupChat(groupInfo)}>
        <GroupAvatar group={groupInfo} size={48} />
        <span class="flex min-w-0 flex-1 flex-col items-start gap-0.5">
          <bdi class="max-w-full truncate font-semibold text-base">{name}</bdi>
          <span class="text-link text-xs">
            <bdi>{userInfo?.nickName}</bdi>: {lookupMessage('invite_you_join_group')}
          </span>
          <span class="text-ink-quiet text-xs">{writtenText(Number(createAt))}</span>
        </span>
      </TapGuard>
      <EnterGroupButton groupId={groupId} name={name} inviteId={inviteId} />
    </div>
  );
}

/** Somebody liked, answered or mentioned: who, what they wrote, and under which post. */
function Reaction({ interaction: { interaction, userInfo, operatorTag, createAt } }: { interaction: Interaction }) {
  // Narrows the content to the two cases that share type, post and isDelete, which the lines below
  // rely on.
  if (!userInfo || (interaction.case !== 'comment' && interaction.case !== 'post')) return null;
  const { uid, nickName } = userInfo;
  const { type, post, isDelete } = interaction.value;
  // Undefined when the reaction is to the post itself. Much below depends on this: the wording for
  // a like, the text shown, where the page opens and what an answer is addressed to.
  const comment = interaction.case === 'comment' ? interaction.value.comment : undefined;
  const isLike = type === InteractType.LIKE;
  // For an answer to a comment the page gets the id of the parent, otherwise that of the comment
  // itself: parentId 5 and id 8 give 5, parentId 0 and id 8 give 8. The || matters, since ?? would
  // keep the 0. For a reaction to the post no comment is passed, and without a post the tap does
  // nothing.
  const open = () => post && openPage('ugcPost', { postId: post.id, commentId: comment?.parentId || comment?.id });
  // What is shown depends on the kind. A like of a post has just its line of explanation, while a
  // like of a comment also quotes that comment. Comments and mentions show their text, or that of
  // the post if there is no comment, and a button to answer. Once deleted, the text and the button
  // are gone and a notice takes the place of the preview.
  return (
    <div class="flex gap-3 px-4 py-3">
      <button type="button" class="self-start" aria-label={nickName} onClick={() => void openPage('myHome', { uid, name: nickName })}>
        <UserAvatar uid={uid} size={48} />
      </button>
      <div class="flex min-w-0 flex-1 flex-col items-start gap-1">
        <TapGuard class="flex w-full flex-col items-start gap-0.5" onTap={open}>
          <span class="flex max-w-full items-center gap-1.5">
            <bdi class="truncate font-semibold text-base">{nickName}</bdi>
            {operatorTag && <StandingChip card={operatorTag} />}
          </span>
          {isLike && <span class="text-link text-xs">{lookupMessage(comment ? 'tip_like_comment' : 'tip_like_post')}</span>}
          {type === InteractType.AT && <span class="text-link text-xs">{lookupMessage('ugc_interactive_section_at_desc')}</span>}
          {(!isLike || comment) && !isDelete && (
            <span dir="auto" class="line-clamp-2 text-sm">
              {comment?.replyToUser && <span class="text-link">@{comment.replyToUser.nickname} </span>}
              <NamesInText text={comment?.content ?? post?.content ?? ''} />
            </span>
          )}
          <span class="text-ink-quiet text-xs">{writtenText(Number(createAt))}</span>
        </TapGuard>
        {!isLike && !isDelete && post && (
          <CapsuleButton size="small" look="dark" onPress={() => commentOnPost(recallPost(post), comment)}>
            {lookupMessage('ugc_interactive_button_reply')}
          </CapsuleButton>
        )}
      </div>
      <TapGuard
        label={lookupMessage('ugc_post_detail_title')}
        class="size-15 shrink-0 overflow-hidden text-2xs text-ink-quiet"
        onTap={open}
      >
        {isDelete || !post ? lookupMessage('ugc_interactive_content_deleted') : <Preview post={post} />}
      </TapGuard>
    </div>
  );
}

/**
 * Without a small cover picture among the attachments, the beginning of the text stands in for it.
 */
const Preview = ({ post: { attachments, content } }: { post: PostInfo }) =>
  coverOf(attachments)?.small ? (
    <PostCover attachments={attachments} class="size-15" />
  ) : (
    <span dir="auto" class="line-clamp-4 break-words">
      <NamesInText text={content} />
    </span>
  );
