/*
 * Shows what somebody has given and lets the person give the proposed gift back, in a card that
 * closes by itself when the room ends. The rebate carries both sides: the gift received, whose
 * sender becomes the receiver, and the gift to return. A successful answer closes the card first
 * and then posts a thank-you in the room chat. The small button under the card refuses such
 * questions for the rest of the day.
 */
import { mentionTag } from '#core/mentions';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { showAppDialog, showRequestError } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { OfferCard } from './OfferCard';
import { type Rebate, worthOf } from './rebates';
import { useCloseWithRoom } from './useCloseWithRoom';

const thanks = ['gift_rebate_thank_desc_1', 'gift_rebate_thank_desc_2', 'gift_rebate_thank_desc_3'] as const;

/** Says thank you in the chat of the room, unless it is closed. */
async function postThanks({ chat, info }: Pick<Room, 'chat' | 'info'>, uid: bigint, name: string): Promise<void> {
  if (info.isChatClosed.peek()) return;
  // Math.random() stays below 1, so the index stays within the three keys: 0.7 * 3 is 2.1, which
  // floors to 2.
  const text = thanks[Math.floor(Math.random() * thanks.length)] ?? thanks[0];
  await chat.sendText(`${mentionTag(uid, name)}  ${lookupMessage(text)}`);
}

export const showRebateDialog = (room: Room, rebate: Rebate): Promise<unknown> =>
  showAppDialog((dialog) => <RebateDialog room={room} rebate={rebate} close={() => dialog.close()} />, {
    name: 'RebateGiftDialog',
    label: lookupMessage('gift_rebate_give_you_gift'),
  });

function RebateDialog({ room, rebate: { given, gift }, close }: { room: Room; rebate: Rebate; close: () => void }) {
  const { senderId, senderNickname, amount } = given;
  useCloseWithRoom(room, close);

  async function giveBack() {
    // Any result but success leaves the card open, so the person can try again or close it.
    if ((await room.gifts.giveOne(gift, senderId, false)) !== 'success') return;
    close();
    // The gift is already given by now, so a message that fails is reported alone and doesn't make
    // the giving look failed.
    await postThanks(room, senderId, senderNickname).catch(showRequestError);
  }
  return (
    <OfferCard
      uid={senderId}
      title={
        <>
          <p dir="auto" class="font-normal text-xs opacity-50">
            {senderNickname}
          </p>
          <p>{lookupMessage('gift_rebate_give_you_gift')}</p>
        </>
      }
      close={close}
      onGive={giveBack}
      button={
        <>
          <NetworkImageView address={gift.imageUri} fit="contain" class="size-9" />
          {lookupMessage('gift_rebate_rebate')}
          <Picture name="assets/channel/ico_goldcoin.webp" class="size-5" />
          {gift.price}
        </>
      }
    >
      <span class="relative">
        <NetworkImageView address={given.gift?.imageUri ?? ''} fit="contain" class="size-25" />
        <b dir="ltr" class="absolute inset-e-0 bottom-0 text-gold text-base">
          ×{amount}
        </b>
      </span>
      <span class="flex items-center gap-1 font-bold">
        <Picture name="assets/channel/ico_goldcoin.webp" class="size-5" />
        {worthOf(given)}
      </span>
      <button
        type="button"
        class="pressable touch-target text-sm opacity-50"
        onClick={() => {
          // Also empties the waiting list, so gifts from other people aren't asked about
          // afterwards. Closing the card in another way leaves them waiting.
          room.gifts.rebates.decline();
          close();
        }}
      >
        {lookupMessage('gift_rebate_no_show_today')}
      </button>
    </OfferCard>
  );
}
