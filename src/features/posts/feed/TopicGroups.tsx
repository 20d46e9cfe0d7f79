import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { lookupMessage } from '#l10n';
import { GroupSourceType } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';

const source = GroupSourceType.SOURCE_TAB;

/** Groups that talk about a topic; anybody can begin another. */
export function TopicGroups({ topicId }: { topicId: bigint }) {
  const groups = useSignal<readonly GroupInfo[]>([]);
  async function load() {
    try {
      const selection = { case: 'sourceGroup', value: { sourceId: topicId, sourceType: source } } as const;
      groups.value = (await unaryCall(Group.method.getGroupList, { selection }, { silent: true })).groupInfo;
    } catch (error) {
      logWarn('post', 'the groups of a topic are not known', error);
    }
  }
  useEffect(() => void load(), [topicId]);
  async function found() {
    await openPage('create_group', { source, sourceId: topicId });
    await load();
  }
  return (
    <section class="mb-2 bg-surface px-4 py-3">
      <div class="flex items-center justify-between gap-3">
        <h2 class="font-semibold text-sm">{lookupMessage('contact_title_tab_group')}</h2>
        <CapsuleButton size="small" look="outline" onPress={found}>
          {lookupMessage('group_create_btn')}
        </CapsuleButton>
      </div>
      {groups.value.length > 0 && (
        <ul class="mt-2 flex flex-col gap-2">
          {groups.value.map((group) => (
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
