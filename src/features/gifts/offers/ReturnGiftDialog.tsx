/*
 * Offers the person a gift to answer one they have received, in a card that differs from the usual
 * rebate in its words, its follow mark and the way of giving. offerRebate picks it when the rebate
 * is marked free, which needs a person who hasn't given anything since createRebates was called.
 * No thanks are posted in the chat afterwards.
 */
import type { Room } from '#features/room/room';
import { SeatFollowMark } from '#features/room/seats/marks/SeatFollowMark';
import { lookupMessage } from '#l10n';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { OfferCard } from './OfferCard';
import type { Rebate } from './rebates';
import { useCloseWithRoom } from './useCloseWithRoom';

/** Whoever is new, and has got something, can answer with the gift that costs them nothing. */
export const showReturnGiftDialog = (room: Room, rebate: Rebate): Promise<unknown> =>
  showAppDialog((dialog) => <ReturnGift room={room} rebate={rebate} close={() => dialog.close()} />, {
    name: 'NewUserReciprocateDialog',
    label: lookupMessage('new_user_reciprocate_dialog_title'),
  });

function ReturnGift({ room, rebate: { given, gift }, close }: { room: Room; rebate: Rebate; close: () => void }) {
  const { senderId, senderNickname } = given;
  const giftName = lookupMessage('new_user_reciprocate_dialog_free_gift');
  useCloseWithRoom(room, close);
  return (
    <OfferCard
      uid={senderId}
      mark={<SeatFollowMark uid={senderId} top={54} />}
      title={
        <>
          <p dir="auto" class="font-normal text-xs opacity-70">
            {senderNickname}
          </p>
          <p class="text-base">{lookupMessage('new_user_reciprocate_dialog_title')}</p>
        </>
      }
      button={lookupMessage('new_user_reciprocate_dialog_button')}
      close={close}
      onGive={async () => {
        // Goes through giveFirst, which takes a list of receivers, and not through giveOne as in
        // RebateDialog. The card closes on success only, so another result leaves the button there
        // for a second try.
        if ((await room.gifts.giveFirst(gift, [senderId])) === 'success') close();
      }}
    >
      <NetworkImageView address={gift.imageUri} fit="contain" class="size-25" />
      <p class="text-center text-xs opacity-80">{lookupMessage('new_user_reciprocate_dialog_content', { giftName })}</p>
    </OfferCard>
  );
}
