import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { contactOf, isFollowedBy, isFollowing, Relation } from './contacts';
import { followUser } from './following';

interface FollowButtonProps {
  uid: bigint;
  source: string;
  /** Shows nothing for whom the person follows already, in lists of just them. */
  onlyToFollow?: boolean;
}

/** Follows somebody, or says how the two stand. */
export function FollowButton({ uid, source, onlyToFollow }: FollowButtonProps) {
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  if (isFollowing(relation)) {
    if (onlyToFollow) return null;
    return (
      <span class="flex h-6 min-w-20.5 shrink-0 items-center justify-center rounded-full border border-ink/10 px-2 text-ink-quiet text-xs">
        {lookupMessage(relation === Relation.FRIEND ? 'tip_friends' : 'search_contact_following')}
      </span>
    );
  }
  async function follow() {
    try {
      await followUser(uid, source);
      showLocalizedToast('channel_user_follow_success');
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <CapsuleButton look="dark" size="small" class="min-w-20.5 shrink-0" onPress={follow}>
      {lookupMessage(isFollowedBy(relation) ? 'follow_back' : 'follow')}
    </CapsuleButton>
  );
}
