/*
 * Shows the greeting of a new follower in a bubble whose colour tells whether the follow is
 * mutual. The message and the contact list are both asked, and either is enough to turn it green.
 */
import { contactOf, isFollowing } from '#features/contacts';
import { formatIgnoringPound } from '#l10n/serverText';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { Bubble } from './Bubble';
import type { CardProps } from './card';

/** Somebody says that they follow the other from now on. It turns green as soon as they are followed back. */
export function FollowerGreeting({ message, mine, value }: CardProps<'newFollowerMessage'>) {
  // One's own greeting is green anyway. For the other side the class needs its "!" to win over the
  // white ground that the bubble sets. A contact that isn't known yet is checked with relation 0.
  const isAnswered = mine || value.accepted || isFollowing(contactOf(message.sender.id).value?.relation ?? 0);
  const { iconUrl } = message.payload;
  return (
    <Bubble mine={mine} own="green" class={`max-w-61.75 px-4 py-2 ${isAnswered ? 'bg-accent! text-on-accent' : ''}`}>
      {!mine && (
        <span class="absolute -start-2 -top-2 grid size-4.5 place-items-center overflow-hidden rounded-full bg-surface">
          {iconUrl ? (
            <NetworkImageView address={iconUrl} class="size-4.5" />
          ) : (
            <Picture name="assets/im/ico_im_follow.webp" class="size-3" />
          )}
        </span>
      )}
      {formatIgnoringPound(value.localizableContent)}
    </Bubble>
  );
}
