/*
 * Opens a sheet with up to three sections of people and closes it with the one who is tapped.
 * Recent chats and followers are filtered here by the words in the search field, whereas contacts
 * are requested anew whenever those words change. Everything comes together in `sections`, from
 * which empty ones are dropped when drawing.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { type Contact, listContacts, Relation } from '#features/contacts';
import { createFollowerList } from '#features/contacts/lists';
import { recentTargets } from '#features/share/targets';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { PeerType } from '#proto/messenger/peer_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { SearchField } from '#ui/write/SearchField';

const SHOWN = 200;

type Person = Pick<Contact, 'uid' | 'nickname'>;

/** Lets the person choose somebody with whom they talk, whom they follow, or who follows them. */
export const pickContact = (): Promise<Person | undefined> =>
  showSheet<Person>((sheet) => <Contacts onPick={sheet.close} />, { title: lookupMessage('ugc_at_user_title'), height: 640 });

function Contacts({ onPick }: { onPick: (contact: Person) => void }) {
  const people = useSignal<readonly Contact[]>([]);
  const keyword = useSignal('');
  // Trimmed, so that a space typed after a word does not start another request.
  const text = keyword.value.trim();
  // Kept across renders, because each call would make a new list that has not been loaded.
  const followers = useMemo(createFollowerList, []);
  useEffect(() => void followers.refresh(), []);
  // Ignores case, so `ann` finds `Anna`. An empty search matches everybody, as each string
  // includes the empty one.
  const isSought = ({ nickname }: Person) => nickname.toLowerCase().includes(text.toLowerCase());
  useEffect(() => {
    void listContacts([Relation.FRIEND, Relation.FOLLOWING], 0, SHOWN, text).then((found) => {
      // Answers can arrive out of order. If the one for `a` comes after `an` has been typed, the
      // two texts differ and it is dropped, so the list fits the words in the field.
      if (text === keyword.peek().trim()) people.value = found;
    });
  }, [text]);
  // Keeps a follower who is already among the contacts from being listed again. Recent chats are
  // not compared, so somebody can stand there and in another section too.
  const known = new Set(people.value.map(({ uid }) => uid));
  // Only chats with a single person can be mentioned; `flatMap` drops the other targets while it
  // brings the rest into the shape of `Person`.
  const recent = recentTargets().flatMap(({ peer, name }): Person[] =>
    peer.type === PeerType.USER ? [{ uid: peer.id, nickname: name }] : [],
  );
  // A follower is also found by username, but only by the whole of it and in the same case. If all
  // three lists are empty, the placeholder tells a search without results from having nobody to
  // show.
  const sections: readonly [PlainMessageKey, readonly Person[]][] = [
    ['channel_share_recent_chats', recent.filter(isSought)],
    ['channel_share_friends', people.value],
    ['channel_share_follower', followers.items.value.filter((one) => !known.has(one.uid) && (isSought(one) || one.username === text))],
  ];
  return (
    <div class="flex h-full flex-col">
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      <div class="min-h-0 flex-1 overflow-y-auto pb-4">
        {sections.map(
          ([title, contacts]) => contacts.length > 0 && <Section key={title} title={title} people={contacts} onPick={onPick} />,
        )}
        {!sections.some(([, contacts]) => contacts.length) && (
          <EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage(text ? 'search_empty' : 'no_following_tip')} />
        )}
      </div>
    </div>
  );
}

/**
 * Keys need to differ only within one list, so a person who stands in two sections causes no
 * clash.
 */
const Section = ({ title, people, onPick }: { title: PlainMessageKey; people: readonly Person[]; onPick: (contact: Person) => void }) => (
  <section aria-label={lookupMessage(title)}>
    <h3 class="sticky top-0 bg-surface px-4 py-2 font-bold text-sm">{lookupMessage(title)}</h3>
    <ul>
      {people.map((contact) => (
        <li key={contact.uid}>
          <button type="button" class="pressable flex w-full items-center gap-3 px-4 py-2.5 text-start" onClick={() => onPick(contact)}>
            <AvatarImage uid={contact.uid} size={44} />
            <bdi class="truncate font-semibold text-sm">{contact.nickname}</bdi>
          </button>
        </li>
      ))}
    </ul>
  </section>
);
