import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { type Contact, listContacts, Relation } from '#features/contacts';
import { OutsideApps } from '#features/share/OutsideApps';
import { lookupMessage } from '#l10n';
import { InviteSource } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { SearchField } from '#ui/SearchField';
import { PeoplePicker } from './PeoplePicker';

const AT_ONCE = 5;
const SHOWN = 200;

/** Asks friends into a group; each gets a message with the way in. */
export const inviteFriends = (groupId: bigint): Promise<void> =>
  showSheet((sheet) => <FriendPicker groupId={groupId} close={() => sheet.close()} />, {
    title: lookupMessage('group_invite_member'),
    height: 640,
  });

function FriendPicker({ groupId, close }: { groupId: bigint; close: () => void }) {
  const friends = useSignal<readonly Contact[]>([]);
  const chosen = useSignal<readonly bigint[]>([]);
  const keyword = useSignal('');
  const text = keyword.value.trim();
  useEffect(() => {
    void listContacts([Relation.FRIEND], 0, SHOWN, text).then((found) => {
      if (text === keyword.peek().trim()) friends.value = found;
    });
  }, [text]);
  async function invite() {
    try {
      await unaryCall(Group.method.inviteJoinGroup, {
        groupId,
        inviteUidList: [...chosen.value],
        inviteSource: InviteSource.INVITE_SOURCE_FRIEND,
      });
      showLocalizedToast('invite_join_group_send_success');
      close();
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <div class="flex h-full flex-col">
      <SearchField value={keyword} hint={lookupMessage('search_input_tips')} class="mx-4 mb-2 shrink-0" />
      <PeoplePicker
        people={friends.value}
        chosen={chosen}
        max={AT_ONCE}
        onLimit={() => showLocalizedToast('invite_join_group_member_limit')}
        empty={lookupMessage('no_friend_tip')}
      />
      <CapsuleButton look="dark" class="m-4 shrink-0" disabled={!chosen.value.length} onPress={invite}>
        {lookupMessage('invite_to_mic_invite')}
      </CapsuleButton>
      <div class="border-divider border-t">
        <OutsideApps content={{ kind: 'group', id: groupId }} />
      </div>
    </div>
  );
}
