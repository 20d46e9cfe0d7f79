import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { presenceOf, roomIdOf } from './presence';

interface OnlineAvatarProps {
  uid: bigint;
  size: number;
}

/** A person's face that shows whether they are there: a green mark, and a ring with sound while they are in a room. */
export function OnlineAvatar({ uid, size }: OnlineAvatarProps) {
  const isInRoom = roomIdOf(presenceOf(uid).value) > 0n;
  return (
    <UserAvatar uid={uid} size={size} class={`rounded-full ${isInRoom ? 'outline-2 outline-accent outline-offset-1' : ''}`}>
      <PresenceMark uid={uid} />
    </UserAvatar>
  );
}

/** The mark in the corner of a face or photo */
export function PresenceMark({ uid }: { uid: bigint }) {
  const info = presenceOf(uid).value;
  if (roomIdOf(info) > 0n) {
    return (
      <span
        role="img"
        aria-label={lookupMessage('user_home_in_room')}
        class="absolute inset-e-0 bottom-0 flex h-4 w-4 items-center justify-center gap-px rounded-full bg-accent ring-2 ring-surface"
      >
        {['0ms', '-300ms', '-600ms'].map((animationDelay) => (
          <span key={animationDelay} class="h-2 w-0.5 animate-voice rounded-full bg-white" style={{ animationDelay }} />
        ))}
      </span>
    );
  }
  if (!info?.isOnline) return null;
  return (
    <span
      role="img"
      aria-label={lookupMessage('online')}
      class="absolute inset-e-0.5 bottom-0.5 size-2.5 rounded-full bg-accent ring-2 ring-surface"
    />
  );
}
