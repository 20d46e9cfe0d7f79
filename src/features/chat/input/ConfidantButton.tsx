import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { isNewcomer } from '#features/contacts/newcomers';
import { lookupMessage } from '#l10n';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { RedDot } from '#ui/badges';
import { CompactIconButton } from '#ui/CompactIconButton';
import { showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';

const SEEN = 'CloseBoxIMCloseKey';

/** Offers a newcomer to take them along, for who has been here for a while. */
export function ConfidantButton({ uid }: { uid: bigint }) {
  if (!isNewcomer(uid) || isNewcomer(currentUserId.value)) return null;
  async function invite() {
    preferenceStore.set(SEEN, true);
    await unaryCall(CloseFriend.method.sendInvitation, { receiverUid: uid }).catch(showRequestError);
  }
  return (
    <CompactIconButton label={lookupMessage('close_friend_im_msg_item')} class="relative size-11" onPress={invite}>
      <Picture name="assets/close_friend/ico_im_newplaymate.webp" class="size-6" />
      {!preferenceStore.get(SEEN, false) && <RedDot class="absolute inset-s-2 top-2" />}
    </CompactIconButton>
  );
}
