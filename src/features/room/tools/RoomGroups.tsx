/*
 * Lists chat groups that belong to a room and lets its owner found another. `openRoomGroups`
 * fetches the list before it opens the sheet, and the role decides both what is asked for and
 * whether the button for founding can appear. That button leads to `foundGroup`, which goes from
 * the creation page to an invitation in the room and on to the friends. Entering a group from its
 * row closes the sheet.
 */
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import type { NewGroup } from '#features/groups/groups';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { GroupAttribute, GroupSourceType } from '#proto/group/enums_pb';
import type { GroupInfo } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Room } from '../room';

/**
 * Sent as the count of the single list request; no second page is fetched.
 */
const MOST = 100;

/** Founds a group, shows everybody in the room the way into it, and asks friends. */
async function foundGroup(channelId: bigint): Promise<void> {
  // Nothing comes back if the page was left without a group, and then no invitation follows
  // either.
  const group = (await openPage('create_group')) as NewGroup | undefined;
  if (!group) return;
  const { groupId, attribute } = group;
  // Groups of another kind aren't announced in the room; their founder goes straight to asking
  // friends.
  if (attribute === GroupAttribute.PUBLIC) {
    const message = { content: { case: 'groupInvite', value: { groupId } } } as const;
    // A failed message is shown and swallowed here, so that the friends can still be asked.
    await unaryCall(Channel.method.sendImMessage, { channelId, message }).catch(showRequestError);
  }
  await (await import('#features/groups/members/inviteFriends')).inviteFriends(groupId);
}

/** Shows the chat groups that were founded in the room. Its owner sees those that they run, and can found another. */
export async function openRoomGroups({ id, info, roles }: Room): Promise<void> {
  const isOwner = roles.isOwner.peek();
  // The owner's list goes by who runs the groups, everybody else's by the room they came from, so
  // the two can differ for the same room.
  const selection = isOwner
    ? ({ case: 'ownerGroup', value: { owner: info.ownerUid } } as const)
    : ({ case: 'sourceGroup', value: { sourceId: id, sourceType: GroupSourceType.SOURCE_CHANNEL } } as const);
  // A failure rejects the whole call and is left to the caller. `remainPlace` is compared with the
  // length of the list: with 3 groups and a value of 5 the owner gets the button, with 5 and 5
  // not.
  const { groupInfo, remainPlace } = await runWithLoading(() => unaryCall(Group.method.getGroupList, { selection, count: MOST }));
  // An owner without groups still gets the sheet, since the button may stand there.
  if (!groupInfo.length && !isOwner) return showLocalizedToast('the_channel_has_no_group');
  await showSheet(
    (sheet) => (
      <div class="flex flex-col gap-2 px-4 pb-6">
        {groupInfo.map((group) => (
          <GroupRow key={group.groupId} group={group} close={() => sheet.close()} />
        ))}
        {isOwner && remainPlace > groupInfo.length && (
          <CapsuleButton
            wide
            class="mt-4"
            onPress={() => {
              sheet.close();
              return foundGroup(id); // until then a second tap opens no second page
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
