import type { ComponentChildren } from 'preact';
import { presenceOf, roomIdOf } from '#features/contacts/presence';
import { lookupMessage } from '#l10n';
import { TapGuard } from '#ui/press/TapGuard';

interface CompanionFaceProps {
  uid: bigint;
  name: string;
  /** What a tap does while they are in no room */
  onTap: () => unknown;
  class?: string;
  children: ComponentChildren;
}

/** The photo of a companion. While they are in a room, it leads there. */
export function CompanionFace({ uid, name, onTap, class: className = '', children }: CompanionFaceProps) {
  const roomId = roomIdOf(presenceOf(uid).value);
  const visit = async () => (await import('#features/room/enterInvited')).lookInto(roomId);
  return (
    <TapGuard
      label={roomId ? `${name}: ${lookupMessage('user_home_in_room')}` : name}
      class={`relative shrink-0 ${className}`}
      onTap={roomId ? visit : onTap}
    >
      {children}
    </TapGuard>
  );
}
