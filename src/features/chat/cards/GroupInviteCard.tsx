/*
 * Shows an invitation to a group and leads into its chat. Whether one is already a member is read
 * from the joined groups, and that decides the words on the button and whether pressing it has to
 * join first. The group's name and picture are a second way in, which opens the chat without
 * joining.
 */
import { openPage } from '#core/pages';
import { groups } from '#features/groups';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { joinGroup } from '#features/groups/joining/joinGroup';
import { lookupMessage } from '#l10n';
import { InviteSource, JoinStatus } from '#proto/group/enums_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { groupPeer, sessionIdOf } from '../store/session';
import type { CardProps } from './card';

/** The way into a group that somebody thinks one would like. */
export function GroupInviteCard({ value, mine }: CardProps<'groupInviteMessage'>) {
  const { groupId, groupName, groupMemberNum, inviteId } = value;
  // For a member the count comes from here, since the number in the message is only as new as the
  // invitation.
  const joined = groups.value.get(groupId);
  const isIn = joined !== undefined;
  const open = () => openPage('chat', { session: sessionIdOf(groupPeer(groupId)), name: groupName });
  async function press() {
    // A member passes without a request. Anybody else joins with the id of this invitation, and
    // the chat opens only on JOIN_PASS; with another status the card stays where it is.
    const status = isIn ? JoinStatus.JOIN_PASS : await joinGroup(groupId, { inviteSource: InviteSource.INVITE_SOURCE_IM, inviteId });
    if (status === JoinStatus.JOIN_PASS) void open();
  }
  // The button is missing on one's own invitation unless one is in the group, as there would be
  // nothing to join.
  return (
    <div class="flex w-60 max-w-full flex-col gap-3 rounded-card bg-surface p-3">
      <p class="text-ink-quiet text-xs">{lookupMessage(mine ? 'invite_other_join_group' : 'invite_you_join_group')}</p>
      <button type="button" class="pressable flex items-center gap-3 text-start" onClick={() => void open()}>
        <GroupAvatar group={value} size={44} />
        <span class="flex min-w-0 flex-col items-start">
          <span dir="auto" class="max-w-full truncate font-semibold text-sm">
            {groupName}
          </span>
          <span class="text-ink-quiet text-xs">
            {lookupMessage('group_remove_member_members')} {joined?.memberNumber ?? groupMemberNum}
          </span>
        </span>
      </button>
      {(!mine || isIn) && (
        <CapsuleButton look={isIn ? 'quiet' : 'accent'} size="medium" wide class="text-sm!" onPress={press}>
          {lookupMessage(isIn ? 'enter_the_group' : 'join_group')}
        </CapsuleButton>
      )}
    </div>
  );
}
