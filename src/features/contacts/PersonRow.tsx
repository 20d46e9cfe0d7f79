import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { lookupMessage } from '#l10n';
import { TapGuard } from '#ui/press/TapGuard';
import { type Contact, contactOf } from './contacts';
import { OnlineAvatar } from './OnlineAvatar';
import { presenceOf, roomIdOf } from './presence';

interface PersonRowProps {
  contact: Pick<Contact, 'uid' | 'nickname' | 'gender'> & Partial<Contact>;
  /** Stand under the name in place of what the person says of themselves */
  facts?: ComponentChildren;
  /** What can be done, at the end of the row */
  children?: ComponentChildren;
}

/** One person in a list: face, name, what they say of themselves. A tap opens their profile, one on the face the room where they are. */
export function PersonRow({ contact, facts, children }: PersonRowProps) {
  const { uid, nickname, gender, signature } = contactOf(contact.uid).value ?? contact;
  const roomId = roomIdOf(presenceOf(uid).value);
  const face = <OnlineAvatar uid={uid} size={48} />;
  return (
    <div class="flex items-center gap-3 pe-4">
      {roomId > 0n && (
        <TapGuard
          class="shrink-0 py-3.5 ps-4"
          label={`${nickname}: ${lookupMessage('user_home_in_room')}`}
          onTap={async () => (await import('#features/room/enterInvited')).lookInto(roomId)}
        >
          {face}
        </TapGuard>
      )}
      <TapGuard
        class={`flex min-w-0 flex-1 items-center gap-3 py-3.5 text-start ${roomId ? '' : 'ps-4'}`}
        onTap={() => void openPage('myHome', { uid, isFromPlaymate: false, name: nickname, gender })}
      >
        {!roomId && face}
        <span class="flex min-w-0 flex-1 flex-col gap-1">
          <span class="flex items-center gap-1">
            <PersonName uid={uid} name={nickname} class="font-semibold text-base" />
            <GenderSign gender={gender} class="size-3.5" />
          </span>
          {facts && <span class="flex flex-wrap items-center gap-1 empty:hidden">{facts}</span>}
          {!facts && signature && (
            <span dir="auto" class="max-w-full self-start truncate text-ink-quiet text-xs">
              {signature}
            </span>
          )}
        </span>
      </TapGuard>
      {children}
    </div>
  );
}
