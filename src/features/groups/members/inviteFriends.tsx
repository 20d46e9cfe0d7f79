import { signal, useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { subscribeEvent } from '#core/events';
import { followKeyword } from '#core/followKeyword';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { contactsSynced } from '#features/contacts/following';
import { OutsideApps } from '#features/share/OutsideApps';
import { findTargets, loadFriendTargets, recentTargets, type Target } from '#features/share/targets';
import { lookupMessage } from '#l10n';
import { InviteSource } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { CapsuleButton } from '#ui/CapsuleButton';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { SearchField } from '#ui/SearchField';
import { PeoplePicker } from './PeoplePicker';

const AT_ONCE = 5;

/** Asks friends and others into a group; each gets a message with the way in. */
export const inviteFriends = (groupId: bigint): Promise<void> =>
  showSheet((sheet) => <FriendPicker groupId={groupId} scope={sheet.scope} close={() => sheet.close()} />, {
    title: lookupMessage('group_invite_member'),
    height: 640,
  });

/** Friends first, then with whom the person has talked lately; anybody who is searched for. */
function createCandidates(scope: Scope) {
  const friends = signal<readonly Target[]>([]);
  const load = async () => {
    friends.value = await loadFriendTargets();
  };
  void load();
  subscribeEvent(contactsSynced, load, scope);
  const keyword = signal('');
  const found = followKeyword(keyword, async (text) => (await findTargets(text).catch(showRequestError))?.people, scope);
  function people() {
    const recent = recentTargets().filter(({ peer }) => peer.type === PeerType.USER);
    const all = found.value ?? [...friends.value, ...recent];
    return [...new Map(all.map(({ peer, name }) => [peer.id, { uid: peer.id, nickname: name }])).values()];
  }
  return { keyword, people };
}

function FriendPicker({ groupId, scope, close }: { groupId: bigint; scope: Scope; close: () => void }) {
  const [{ keyword, people }] = useState(() => createCandidates(scope));
  const chosen = useSignal<readonly bigint[]>([]);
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
        people={people()}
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
