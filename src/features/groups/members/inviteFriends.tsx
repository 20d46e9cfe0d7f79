import { useState } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { Relation } from '#features/contacts';
import { currentRoom } from '#features/room';
import { ChooseTargets } from '#features/share/ChooseTargets';
import { createChoice } from '#features/share/choice';
import { OutsideApps } from '#features/share/OutsideApps';
import { followContactTargets, insideOf, recentTargets, type Target } from '#features/share/targets';
import { lookupMessage } from '#l10n';
import { InviteSource } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';

/** Asks friends and others into a group; each gets a message with the way in. */
export const inviteFriends = (groupId: bigint): Promise<void> =>
  showSheet((sheet) => <FriendPicker groupId={groupId} scope={sheet.scope} close={() => sheet.close()} />, {
    title: lookupMessage('group_invite_member'),
    height: 640,
  });

function FriendPicker({ groupId, scope, close }: { groupId: bigint; scope: Scope; close: () => void }) {
  const [choice] = useState(() => createChoice());
  const [friends] = useState(() => followContactTargets(Relation.FRIEND, scope));
  const isPerson = ({ peer }: Target) => peer.type === PeerType.USER;
  const room = currentRoom.value;
  const count = choice.targets.value.length;
  async function invite() {
    try {
      await unaryCall(Group.method.inviteJoinGroup, {
        groupId,
        inviteUidList: choice.targets.peek().map(({ peer }) => peer.id),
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
      <ChooseTargets
        choice={choice}
        scope={scope}
        accepts={isPerson}
        sections={[
          ...(room ? [{ title: room.info.name.value, targets: insideOf(room) }] : []),
          { title: lookupMessage('share_section_title_friends'), targets: friends.value ?? [] },
          { title: lookupMessage('share_section_title_recent_chat'), targets: recentTargets().filter(isPerson) },
        ]}
      />
      <CapsuleButton look="dark" class="m-4 shrink-0" disabled={!count} onPress={invite}>
        {lookupMessage('invite_to_mic_invite')}
      </CapsuleButton>
      <div class="border-divider border-t">
        <OutsideApps content={{ kind: 'group', id: groupId }} />
      </div>
    </div>
  );
}
