import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { GenderSign } from '#features/people/GenderSign';
import { PersonName } from '#features/people/PersonName';
import { TapGuard } from '#ui/TapGuard';
import { type Contact, contactOf } from './contacts';
import { OnlineAvatar } from './OnlineAvatar';

interface PersonRowProps {
  contact: Pick<Contact, 'uid' | 'nickname' | 'gender'> & Partial<Contact>;
  /** Stand under the name in place of what the person says of themselves */
  facts?: ComponentChildren;
  /** What can be done, at the end of the row */
  children?: ComponentChildren;
}

/** One person in a list: face, name, what they say of themselves. A tap opens their profile. */
export function PersonRow({ contact, facts, children }: PersonRowProps) {
  const { uid, nickname, gender, signature } = contactOf(contact.uid).value ?? contact;
  return (
    <div class="flex items-center gap-3 pe-4">
      <TapGuard
        class="flex min-w-0 flex-1 items-center gap-3.5 py-3.5 ps-4 text-start"
        onTap={() => void openPage('myHome', { uid, isFromPlaymate: false, name: nickname, gender })}
      >
        <OnlineAvatar uid={uid} size={48} />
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
