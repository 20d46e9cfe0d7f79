/*
 * Shows an invitation to become close friends and lets the one who was asked reply. The status in
 * the message picks title, picture and tip from one table, and only a waiting invitation from the
 * other side gets buttons instead of a tip. An answer goes straight to the service; the card keeps
 * no state of its own, so it changes only when the message brings another status.
 */
import { unaryCall } from '#core/rpc';
import { explainConfidants } from '#features/contacts/closeFriends/explainConfidants';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { CloseFriendInvitationMessageInvitationStatus as Status } from '#proto/messenger/invitations_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { CardProps } from './card';

/**
 * Title and picture are the same for both people; only the tip depends on who reads it.
 */
interface State {
  title: PlainMessageKey;
  picture: PictureName;
  /** For who has asked, and for who was asked */
  tip: readonly [PlainMessageKey, PlainMessageKey];
}

const together = 'assets/close_friend/img_closefriends.webp';
/**
 * The type asks for an entry for every status, so a new one in the enum doesn't compile until it
 * is described here. In a tip the position decides who reads it, not the ending of the key: who
 * sent an accepted invitation reads the first one, which ends in "receiver".
 */
const states: { readonly [Each in Status]: State } = {
  [Status.WAITING]: {
    title: 'im_close_friend_title_invite_waiting',
    picture: together,
    tip: ['im_close_friend_title_invite_waiting_description', 'im_close_friend_title_invite_waiting_description'],
  },
  [Status.ACCEPT]: {
    title: 'im_close_friend_title_through',
    picture: together,
    tip: ['im_close_friend_title_through_description_receiver', 'im_close_friend_title_through_description_sender'],
  },
  [Status.REJECT]: {
    title: 'im_close_friend_title_refuse_sender',
    picture: 'assets/close_friend/img_didntclosefriends.webp',
    tip: ['im_close_friend_title_refuse_description_receiver', 'im_close_friend_title_refuse_description_sender'],
  },
  [Status.INVALID]: {
    title: 'im_close_friend_title_expire',
    picture: 'assets/close_friend/img_invitation.webp',
    tip: ['im_close_friend_title_expire_description', 'im_close_friend_title_expire_description'],
  },
};

/** Somebody who has been here for a while offers a newcomer to take them along. */
export function ConfidantCard({ message, value, mine }: CardProps<'closeFriendInvitationMessage'>) {
  // At run time the status can still be a number that this table doesn't know, for example from a
  // newer service. Such an invitation reads as expired, and gets no buttons.
  const { title, picture, tip } = states[value.invitationStatus] ?? states[Status.INVALID];
  // Returns a handler, so that the request leaves on the press and not while the card is drawn.
  // The sender of the message is the one who asked, which holds because the buttons are never
  // shown on one's own card.
  const answer = (isAccepted: boolean) => () =>
    unaryCall(CloseFriend.method.replyInvitation, { senderUid: message.sender.id, isAccepted, messageId: message.serverId });
  return (
    <div class="flex w-50 flex-col items-center gap-2.5 rounded-chip bg-surface px-4 py-3 text-center text-sm">
      {lookupMessage(title)}
      <Picture name={picture} class="h-22 w-full rounded-chip" />
      {!mine && value.invitationStatus === Status.WAITING ? (
        <>
          <div class="flex w-full gap-2.5 *:flex-1">
            <CapsuleButton look="quiet" size="medium" class="px-1! text-xs!" onPress={answer(false)}>
              {lookupMessage('im_close_friend_btn_refuse')}
            </CapsuleButton>
            <CapsuleButton size="medium" class="px-1! text-xs!" onPress={answer(true)}>
              {lookupMessage('im_close_friend_btn_through')}
            </CapsuleButton>
          </div>
          <button type="button" class="pressable touch-target text-2xs text-link" onClick={explainConfidants}>
            {lookupMessage('close_friend_description_title')}
          </button>
        </>
      ) : (
        <span class="text-2xs text-ink-quiet">{lookupMessage(tip[mine ? 0 : 1])}</span>
      )}
    </div>
  );
}
