import { lookupMessage } from '#l10n';
import { InviteSource, JoinStatus } from '#proto/group/enums_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { groups } from '../groups';
import { openGroupChat } from '../openGroupChat';
import { joinGroup } from './joinGroup';

interface EnterGroupButtonProps {
  groupId: bigint;
  name: string;
  /** The invitation that led here */
  inviteId?: bigint;
  onEnter?: () => void;
}

/** Leads into a group, and makes the person a member of it first when they aren't. */
export function EnterGroupButton({ groupId, name, inviteId, onEnter }: EnterGroupButtonProps) {
  const isIn = groups.value.has(groupId);
  async function enter() {
    const status = isIn
      ? JoinStatus.JOIN_PASS
      : await joinGroup(groupId, inviteId ? { inviteSource: InviteSource.INVITE_SOURCE_IM, inviteId } : {});
    if (status !== JoinStatus.JOIN_PASS) return;
    onEnter?.();
    void openGroupChat({ groupId, name });
  }
  return (
    <CapsuleButton size="small" onPress={enter}>
      {lookupMessage(isIn ? 'enter_the_group' : 'join_group')}
    </CapsuleButton>
  );
}
