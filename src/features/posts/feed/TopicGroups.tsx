/*
 * Lists the groups that belong to a topic and leads to the page where another is created. The list
 * is fetched again when the topic changes or when that page is done, which a counter tells. Until
 * there are groups to show, only the heading and the button stand there.
 */
import { useSignal } from '@preact/signals';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { lookupMessage } from '#l10n';
import { GroupSourceType } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { useFetched } from '#ui/lists/useFetched';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/**
 * Used for finding groups and for creating them. Were the two to differ, a new group would not be
 * among those asked for here.
 */
const source = GroupSourceType.SOURCE_TAB;

/** Groups that talk about a topic; anybody can begin another. */
export function TopicGroups({ topicId }: { topicId: bigint }) {
  // Its number means nothing by itself; it is a dependency of the fetch, and any change asks
  // again.
  const founded = useSignal(0);
  const selection = { case: 'sourceGroup', value: { sourceId: topicId, sourceType: source } } as const;
  const groups = useFetched(
    async () => (await unaryCall(Group.method.getGroupList, { selection }, { silent: true })).groupInfo,
    [topicId, founded.value],
  );
  async function found() {
    await openPage('create_group', { source, sourceId: topicId });
    // Counts after the page is done, whatever came of it: going from 0 to 1 asks for the groups
    // once more, even if none was created.
    founded.value++;
  }
  return (
    <section class="mb-2 bg-surface px-4 py-3">
      <div class="flex items-center justify-between gap-3">
        <h2 class="font-semibold text-sm">{lookupMessage('contact_title_tab_group')}</h2>
        <CapsuleButton size="small" look="outline" onPress={found}>
          {lookupMessage('group_create_btn')}
        </CapsuleButton>
      </div>
      {groups && groups.length > 0 && (
        <ul class="mt-2 flex flex-col gap-2">
          {groups.map((group) => (
            <li key={group.groupId} class="flex items-center gap-3">
              <GroupAvatar group={group} size={40} />
              <span class="min-w-0 flex-1">
                <bdi class="block truncate font-semibold text-sm">{group.name}</bdi>
                <span class="text-ink-quiet text-xs">
                  {lookupMessage('group_remove_member_members')} {group.memberNumber}
                </span>
              </span>
              <EnterGroupButton groupId={group.groupId} name={group.name} />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
