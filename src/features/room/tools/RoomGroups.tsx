import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { lookupMessage } from '#l10n';
import { GroupSourceType } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { runWithLoading, showLocalizedToast, showSheet } from '#ui/overlay';
import type { Room } from '../room';

const MOST = 20;

/** Shows the chat groups that belong to the room; its owner can found another. */
export async function openRoomGroups({ id, roles }: Room): Promise<void> {
  const selection = { case: 'sourceGroup', value: { sourceId: id, sourceType: GroupSourceType.SOURCE_CHANNEL } } as const;
  const { groupInfo } = await runWithLoading(() => unaryCall(Group.method.getGroupList, { selection, count: MOST }));
  const isOwner = roles.isOwner.peek();
  if (!groupInfo.length && !isOwner) return showLocalizedToast('the_channel_has_no_group');
  await showSheet(
    (sheet) => (
      <div class="flex flex-col gap-2 px-4 pb-6">
        {groupInfo.map((group) => (
          <GroupRow key={group.groupId} group={group} close={() => sheet.close()} />
        ))}
        {isOwner && (
          <CapsuleButton
            wide
            class="mt-4"
            onPress={() => {
              sheet.close();
              void openPage('create_group');
            }}
          >
            {lookupMessage('chat_group_create_group_title')}
          </CapsuleButton>
        )}
      </div>
    ),
    { name: 'channel_group_list_dialog', title: lookupMessage('contact_title_tab_group'), inRoom: true },
  );
}

const GroupRow = ({ group, close }: { group: GroupInfo; close: () => void }) => (
  <div class="flex min-h-16 items-center gap-3">
    <GroupAvatar group={group} size={48} />
    <span class="min-w-0 flex-1">
      <span dir="auto" class="block truncate font-semibold text-sm">
        {group.name}
      </span>
      <span class="text-ink-quiet text-xs">{group.memberNumber}</span>
    </span>
    <EnterGroupButton groupId={group.groupId} name={group.name} onEnter={close} />
  </div>
);
