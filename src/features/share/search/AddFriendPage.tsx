/*
 * Searches people and groups by keyword, and offers ways to invite others while the field is
 * blank. createSearch ties the field's signal to the search through followKeyword, within the
 * scope of the page. The page then draws from the two signals: Invitation for a blank keyword,
 * Results once something has come back, and nothing below the field in between. Invitations go out
 * through other apps or, where the platform has phone contacts, by writing to phones.
 */
import { signal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { followKeyword } from '#core/followKeyword';
import type { PageProps } from '#core/pages';
import type { Scope } from '#core/scope';
import { myUserInfo } from '#features/account';
import { lookupMessage } from '#l10n';
import { hasPhoneContacts } from '#platform/phoneContacts';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { SearchField } from '#ui/write/SearchField';
import { outsideShare } from '../content';
import { OutsideApps, writeToPhones } from '../OutsideApps';
import { Rows, views } from './results';
import { type Found, search } from './search';

/**
 * Both what the search is asked for and the order of the sections: people stand above groups.
 */
const kinds = ['user', 'group'] as const;

function createSearch(scope: Scope) {
  const keyword = signal('');
  // A failed search shows its error here and yields undefined rather than rejecting, so the page
  // draws no results for it.
  const find = async (text: string) => (await search(text, kinds).catch(showRequestError)) || undefined;
  return { keyword, found: followKeyword(keyword, find, scope) };
}

/** Finds people and groups while one types, and asks those to come who aren't in Vemo yet. */
export default function AddFriendPage({ scope }: PageProps<'invite_friend'>) {
  // The initializer runs on the first draw only, so the keyword and what was found survive later
  // redraws.
  const [{ keyword, found }] = useState(() => createSearch(scope));
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('title_share_invite')} />
      <SearchField value={keyword} hint={lookupMessage('hint_search_type_user_group')} class="mx-4 my-2 shrink-0" />
      {keyword.value.trim() ? found.value && <Results found={found.value} /> : <Invitation />}
    </div>
  );
}

function Results({ found }: { found: Found }) {
  // Kinds without a hit get no heading. The empty state appears only when neither people nor
  // groups were found, as opposed to a search still under way, for which Results isn't drawn at
  // all.
  const present = kinds.filter((kind) => found[kind].length);
  if (!present.length) return <EmptyStateView text={lookupMessage('search_empty')} class="flex-1" />;
  return (
    <div class="min-h-0 flex-1 overflow-y-auto pb-6">
      {present.map((kind) => (
        <section key={kind}>
          <h2 class="px-4 pt-4 pb-1 font-bold text-base">{lookupMessage(views[kind].title)}</h2>
          <Rows kind={kind} items={found[kind]} />
        </section>
      ))}
    </div>
  );
}

function Invitation() {
  // Read through value, so the id appears as soon as the account's data is there. The button
  // copies the bare id, not the sentence around it.
  const id = myUserInfo.value?.username ?? '';
  return (
    <div class="px-4 pt-2">
      <button
        type="button"
        class="pressable touch-target flex items-center gap-1 text-ink-quiet text-sm"
        onClick={() => void copyToClipboard(id)}
      >
        {lookupMessage('tip_share_my_id', { n: id })}
        <Picture name="assets/my/ic_16_copy.webp" class="size-4" />
      </button>
      <h2 class="mt-6 mb-2 font-bold text-base">{lookupMessage('share_invite_friends_title')}</h2>
      <OutsideApps content={{ kind: 'invitation' }} />
      {hasPhoneContacts() && <PhoneContacts />}
    </div>
  );
}

/** Writes to people from the phone's own list, which shows itself. */
function PhoneContacts() {
  // The text and link are fetched anew on each press and must be there before writeToPhones is
  // called. If the link can't be had, outsideShare rejects and nothing is written.
  const invite = async () => writeToPhones(await outsideShare({ kind: 'invitation' }));
  return (
    <section class="mt-6 flex items-center gap-4">
      <div class="min-w-0 flex-1">
        <h2 class="font-bold text-base">{lookupMessage('share_title_phone_contact')}</h2>
        <p class="text-ink-quiet text-xs">{lookupMessage('share_phone_contact_need_permission_desc')}</p>
      </div>
      <CapsuleButton size="small" look="dark" onPress={invite}>
        {lookupMessage('share_title_invite')}
      </CapsuleButton>
    </section>
  );
}
