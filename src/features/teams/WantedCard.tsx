import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { userSettingGetBool, userSettingSet } from '#core/store/userSettings';
import { toChatByUid } from '#features/chat';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { PostMedia } from '#features/posts/PostMedia';
import { actionsAgainst } from '#features/posts/postActions';
import { writtenText } from '#features/posts/timeText';
import { lookupMessage } from '#l10n';
import type { WantedPost } from '#proto/friendship/wanted_posts_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { CompactIconButton } from '#ui/CompactIconButton';
import { GameTagChip } from '#ui/chips';
import { showActionSheet, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';
import { answerCard, chosenTags } from './greeting';

/** Somebody who looks for people to play with: who, how they play, what they wish for. */
export function WantedCard({ post, action }: { post: WantedPost; action?: ComponentChildren }) {
  const { userInfo, content, tags, attachments, updateAt, postId, topicInfo } = post;
  if (!userInfo) return null;
  const { uid, nickname, gender } = userInfo;
  return (
    // Whoever is tapped comes wholly into view, and is found there again on the way back.
    <article
      class="mx-4 mb-3 scroll-my-16 rounded-card bg-ink/5 p-4"
      onPointerUp={({ currentTarget }) => currentTarget.scrollIntoView({ block: 'nearest', behavior: 'smooth' })}
    >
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
            <Greeting post={post} />
            <CompactIconButton
              label={lookupMessage('more')}
              class="-me-2 size-9"
              onPress={() => void showActionSheet(actionsAgainst(postId), { inRoom: true })}
            >
              <Picture name="assets/ugc/ico_nav_dynamic_more.webp" class="size-5" />
            </CompactIconButton>
          </>
        )}
      </header>
      <p dir="auto" class="mt-3 w-fit whitespace-pre-wrap break-words text-sm">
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
        {content}
      </p>
      <PostMedia attachments={attachments} />
      <div class="mt-3 flex flex-wrap gap-1.5 empty:hidden">
        {chosenTags(tags).map((tag) => (
          <GameTagChip key={tag}>{tag}</GameTagChip>
        ))}
      </div>
    </article>
  );
}

/** Answers the card, and then leads to the conversation. */
function Greeting({ post: { userInfo, postId } }: { post: WantedPost }) {
  const answeredKey = `teamWallPoked_${postId}`;
  const greeted = useSignal(userSettingGetBool(answeredKey));
  const { uid, nickname: name } = userInfo!;
  async function press() {
    if (greeted.value) return void toChatByUid(uid, { name, from_function: 'teamwall' });
    await answerCard(postId);
    userSettingSet(answeredKey, true);
    greeted.value = true;
  }
  return (
    <CapsuleButton
      size="small"
      look={greeted.value ? 'outline' : 'accent'}
      class="shrink-0"
      icon={!greeted.value && <Picture name="assets/play_wall/ic_taps.webp" class="size-4" />}
      onPress={() => press().catch(showRequestError)}
    >
      {lookupMessage(greeted.value ? 'order_detail_go_to_chat_btn' : 'channel_user_say_hi')}
    </CapsuleButton>
  );
}
