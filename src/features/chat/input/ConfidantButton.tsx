/*
 * Draws an invitation button beside the chat field, with a red dot while its mark is due.
 */
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { isNewcomer } from '#features/contacts/newcomers';
import { lookupMessage } from '#l10n';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { RedDot } from '#ui/tell/badges';

const mark = createNewMark('CloseBoxIMCloseKey', { ofDevice: true });

/** Offers a newcomer to take them along, for who has been here for a while. */
export function ConfidantButton({ uid }: { uid: bigint }) {
  // Both conditions must hold: the other side is a newcomer and the current user isn't. Two
  // newcomers see no button.
  if (!isNewcomer(uid) || isNewcomer(currentUserId.value)) return null;
  async function invite() {
    // Cleared before the request, so the mark counts as seen even if the invitation fails.
    mark.clear();
    await unaryCall(CloseFriend.method.sendInvitation, { receiverUid: uid });
  }
  return (
    <CompactIconButton label={lookupMessage('close_friend_im_msg_item')} class="relative size-11" onPress={invite}>
      <Picture name="assets/close_friend/ico_im_newplaymate.webp" class="size-6" />
      {mark.isDue() && <RedDot class="absolute inset-s-2 top-2" />}
    </CompactIconButton>
  );
}
