/*
 * Offers the one action that fits how the person stands to the group: a deleted group shows a
 * notice, its owner may disband it, a member may leave, and anybody else may join. The checks run
 * in that order and the first match decides. Disbanding and leaving go through a confirmation
 * dialog and then close the page; joining closes it only if the person is let in at once.
 */
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { InviteSource, JoinStatus } from '#proto/group/enums_pb';
import { type GroupInfo, GroupStatus } from '#proto/group/group_info_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { GroupModel } from '../group';
import { disbandGroup, exitGroup } from '../groups';
import { joinGroup } from '../joining/joinGroup';
import { openGroupChat } from '../openGroupChat';

interface MembershipProps {
  group: GroupModel;
  info: GroupInfo;
  /** The invitation that the link to this page carried */
  invitation?: bigint | undefined;
  /** Closes the page: the person is no longer in the group, or on their way into its conversation. */
  leave: () => void;
}

/** Joins, leaves or ends the group, whatever the person can do. */
export function Membership({ group, info, invitation, leave }: MembershipProps) {
  const { groupId } = group;
  if (info.groupStatus === GroupStatus.GROUP_STATUS_DELETED)
    return <p class="py-4 text-center text-ink-quiet text-sm">{lookupMessage('chat_group_disband_tips_title')}</p>;
  // Comes before the membership check so that an owner is offered disbanding and not leaving. The
  // owner of a family group gets neither.
  if (info.owner === currentUserId.value) {
    if (info.isFamily) return null;
    const disband = async () => {
      const isSure = await showTwoButtonDialog({
        message: lookupMessage('disband_group_dialog_content'),
        danger: true,
        // The dialog runs this itself on confirmation; the page closes only after the dialog has
        // answered yes.
        onConfirm: () => disbandGroup(groupId),
      });
      if (isSure) leave();
    };
    return (
      <CapsuleButton look="outline" wide class="shrink-0 border-danger/30! text-danger!" onPress={disband}>
        {lookupMessage('disband_group')}
      </CapsuleButton>
    );
  }
  if (info.isInGroup) {
    const exit = async () => {
      const isSure = await showTwoButtonDialog({
        message: lookupMessage('are_you_sure_to_exit'),
        confirmLabel: lookupMessage('ok'),
        onConfirm: () => exitGroup(groupId),
      });
      if (isSure) leave();
    };
    return (
      <CapsuleButton look="outline" wide class="shrink-0 border-transparent! text-danger!" onPress={exit}>
        {lookupMessage('exit_group')}
      </CapsuleButton>
    );
  }
  // The status is a signal on the model, so storing a new one in join renders the button again,
  // disabled and with its other label.
  const hasApplied = group.joinStatus.value === JoinStatus.JOIN_VALIDATION;
  async function join() {
    // Invitation 7n sends the deep-link source with inviteId 7n. A missing one, or 0n, is falsy
    // and sends no source at all.
    const source = invitation ? { inviteSource: InviteSource.INVITE_SOURCE_DEEP_LINK, inviteId: invitation } : {};
    const status = await joinGroup(groupId, source);
    if (status === JoinStatus.JOIN_PASS) {
      // The page closes before the conversation opens, and opening is not awaited.
      leave();
      void openGroupChat(info);
    } else if (status) {
      // Stored before the refresh, so the button changes without waiting for it. A falsy status
      // reaches neither branch and leaves everything as it was.
      group.joinStatus.value = status;
      await group.refresh().catch(() => {}); // they have asked all the same
    }
  }
  return (
    <CapsuleButton look="dark" wide class="sticky bottom-4 shrink-0" disabled={hasApplied} onPress={join}>
      {lookupMessage(hasApplied ? 'join_group_applied' : 'join_group')}
    </CapsuleButton>
  );
}
