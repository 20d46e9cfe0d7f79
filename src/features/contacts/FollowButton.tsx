import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showTwoButtonDialog } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { contactOf, isFollowedBy, isFollowing, Relation } from './contacts';
import { followAndTell, unfollowUser } from './following';

interface FollowButtonProps {
  uid: bigint;
  source: string;
  /** Shows nothing for whom the person follows already, in lists of just them. */
  onlyToFollow?: boolean;
}

/** Follows somebody; says how the two stand, and lets go again. */
export function FollowButton({ uid, source, onlyToFollow }: FollowButtonProps) {
  if (uid === currentUserId.value) return null;
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  if (isFollowing(relation)) {
    if (onlyToFollow) return null;
    const unfollow = () => showTwoButtonDialog({ message: lookupMessage('my_cancel_attention_hint'), onConfirm: () => unfollowUser(uid) });
    return (
      <CapsuleButton look="outline" size="small" class="min-w-20.5 shrink-0 font-normal! text-ink-quiet!" onPress={unfollow}>
        {lookupMessage(relation === Relation.FRIEND ? 'tip_friends' : 'search_contact_following')}
      </CapsuleButton>
    );
  }
  return (
    <CapsuleButton look="dark" size="small" class="min-w-20.5 shrink-0" onPress={() => followAndTell(uid, source)}>
      {lookupMessage(isFollowedBy(relation) ? 'follow_back' : 'follow')}
    </CapsuleButton>
  );
}
