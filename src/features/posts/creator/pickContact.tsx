import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { type Contact, listContacts, Relation } from '#features/contacts';
import { createFollowerList } from '#features/contacts/lists';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { SearchField } from '#ui/SearchField';
import { EmptyStateView } from '#ui/StatePlaceholder';

const SHOWN = 200;

/** Lets the person choose somebody whom they follow, or who follows them. */
export const pickContact = (): Promise<Contact | undefined> =>
  showSheet<Contact>((sheet) => <Contacts onPick={sheet.close} />, { title: lookupMessage('ugc_at_user_title'), height: 640 });

function Contacts({ onPick }: { onPick: (contact: Contact) => void }) {
  const people = useSignal<readonly Contact[]>([]);
  const keyword = useSignal('');
  const text = keyword.value.trim();
  const followers = useMemo(createFollowerList, []);
  useEffect(() => void followers.refresh(), []);
  const isSought = ({ nickname, username }: Contact) => nickname.toLowerCase().includes(text.toLowerCase()) || username === text;
  const shown = new Map([...people.value, ...followers.items.value.filter(isSought)].map((contact) => [contact.uid, contact]));
  useEffect(() => {
    void listContacts([Relation.FRIEND, Relation.FOLLOWING], 0, SHOWN, text).then((found) => {
      if (text === keyword.peek().trim()) people.value = found;
    });
  }, [text]);
  return (
    <div class="flex h-full flex-col">
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      <ul class="min-h-0 flex-1 overflow-y-auto">
        {[...shown.values()].map((contact) => (
          <li key={contact.uid}>
            <button type="button" class="pressable flex w-full items-center gap-3 px-4 py-2.5 text-start" onClick={() => onPick(contact)}>
              <AvatarImage uid={contact.uid} size={44} />
              <bdi class="truncate font-semibold text-sm">{contact.nickname}</bdi>
            </button>
          </li>
        ))}
        {!shown.size && <EmptyStateView text={lookupMessage('no_following_tip')} />}
      </ul>
    </div>
  );
}
