/*
 * Chooses the buttons at the foot of the card by whose card it is. Somebody else gets the follow
 * button, which turns into a way to their chat once they are followed; one's own card offers to
 * leave the seat while one has one. Buttons that lead elsewhere close the card first, whereas
 * following leaves it open.
 */
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { openChatsInRoom, sessionIdOf, userPeer } from '#features/chat';
import { contactOf, followAndTell, isFollowedBy, isFollowing, Relation } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { CardProps } from './UserCard';

/** Following and gifts; on the own card, leaving the seat. */
export function CardActions({ room, uid, close }: CardProps) {
  const isMe = uid === currentUserId.value;
  // In a room of kind 'game' the gift button is missing on other people's cards, yet it stays on
  // one's own, where it opens the page without a receiver.
  const mayGive = isMe || room.info.kind.value !== 'game';
  return (
    // On a low screen the rest scrolls.
    <div class="sticky bottom-0 -mb-3 mt-2 flex w-full gap-3 bg-panel pb-3 *:flex-1">
      {!isMe && <FollowButton uid={uid} close={close} />}
      {isMe && room.seats.mine.value && (
        <CapsuleButton
          class="bg-white! px-3! text-black! text-sm!"
          icon={<Picture name="assets/channel/user_card_mic_off_ic.png" class="size-6" />}
          onPress={() => {
            close();
            return room.seats.leave();
          }}
        >
          {lookupMessage('release_mic')}
        </CapsuleButton>
      )}
      {mayGive && (
        <CapsuleButton
          class="bg-festive! px-3! text-sm! text-white!"
          icon={<Picture name="assets/channel/user_card_send_ic.png" class="size-6" />}
          onPress={() => {
            close();
            // Nobody gives to themselves: from the own card one chooses among the others.
            void openPage('channel/present', isMe ? {} : { present: String(uid) });
          }}
        >
          {lookupMessage('channel_send_gift')}
        </CapsuleButton>
      )}
    </div>
  );
}

function FollowButton({ uid, close }: { uid: bigint; close: () => void }) {
  // Without a known contact the relation counts as undefined, so there is a value to choose
  // picture and words by from the first render on.
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  const isFollowed = isFollowing(relation);
  async function press() {
    // Nobody can be unfollowed from here: for somebody already followed the press goes to their
    // chat and returns before following is asked for again.
    if (isFollowed) {
      close();
      void openChatsInRoom(sessionIdOf(userPeer(uid)));
      return;
    }
    await followAndTell(uid, 'room_information');
  }
  return (
    <CapsuleButton
      class="bg-white! text-black! text-sm!"
      icon={<Picture name={isFollowed ? 'assets/order/ico_other_chat.webp' : 'assets/my/ico_other_follow.webp'} class="size-6" />}
      onPress={press}
    >
      {lookupMessage(isFollowed ? 'message_sub_tab_title_message' : isFollowedBy(relation) ? 'follow_back' : 'follow')}
    </CapsuleButton>
  );
}
