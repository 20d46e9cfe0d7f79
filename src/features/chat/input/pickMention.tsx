/*
 * Opens a sheet that lists a group's members and resolves with the one tapped, or with undefined
 * when none was chosen. Without a search the whole member list is shown, headed for managers by a
 * row for everybody; with one, the members found take its place. Both use the same row, which
 * hands its uid and name to the sheet's close function and so ends the wait.
 */
import { useState } from 'preact/hooks';
import { ALL_MEMBERS_ID } from '#core/mentions';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import type { GroupModel } from '#features/groups/group';
import { createMemberSearch } from '#features/groups/members/memberSearch';
import { lookupMessage } from '#l10n';
import type { GroupMember } from '#proto/group/group_info_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { SearchField } from '#ui/write/SearchField';

/**
 * For the row that means everybody, uid is ALL_MEMBERS_ID and name is the localized text for it.
 */
export interface Mentioned {
  uid: bigint;
  name: string;
}

/** Lets the person choose a member of a group, or all of them, to be mentioned. */
export const pickMention = (group: GroupModel): Promise<Mentioned | undefined> =>
  showSheet<Mentioned>((sheet) => <MentionPicker group={group} scope={sheet.scope} onPick={sheet.close} />, {
    title: lookupMessage('chat_group_remind_title'),
    topGap: 40,
    height: 2000,
  });

interface MentionPickerProps {
  group: GroupModel;
  scope: Scope;
  onPick: (mentioned: Mentioned) => void;
}

function MentionPicker({ group, scope, onPick }: MentionPickerProps) {
  // Created in the initializer so that one search lasts as long as the picker; a new one at each
  // rendering would lose the keyword. It gets the sheet's scope, not that of the page below.
  const [search] = useState(() => createMemberSearch(group.groupId, scope));
  // Leaves out oneself, and members that came without user info, who have neither a uid nor a name
  // to mention.
  const isOther = ({ userInfo }: GroupMember) => userInfo !== undefined && userInfo.uid !== currentUserId.value;
  // Undefined means that there is no result to show, so the full list stays; an empty array means
  // that nobody was found.
  const found = search.found.value;
  const row = (member: GroupMember) => {
    // The defaults only let the fields be read when userInfo is absent; isOther refuses such a
    // member, so no row gets uid 0 from here.
    const { uid = 0n, nickname = '' } = member.userInfo ?? {};
    return isOther(member) ? <MentionRow key={uid} uid={uid} name={nickname} onPick={onPick} /> : null;
  };
  // Passed only as the header of the full list, so it isn't among the results of a search. For
  // others than managers it is false, which renders nothing.
  const everybody = group.isManager.value && (
    <MentionRow
      uid={ALL_MEMBERS_ID}
      name={lookupMessage('chat_group_remind_all')}
      picture="assets/group/img_60_my-group.webp"
      onPick={onPick}
    />
  );
  return (
    <div class="flex h-full flex-col">
      <SearchField value={search.keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2" />
      {found ? (
        <div class="min-h-0 flex-1 overflow-y-auto">
          {found.length ? found.map(row) : <EmptyStateView text={lookupMessage('chat_group_member_search_null')} />}
        </div>
      ) : (
        <PullRefreshList list={group.members} header={everybody} class="min-h-0 flex-1">
          {row}
        </PullRefreshList>
      )}
    </div>
  );
}

/**
 * Without a picture of its own, a row shows the avatar that belongs to the uid.
 */
const MentionRow = ({ uid, name, picture, onPick }: Mentioned & { picture?: PictureName; onPick: (mentioned: Mentioned) => void }) => (
  <button type="button" class="pressable flex h-18 w-full items-center gap-3.5 px-4 text-start" onClick={() => onPick({ uid, name })}>
    {picture ? <Picture name={picture} class="size-12 rounded-full" /> : <AvatarImage uid={uid} size={48} />}
    <span dir="auto" class="line-clamp-2 min-w-0 font-semibold text-base">
      {name}
    </span>
  </button>
);
