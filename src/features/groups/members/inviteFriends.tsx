/*
 * Gathers people from the current room, the friends and the recent chats into one sheet, and
 * invites all who are ticked with a single request. Before that, the service is asked which of
 * these people belong to the group, and they get a text of their own in the list. The ticks live
 * in `choice`, which the list and the button share.
 */
import { useMemo, useState } from 'preact/hooks';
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
import type { LoadingMore } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { useFetched } from '#ui/lists/useFetched';
import { showLocalizedToast, showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';

/**
 * This is the size of one answer and not a limit in all: `membersAmong` goes on until there are no
 * more pages.
 */
const PAGE = 100;

/** Asks friends and others into a group; each gets a message with the way in. */
export const inviteFriends = (groupId: bigint): Promise<void> =>
  showSheet((sheet) => <FriendPicker groupId={groupId} scope={sheet.scope} close={() => sheet.close()} />, {
    title: lookupMessage('group_invite_member'),
    height: 640,
  });

/** Who of them is in the group already */
async function membersAmong(groupId: bigint, targets: readonly Target[]): Promise<ReadonlySet<bigint>> {
  // The same person can be in the room, a friend and in a recent chat. A Set compares bigints by
  // value, so 7, 7, 9 is asked as 7, 9.
  const uidList = [...new Set(targets.map(({ peer }) => peer.id))];
  const members = new Set<bigint>();
  if (!uidList.length) return members;
  let loadMore: LoadingMore | undefined;
  // The first round has no cursor; each later one sends back the cursor of the answer before. If a
  // round fails, the whole call rejects, so a half-filled set is never returned.
  do {
    const answer = await unaryCall(Group.method.getGroupMemberList, { groupId, uidList, count: PAGE, loadMore }, { silent: true });
    for (const { userInfo } of answer.groupMember) if (userInfo) members.add(userInfo.uid);
    loadMore = answer.loadMore;
  } while (loadMore);
  return members;
}

function FriendPicker({ groupId, scope, close }: { groupId: bigint; scope: Scope; close: () => void }) {
  const [choice] = useState(() => createChoice());
  const [friends] = useState(() => followContactTargets(Relation.FRIEND, scope));
  const isPerson = ({ peer }: Target) => peer.type === PeerType.USER;
  const room = currentRoom.value;
  const count = choice.targets.value.length;
  // Gives true once the room has loaded its whole audience. The memo below depends on it, so
  // `inside` is then worked out again with everybody.
  const isWhole = useFetched(() => room?.audience.loadAll().then(() => true) ?? Promise.resolve(false));
  const inside = useMemo(() => (room ? insideOf(room) : []), [room, isWhole]);
  const recent = recentTargets().filter(isPerson);
  // Friends come in later, so their number is among the dependencies. `inside` has to stay the
  // same array between drawings, which the memo above sees to.
  const members = useFetched(
    () => membersAmong(groupId, [...inside, ...recent, ...(friends.value ?? [])]),
    [groupId, friends.value?.length, recent.length, inside],
  );
  // Until the answer is there this is undefined, and nobody is marked as a member.
  const hasJoined = ({ peer }: Target) => members?.has(peer.id);
  async function invite() {
    // If the request fails, neither the toast nor the closing is reached, and the sheet keeps its
    // ticks.
    await unaryCall(Group.method.inviteJoinGroup, {
      groupId,
      inviteUidList: choice.targets.peek().map(({ peer }) => peer.id),
      inviteSource: InviteSource.INVITE_SOURCE_FRIEND,
    });
    showLocalizedToast('invite_join_group_send_success');
    close();
  }
  return (
    <div class="flex h-full flex-col">
      <ChooseTargets
        choice={choice}
        scope={scope}
        accepts={isPerson}
        instead={(target) => (hasJoined(target) ? lookupMessage('group_you_join') : undefined)}
        sections={[
          ...(room ? [{ title: room.info.name.value, targets: inside }] : []),
          { title: lookupMessage('share_section_title_friends'), targets: friends.value ?? [] },
          { title: lookupMessage('share_section_title_recent_chat'), targets: recent },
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
