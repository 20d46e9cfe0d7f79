import { chatBackgroundOf } from '#features/contacts/chatBackgrounds';
import { intimacyWith } from '#features/people/standing';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** Lies behind the messages when one of the two is a VIP of rank, or when they are close to each other. */
export function Background({ uid }: { uid: bigint }) {
  const { badgeLevel = 0, background } = intimacyWith(uid) ?? {};
  const address = chatBackgroundOf(uid).value || (badgeLevel > 0 && background?.imBackgroundUrl);
  return address ? <NetworkImageView address={address} class="absolute inset-0 -z-10 size-full" /> : null;
}
