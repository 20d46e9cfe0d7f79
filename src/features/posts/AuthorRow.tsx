/*
 * Draws who wrote a post and what one can do about them: avatar, name, tags, and buttons to
 * follow, chat or open more actions. AuthorRow reads the signals of the post, the contact and the
 * presence while it draws, so a change in one of them redraws it. The tags and the two buttons
 * stand on their own because the post's page also puts them in its top bar. Taps on the avatar,
 * the name or the follow button also report interest in the post.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { toChatByUid } from '#features/chat';
import { contactOf, followAndTell, isFollowing, Relation } from '#features/contacts';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { presenceOf, roomIdOf } from '#features/contacts/presence';
import { rankOfCard } from '#features/profile/gameCards/gameCard';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { PostType } from '#proto/ugc/post_pb';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';
import { TapGuard } from '#ui/press/TapGuard';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import { GameChip } from './GameChips';
import { Behavior, type Post, tellInterest } from './post';
import { offerPostActions } from './postActions';
import { writtenText } from './timeText';

interface AuthorRowProps {
  /**
   * Read through .value while drawing, so the row follows later changes to the post.
   */
  post: Post;
  /** Where the post stands alone, it tells when it was written, and offers to follow. */
  detail?: boolean | undefined;
  /** Offers what can be done with the post; among others, unless it is one's own. */
  menu?: boolean;
  /** All in this list are followed: nothing needs to say so. */
  onlyFollowed?: boolean | undefined;
}

/** Who wrote a post, and what one can do about them. */
export function AuthorRow({ post, detail, menu, onlyFollowed }: AuthorRowProps) {
  const { creator, createAt } = post.value;
  // A post without a creator gets no row. No hook runs in this component, so leaving early upsets
  // no hook order.
  if (!creator) return null;
  const { uid, nickname, nicknameColorsSet } = creator;
  // Somebody without a contact entry counts as RELATION_UNDEFINED, so isFollowing gets a relation
  // in either case.
  const follows = isFollowing(contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED);
  const isMine = uid === currentUserId.value;
  // Decides what the avatar does: with a room id a tap leads into that room, without one to the
  // profile. The name leads to the profile in both cases.
  const roomId = roomIdOf(presenceOf(uid).value);

  // Interest is reported before the import, so loading the room code doesn't hold the report back.
  // That code is fetched on a tap, not with the list.
  async function visit() {
    tellInterest(post, Behavior.ENTER_CHANNEL);
    await (await import('#features/room/enterInvited')).lookInto(roomId);
  }
  function openProfile() {
    void openPage('myHome', { uid });
    tellInterest(post, Behavior.VIEW_PROFILE);
  }
  // One's own post gets neither follow nor chat. For others, "follow" shows just with detail and
  // while they aren't followed yet; otherwise the chat button takes its place. The menu falls back
  // to its default when the prop is undefined: shown in lists for others' posts, hidden with
  // detail or on one's own. An explicit true, as under a picture, shows it even with detail.
  return (
    <header class="mb-2 flex items-center gap-3">
      <TapGuard
        label={roomId ? `${nickname}: ${lookupMessage('user_home_in_room')}` : nickname}
        class="relative shrink-0"
        onTap={roomId ? visit : openProfile}
      >
        <OnlineAvatar uid={uid} size={48} />
      </TapGuard>
      <div class="min-w-0 flex-1">
        {/* In a list the whole name matters more than that one follows them. */}
        <p class={`flex h-[1lh] items-center gap-x-1.5 overflow-hidden text-sm ${detail ? '' : 'flex-wrap'}`}>
          <button type="button" class="relative min-w-0 max-w-full truncate font-semibold" onClick={openProfile}>
            <ColoredNameText
              name={nickname}
              colors={nicknameColorsSet?.lightNicknameColors}
              darkColors={nicknameColorsSet?.darkNicknameColors}
            />
          </button>
          {follows && !detail && !onlyFollowed && (
            <span class="shrink-0 rounded-full bg-accent/10 px-1.5 text-2xs text-accent">{lookupMessage('search_contact_following')}</span>
          )}
          {detail && <span class="shrink-0 text-2xs text-ink-quiet">{writtenText(Number(createAt))}</span>}
        </p>
        <AuthorTags post={post} />
      </div>
      {!isMine && (detail && !follows ? <FollowAuthor post={post} /> : <ChatButton uid={uid} />)}
      {(menu ?? !(isMine || detail)) && (
        <button
          type="button"
          aria-label={lookupMessage('more')}
          class="touch-target text-ink-quiet"
          onClick={() => void offerPostActions(post)}
        >
          <Picture name="assets/home/general_more1.webp" class="size-4.5" />
        </button>
      )}
    </header>
  );
}

/** What the author is in Vemo, then how they play. */
export function AuthorTags({ post, most }: { post: Post; most?: number }) {
  const { creator, tag } = post.value;
  // With most undefined, slice(0, undefined) keeps all identity tags.
  const official = (creator?.identityTags ?? []).slice(0, most).map(({ name }) => formatIgnoringPound(name));
  // Room left for game chips. With most = 2 and one identity tag, free is 1 and just the standing
  // chip fits; with two tags it is 0 and no game chip shows. Without most there is room for both.
  // The second chip also needs a rank name: without one, the first chip already shows the game's
  // name and it would appear twice.
  const free = most === undefined ? 2 : most - official.length;
  if (!official.length && !(tag && free)) return null;
  return (
    // One line: what doesn't fit wraps out of sight as a whole.
    <p class="mt-0.5 flex h-[1.25rem] flex-wrap gap-1 overflow-hidden *:shrink-0">
      {official.map((name) => (
        <GameTagChip key={name} icon={<Picture name="assets/ugc/ic_ugc_post_tag_official.webp" class="size-3" />}>
          {name}
        </GameTagChip>
      ))}
      {tag && free > 0 && <GameChip card={tag} uid={creator?.uid ?? 0n} />}
      {tag && free > 1 && rankOfCard(tag)?.name && <GameChip isGame card={tag} uid={creator?.uid ?? 0n} />}
    </p>
  );
}

export function FollowAuthor({ post }: { post: Post }) {
  const { creator, type } = post.value;
  async function follow() {
    // Callers draw this button just for a post with a creator, which the "!" relies on. Interest
    // is told after the follow call has finished, so a rejected call reports none.
    await followAndTell(creator!.uid, type === PostType.POST_TYPE_PLAYMATE_WANTED ? 'team_wall' : 'post_content');
    tellInterest(post, Behavior.FOLLOW);
  }
  return (
    <TapGuard class="touch-target h-6 shrink-0 rounded-full bg-deep px-3 text-white text-xs" onTap={follow}>
      {lookupMessage('follow')}
    </TapGuard>
  );
}

/**
 * Needs a uid and no post, so it serves both the row and the top bar.
 */
export const ChatButton = ({ uid }: { uid: bigint }) => (
  <button
    type="button"
    class="pressable touch-target flex min-h-6 shrink-0 items-center gap-1 rounded-full bg-accent/15 px-2.5 text-xs"
    onClick={() => void toChatByUid(uid, { from_function: 'post_content' })}
  >
    <Picture name="assets/entertainment/home_make_friends_person_btn_follow.webp" class="size-4 text-accent" />
    {lookupMessage('home_make_friends_person_btn_chat')}
  </button>
);
