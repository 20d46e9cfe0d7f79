/*
 * Shows the members of one group, with a search field above them and orders for those entitled to
 * give them. The group model and the member search are created once per mount and tied to the
 * page's scope; the rows read the model's signals, so they follow its changes. While the search
 * has a result, a plain list of matches replaces the paged list together with its headings and
 * invite button. Rows look the same in both lists, and each decides for itself whether it offers
 * muting.
 */
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { PersonName } from '#features/people/PersonName';
import { lookupMessage } from '#l10n';
import { MemberRole } from '#proto/group/enums_pb';
import type { GroupMember } from '#proto/group/group_info_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import { SearchField } from '#ui/write/SearchField';
import { createGroupModel, type GroupModel } from '../group';
import { MemberCounts } from '../info/GroupInfoPage';
import { inviteFriends } from './inviteFriends';
import { MemberTags } from './MemberTags';
import { addAdministrators, offerOrders, removeAdministrators, removeMembers, toggleMute } from './memberOrders';
import { createMemberSearch } from './memberSearch';

/** Everybody in a group: who looks after it first, then the others. */
export default function GroupMembersPage({ parameters, scope }: PageProps<'group_member_page'>) {
  // The initializer runs on the first render only, so a later change of parameters.groupId would
  // not reach the model. Without a groupId the model is made for 0n.
  const [group] = useState(() => createGroupModel(parameters.groupId ?? 0n, scope));
  const [search] = useState(() => createMemberSearch(group.groupId, scope));
  // A failed refresh is swallowed on purpose: info may then stay undefined, and the page leaves
  // out the counts and the invite button.
  useEffect(() => void group.refresh().catch(() => {}), []);
  const info = group.info.value;
  // Undefined brings the full list back, whereas an empty array is truthy and leads to the
  // "nothing found" text. Testing the length here instead would show everybody after a fruitless
  // search.
  const results = search.found.value;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('group_members')}
        actions={
          group.isManager.value && (
            <CompactIconButton label={lookupMessage('more')} onPress={() => void offerOrders(group)}>
              <Picture name="assets/home/general_more.webp" class="size-6" />
            </CompactIconButton>
          )
        }
      />
      <div class="flex justify-center pb-2">{info && <MemberCounts group={group} info={info} />}</div>
      <SearchField value={search.keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-1" />
      {results ? (
        <div class="min-h-0 flex-1 overflow-y-auto">
          {results.length ? (
            results.map((member) => <MemberRow key={String(member.userInfo?.uid)} group={group} member={member} />)
          ) : (
            <EmptyStateView text={lookupMessage('chat_group_member_search_null')} />
          )}
        </div>
      ) : (
        <PullRefreshList
          list={group.members}
          header={info?.isInGroup && group.mayInvite.value && <InviteButton group={group} />}
          class="min-h-0 flex-1"
        >
          {(member, index) => (
            <>
              <Heading group={group} index={index} />
              <MemberRow group={group} member={member} />
            </>
          )}
        </PullRefreshList>
      )}
    </div>
  );
}

/**
 * The owner counts here as well as the administrators, which the numbers in Heading rely on.
 */
const looksAfter = ({ role }: GroupMember) => role !== MemberRole.ROLE_NORMAL;

/** Stands over the first of those who look after the group, and over the first of the others. */
function Heading({ group, index }: { group: GroupModel; index: number }) {
  // Rendered before each row of the paged list, and returns null for nearly all of them. It needs
  // the items sorted with those who look after the group first, because it compares a row's index
  // with their number.
  const members = group.members.items.value;
  const managers = members.filter(looksAfter).length;
  // With 3 managers the headings stand over index 0 and index 3. With none loaded, both tests fall
  // on index 0, and the heading for ordinary members is the one shown.
  if (index !== 0 && index !== managers) return null;
  // Taken from the group's total, not from the loaded rows, so it doesn't grow while scrolling: 40
  // members with 3 managers give 37. The floor of 0 covers the time before info is there, when 0 -
  // 3 would show as -3.
  const others = Math.max((group.info.value?.memberNumber ?? 0) - managers, 0);
  const look = 'px-4 pt-4 pb-1 font-semibold text-ink-quiet text-sm';
  // Removing administrators is offered from 2 managers on, since the owner is counted among them
  // and a count of 1 leaves nobody to remove.
  if (index < managers)
    return (
      <div class="flex items-end justify-between gap-4">
        <h2 class={look}>
          {lookupMessage('group_chat_group_manager')} ({managers})
        </h2>
        {group.isOwner.value && managers > 1 && (
          <TapGuard label={lookupMessage('chat_group_remove_administrator')} class="px-4" onTap={() => removeAdministrators(group)}>
            <Picture name="assets/group/ic_delete.webp" class="size-5 text-ink-quiet" />
          </TapGuard>
        )}
      </div>
    );
  // The row for adding administrators comes before this heading, so it closes the block of
  // managers instead of opening that of the members.
  return (
    <>
      {group.isOwner.value && <AdministratorRow group={group} />}
      <div class="flex items-end justify-between gap-4">
        <h2 class={look}>{lookupMessage('group_chat_group_member', { count: others })}</h2>
        {group.isManager.value && (
          <TapGuard label={lookupMessage('chat_group_remove_member')} class="px-4" onTap={() => removeMembers(group)}>
            <Picture name="assets/group/ic_delete.webp" class="size-5 text-ink-quiet" />
          </TapGuard>
        )}
      </div>
    </>
  );
}

