/*
 * Opens a sheet where members of one role can be ticked, and resolves with their ids when the
 * button is pressed. The names come from pages ordered by last activity or, while a search has a
 * result, from that result; both go through the same role filter. The ticks are kept apart from
 * either source, so they outlast a search, a change of order and further pages.
 */
import { type Signal, signal, useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { lookupMessage } from '#l10n';
import type { MemberRole } from '#proto/group/enums_pb';
import { type GroupMember, type LoadingMore, MemberSortDirection, MemberSortField } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { SearchField } from '#ui/write/SearchField';
import type { GroupModel } from '../group';
import { activityText } from './activityText';
import { createMemberSearch } from './memberSearch';
import { PeoplePicker } from './PeoplePicker';

/**
 * Counted before the role filter, so a page can add fewer names than this, or none.
 */
const PAGE = 40;

interface PickOptions {
  title: string;
  /** Whose names are offered */
  role: MemberRole;
  /**
   * Without it, any number can be ticked.
   */
  max?: number | undefined;
  /** Told when one more than `max` is tapped */
  onLimit: () => void;
  /** What the person should know before they choose */
  warning?: string | undefined;
}

/** Lets the person choose members of one kind. Gives their ids, or nothing when they leave. */
export const pickMembers = (group: GroupModel, { title, ...options }: PickOptions): Promise<bigint[] | undefined> =>
  showSheet<bigint[]>((sheet) => <MemberPicker group={group} scope={sheet.scope} {...options} onDone={sheet.close} />, {
    title,
    height: 640,
  });

/** Members by when they were last active in the group, the latest or the earliest first. */
function createMembersByActivity(groupId: bigint) {
  const latestFirst = signal(true);
  const list = createPagedList<GroupMember, LoadingMore>({
    // Entries without user info share the key 0n; they are left out when the names are drawn.
    keyOf: ({ userInfo }) => userInfo?.uid ?? 0n,
    async load(loadMore) {
      // Read anew at each load, so a page is asked for in the order that holds at that moment.
      const sortDirection = latestFirst.peek() ? MemberSortDirection.MEMBER_SORT_DESC : MemberSortDirection.MEMBER_SORT_ASC;
      const sortBy = { sortField: MemberSortField.MEMBER_SORT_LAST_ACTIVITY_AT, sortDirection };
      const answer = await unaryCall(Group.method.getGroupMemberList, { groupId, count: PAGE, loadMore, sortBy });
      return { items: answer.groupMember, next: answer.loadMore };
    },
  });
  function turn() {
    // The direction has to change before the refresh, because `load` reads it there.
    latestFirst.value = !latestFirst.peek();
    void list.refresh();
  }
  return { list, latestFirst, turn };
}

interface MemberPickerProps extends Omit<PickOptions, 'title'> {
  group: GroupModel;
  scope: Scope;
  /**
   * This is the sheet's own `close`: the ids handed to it become the result of `pickMembers`.
   */
  onDone: (uids: bigint[]) => void;
}

function MemberPicker({ group, scope, role, max, onLimit, warning, onDone }: MemberPickerProps) {
  const chosen = useSignal<readonly bigint[]>([]);
  const [search] = useState(() => createMemberSearch(group.groupId, scope));
  const [{ list, latestFirst, turn }] = useState(() => createMembersByActivity(group.groupId));
  useEffect(() => void list.refresh(), []);
  // Undefined means that no search result is in force, and the pages are shown. An empty result
  // still counts as found and leads to the text for a search without hits.
  const found = search.found.value;
  // Search hits come with any role, so they are filtered too. The time is multiplied by 1000 for
  // `activityText`: 1,700,000,000 becomes 1,700,000,000,000, while 0 stays 0 and gives an empty
  // caption.
  const people = (found ?? list.items.value).flatMap(({ userInfo, role: had, lastActivityAt }) =>
    userInfo && had === role ? { ...userInfo, caption: activityText(Number(lastActivityAt) * 1000) } : [],
  );
  // Looks at the pages before the role filter. If the first 40 members include nobody of the
  // wanted role, the picker is drawn all the same, and its `onEnd` can fetch the next page; the
  // loading view in its place would never ask for one.
  const hasNobody = !list.items.value.length;
  return (
    <div class="flex h-full flex-col">
      <SearchField value={search.keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      {hasNobody && list.state.value === 'failed' ? (
        <NetworkErrorView error={list.error.value} onRetry={list.refresh} />
      ) : hasNobody ? (
        <LoadingView />
      ) : (
        <PeoplePicker
          people={people}
          chosen={chosen}
          max={max}
          onLimit={onLimit}
          empty={lookupMessage(found ? 'chat_group_member_search_null' : 'group_member_empty')}
          onEnd={!found && list.more.value === 'ready' ? list.loadMore : undefined}
          header={
            <>
              {!found && <Order latestFirst={latestFirst} turn={turn} />}
              {warning && (
                <p class="mx-4 mb-1 flex items-center gap-1.5 rounded-chip bg-gold/10 px-3 py-2 text-xs">
                  <Picture name="assets/group/ic_remove_member_tips.webp" class="size-4 shrink-0" />
                  {warning}
                </p>
              )}
            </>
          }
        />
      )}
      <CapsuleButton look="dark" class="m-4 shrink-0" disabled={!chosen.value.length} onPress={() => onDone([...chosen.value])}>
        {lookupMessage('ok')}
      </CapsuleButton>
    </div>
  );
}

/**
 * Left out while a search result is shown, since turning the order affects only the pages.
 */
const Order = ({ latestFirst, turn }: { latestFirst: Signal<boolean>; turn: () => void }) => (
  <div class="flex min-h-11 items-center justify-between gap-4 px-4">
    <h3 class="font-semibold text-sm">{lookupMessage('group_remove_member_members')}</h3>
    <button type="button" class="pressable touch-target flex items-center gap-1 text-ink-quiet text-xs" onClick={turn}>
      <Picture name={latestFirst.value ? 'assets/group/sort_up.webp' : 'assets/group/sort_down.webp'} class="size-4" />
      {lookupMessage('group_remove_member_sort_active')}
    </button>
  </div>
);
