/*
 * Draws one button whose look and action follow from how two people stand. The relation is read
 * from the contact's signal at each render, so the button changes when following or unfollowing
 * updates the contact.
 */
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { contactOf, isFollowedBy, isFollowing, Relation } from './contacts';
import { followAndTell, unfollowUser } from './following';

interface FollowButtonProps {
  uid: bigint;
  /**
   * Passed on to followAndTell to say where the following began; unfollowing doesn't use it.
   */
  source: string;
  /** Shows nothing for whom the person follows already, in lists of just them. */
  onlyToFollow?: boolean;
  /** A plus instead of the word, where names need the place. */
  brief?: boolean;
}

/** Follows somebody; says how the two stand, and lets go again. */
export function FollowButton({ uid, source, onlyToFollow, brief }: FollowButtonProps) {
  // Nobody can follow themselves, so lists may hold the person without a check of their own.
  if (uid === currentUserId.value) return null;
  // A contact that isn't known yet is treated as a stranger and offers "follow".
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  if (isFollowing(relation)) {
    if (onlyToFollow) return null;
    // Nothing is undone until the dialog is confirmed.
    const unfollow = () => showTwoButtonDialog({ message: lookupMessage('my_cancel_attention_hint'), onConfirm: () => unfollowUser(uid) });
    return (
      <CapsuleButton look="outline" size="small" class="min-w-20.5 shrink-0 font-normal! text-ink-quiet!" onPress={unfollow}>
        {lookupMessage(relation === Relation.FRIEND ? 'tip_friends' : 'search_contact_following')}
      </CapsuleButton>
    );
  }
  const follow = () => followAndTell(uid, source);
  // Also names the brief button, whose plus has no words for a screen reader.
  const label = lookupMessage(isFollowedBy(relation) ? 'follow_back' : 'follow');
  if (brief) {
    return (
      <CompactIconButton label={label} class="size-7 bg-ink text-surface" onPress={follow}>
        <Picture name="assets/channel/ic_follow.png" class="size-4" />
      </CompactIconButton>
    );
  }
  return (
    <CapsuleButton look="dark" size="small" class="min-w-20.5 shrink-0" onPress={follow}>
      {label}
    </CapsuleButton>
  );
}