/**
 * Does no check of its own: Heading renders it for the owner only.
 */
const AdministratorRow = ({ group }: { group: GroupModel }) => (
  <TapGuard
    class="flex min-h-18 w-full items-center gap-3.5 px-4 py-3 text-start font-semibold text-base text-ink-quiet active:bg-fill"
    onTap={() => addAdministrators(group)}
  >
    <Picture name="assets/group/ic_add_administrator.webp" class="size-12 shrink-0" />
    <span class="line-clamp-2">{lookupMessage('chat_group_add_administrator')}</span>
  </TapGuard>
);

/**
 * Ordinary members need an entry too, because MemberRow looks up whatever role it is given;
 * undefined makes it leave out the picture.
 */
const marks = {
  [MemberRole.ROLE_NORMAL]: undefined,
  [MemberRole.ROLE_OWNER]: 'assets/group/ic_16_owner.webp',
  [MemberRole.ROLE_MANAGER]: 'assets/group/ic_16_admin.webp',
} as const;

/**
 * The mute button sits beside the tap area, not inside it, so pressing it doesn't also open the
 * profile.
 */
function MemberRow({ group, member: { userInfo, role, tag } }: { group: GroupModel; member: GroupMember }) {
  // Without userInfo there is no uid to open a profile or to mute by, so the row is dropped.
  if (!userInfo) return null;
  const { uid, nickname, gender } = userInfo;
  const mark = marks[role];
  return (
    <div class="flex items-center active:bg-fill">
      <TapGuard
        class="flex min-w-0 flex-1 items-center gap-3.5 py-3 ps-4 text-start"
        onTap={() => void openPage('myHome', { uid, name: nickname, gender, groupId: group.groupId })}
      >
        <OnlineAvatar uid={uid} size={48} />
        <span class="flex min-w-0 flex-1 flex-col gap-1">
          <span class="flex items-center gap-1.5">
            <PersonName uid={uid} name={nickname} class="font-semibold text-base" />
            {mark && <Picture name={mark} class="size-4 shrink-0" />}
          </span>
          <MemberTags tags={tag} />
        </span>
      </TapGuard>
      <MuteButton group={group} uid={uid} role={role} />
    </div>
  );
}

/** For who stands above a member: the owner above all, administrators above the others. */
function MuteButton({ group, uid, role }: { group: GroupModel; uid: bigint; role: MemberRole }) {
  const isNormal = role === MemberRole.ROLE_NORMAL;
  // An ordinary member's button depends on isManager, an administrator's on isOwner, and the
  // owner's row has none for anybody.
  if (role === MemberRole.ROLE_OWNER || !(isNormal ? group.isManager.value : group.isOwner.value)) return null;
  const { all, members } = group.muting.value;
  // While nobody else may write, there is nothing to decide about one of them.
  if (all && isNormal) return <Picture name="assets/group/ico_forbid_the_guy.webp" class="mx-4 size-4 shrink-0 opacity-30" />;
  // Reached for ordinary members only while the group as a whole isn't muted, but for
  // administrators even then. The present state goes to toggleMute along with the uid.
  const isMuted = members.has(uid);
  return (
    <CompactIconButton
      label={lookupMessage(isMuted ? 'chat_group_remove_banned' : 'channel_silence')}
      class="me-1 size-11"
      onPress={() => toggleMute(group, uid, isMuted)}
    >
      <Picture
        name={isMuted ? 'assets/group/ico_forbid_the_guy.webp' : 'assets/group/ico_forbidden_to_speak.webp'}
        class="size-4.5 text-ink-faint"
      />
    </CompactIconButton>
  );
}

/**
 * Stands as the header of the paged list, so it disappears while search results are shown.
 */
function InviteButton({ group }: { group: GroupModel }) {
  return (
    <div class="px-4 py-2">
      <button
        type="button"
        class="pressable flex min-h-11 w-full items-center justify-center gap-1 rounded-full border border-accent bg-accent/5 font-semibold text-sm"
        onClick={() => void inviteFriends(group.groupId)}
      >
        <Picture name="assets/group/ic_add.webp" class="size-4 text-accent" />
        {lookupMessage('group_invite_member')}
      </button>
    </div>
  );
}
