/*
 * Shows a group's members from one group model and one member search, both created on the first
 * render and handed the page's scope. As long as the search has no result list, a pull-to-refresh
 * list stands there, with headings worked out from the order of the loaded members; a result list
 * takes its place as soon as there is one. When the model's isManager holds, the top bar also
 * offers a sheet of actions, which have members picked first and then hand their ids to the model.
 */
import { computed } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { OnlineAvatar } from '#features/contacts/OnlineAvatar';
import { lookupMessage } from '#l10n';
import { MemberRole } from '#proto/group/enums_pb';
import type { GroupMember } from '#proto/group/group_info_pb';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showActionSheet, showLocalizedToast, showRequestError, showToast } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import { Picture } from '#ui/pictures/Picture';
import { SearchField } from '#ui/SearchField';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { TapGuard } from '#ui/TapGuard';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { MemberCounts } from './GroupInfoPage';
import { createGroupModel, type GroupModel } from './group';
import { inviteFriends } from './inviteFriends';
import { createMemberSearch } from './memberSearch';
import { pickMembers } from './pickMembers';

/** Everybody in a group: who looks after it first, then the others. */
export default function GroupMembersPage({ parameters, scope }: PageProps<'group_member_page'>) {
  // The initializer runs on the first render only, so later renders keep the same model even if
  // the parameters change. A missing groupId becomes 0n.
  const [group] = useState(() => createGroupModel(parameters.groupId ?? 0n, scope));
  const [search] = useState(() => createMemberSearch(group.groupId, scope));
  // Loads once per mount. The void keeps the promise from being returned, since the effect would
  // take a returned value for its cleanup, and a failed refresh is dropped without a message.
  useEffect(() => void group.refresh().catch(() => {}), []);
  const info = group.info.value;
  // Undefined and empty differ here: without a result list the normal list shows, while an empty
  // array is truthy and leads to the text for a search that found nobody.
  const results = search.found.value;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar
        title={lookupMessage('group_members')}
        actions={
          group.isManager.value && (
            <CompactIconButton label={lookupMessage('invite_more')} onPress={() => void offerOrder(group)}>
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
        <PullRefreshList list={group.members} header={info?.isInGroup && <Ways group={group} />} class="min-h-0 flex-1">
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
 * Tests for anything but ROLE_NORMAL, so owner and managers count alike, as would a role added
 * later.
 */
const looksAfter = ({ role }: GroupMember) => role !== MemberRole.ROLE_NORMAL;

/** Stands over the first of those who look after the group, and over the first of the others. */
function Heading({ group, index }: { group: GroupModel; index: number }) {
  // Relies on the list holding those who look after the group before the others, because only then
  // is their number also the index of the first ordinary member. With 3 of them, index 0 gets the
  // managers' heading with (3), index 3 gets the members' heading, and the other rows get none.
  // With 0 of them, index 0 goes straight to the members' heading.
  const members = group.members.items.value;
  const managers = members.filter(looksAfter).length;
  if (index !== 0 && index !== managers) return null;
  // Taken from the group's total rather than from the loaded rows, which may be just a part: 50
  // members with 3 managers give 47. Max keeps it at 0 while the info is not there yet and the
  // total counts as 0.
  const others = Math.max((group.info.value?.memberNumber ?? 0) - managers, 0);
  return (
    <h2 class="px-4 pt-4 pb-1 font-semibold text-ink-quiet text-sm">
      {index < managers
        ? `${lookupMessage('group_chat_group_manager')} (${managers})`
        : lookupMessage('group_chat_group_member', { count: others })}
    </h2>
  );
}

/**
 * Icon by role. ROLE_NORMAL maps to undefined, which makes the row leave the icon out.
 */
const marks = {
  [MemberRole.ROLE_NORMAL]: undefined,
  [MemberRole.ROLE_OWNER]: 'assets/group/ic_16_owner.webp',
  [MemberRole.ROLE_MANAGER]: 'assets/group/ic_16_admin.webp',
} as const;

/**
 * Used by both the full list and the search results. A member without userInfo gives no row, as
 * there would be no uid to open a profile with.
 */
function MemberRow({ group, member: { userInfo, role } }: { group: GroupModel; member: GroupMember }) {
  if (!userInfo) return null;
  const { uid, nickname, gender } = userInfo;
  const mark = marks[role];
  return (
    <TapGuard
      class="flex w-full items-center gap-3.5 px-4 py-3 text-start active:bg-fill"
      onTap={() => void openPage('myHome', { uid, name: nickname, gender, groupId: group.groupId })}
    >
      <OnlineAvatar uid={uid} size={48} />
      <span dir="auto" class="min-w-0 truncate font-semibold text-base">
        {nickname}
      </span>
      {mark && <Picture name={mark} class="size-4 shrink-0" />}
    </TapGuard>
  );
}

/**
 * Passed as the header of the full list and only when the info says isInGroup, so it is gone while
 * search results show.
 */
function Ways({ group }: { group: GroupModel }) {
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

/** What who looks after the group can do about its members. */
async function offerOrder(group: GroupModel): Promise<void> {
  // Counts ROLE_MANAGER alone, without the owner, unlike looksAfter. Being computed, it still
  // follows the member list while the sheet is open.
  const managers = computed(() => group.members.items.value.filter(({ role }) => role === MemberRole.ROLE_MANAGER));
  // Read once when the sheet is opened; peek reads without subscribing. Without info the limit is
  // 0, so adding a manager ends in the limit message.
  const limit = group.info.peek()?.maxGroupManager ?? 0;
  const tellLimit = () => showToast(lookupMessage('chat_group_max_admin_num_toast', { num: limit }));

  // Shared course of the sheet's actions: pick members of the given role, run the action on their
  // ids, then show the success text. Leaving the picker or choosing nobody ends it silently, and a
  // failed action shows its error instead of the success text.
  async function apply(
    title: string,
    role: MemberRole,
    action: (uids: bigint[]) => Promise<void>,
    done: Parameters<typeof showLocalizedToast>[0],
    max?: number,
  ) {
    const uids = await pickMembers(group, { title, role, max, onLimit: tellLimit });
    if (!uids?.length) return;
    try {
      await action(uids);
      showLocalizedToast(done);
    } catch (error) {
      showRequestError(error);
    }
  }

  // Each label serves twice, on the sheet and as the title of the picker that follows.
  const [setAdministrator, removeAdministrator] = [
    lookupMessage('chat_group_add_administrator'),
    lookupMessage('chat_group_remove_administrator'),
  ];
  const remove = lookupMessage('chat_group_remove_member');
  // The owner gets five entries, others three, since appointing and dismissing managers is spread
  // in for the owner alone.
  await showActionSheet([
    ...(group.isOwner.value
      ? [
          {
            label: setAdministrator,
            action() {
              // Worked out at the tap, not when the sheet was built. With a limit of 5 and 3
              // managers, 2 places are free and the picker gets 2 as its max; with 5 managers the
              // limit message comes and no picker opens.
              const free = limit - managers.peek().length;
              if (free < 1) return tellLimit();
              return apply(
                setAdministrator,
                MemberRole.ROLE_NORMAL,
                (uids) => group.setManagers(uids, true),
                'group_add_manager_success',
                free,
              );
            },
          },
          {
            label: removeAdministrator,
            disabled: !managers.value.length,
            // Picks among ROLE_MANAGER, while the other entries pick among ROLE_NORMAL.
            action: () =>
              apply(removeAdministrator, MemberRole.ROLE_MANAGER, (uids) => group.setManagers(uids, false), 'group_add_manager_success'),
          },
        ]
      : []),
    {
      label: lookupMessage('channel_silence'),
      action: () => apply(lookupMessage('channel_silence'), MemberRole.ROLE_NORMAL, (uids) => group.mute(uids, true), 'chat_group_banning'),
    },
    {
      label: lookupMessage('chat_group_remove_banned'),
      action: () =>
        apply(lookupMessage('chat_group_remove_banned'), MemberRole.ROLE_NORMAL, (uids) => group.mute(uids, false), 'chat_group_unbanning'),
    },
    {
      label: remove,
      danger: true,
      // The method is passed without its object, so removeMembers has to work without relying on
      // this.
      action: () => apply(remove, MemberRole.ROLE_NORMAL, group.removeMembers, 'group_remove_member_success'),
    },
  ]);
}
