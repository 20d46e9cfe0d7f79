/*
 * Shows a newcomer a gift to send, in two steps within one dialog: first an animation, then a card
 * with the gift and the button that gives it. The gift, its receivers and the call that gives it
 * all come from `first`; this code only decides what is visible and when the dialog closes.
 */
import { useSignal } from '@preact/signals';
import { FaceStack } from '#features/home/rooms/FaceStack';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { FirstGift } from './firstGift';
import { OfferCard } from './OfferCard';
import { useCloseWithRoom } from './useCloseWithRoom';

/**
 * The promise is that of the dialog; the component gets a plain `close` and needs to know nothing
 * else about it.
 */
export const showFirstGiftDialog = (room: Room, first: FirstGift): Promise<unknown> =>
  showAppDialog((dialog) => <FirstGiftDialog room={room} first={first} close={() => dialog.close()} />, {
    name: 'NewUserGiftDialog',
    label: lookupMessage('new_user_guide_send_title'),
    dismissible: false, // it is offered once: a tap that was meant for the room doesn't send it away
  });

/** A parcel that opens by itself: in it is a gift for those on the seats. */
function FirstGiftDialog({ room, first, close }: { room: Room; first: FirstGift; close: () => void }) {
  const { gift, receivers } = first;
  const isRevealed = useSignal(false);
  useCloseWithRoom(room, close);
  // The card isn't built until the animation has completed. If the animation fails, the dialog
  // closes and the card is never shown.
  if (!isRevealed.value) {
    const reveal = () => {
      isRevealed.value = true;
    };
    return (
      <Animation
        name="assets/lottie/home/new_user_gift/video.mp4"
        loop={false}
        onComplete={reveal}
        onFailed={close}
        class="mx-auto size-75"
      />
    );
  }
  return (
    <div class="animate-pop-in">
      <OfferCard
        uid={receivers[0] ?? 0n}
        ground="assets/home/new_user_gift_bg_vet.png"
        title={lookupMessage('new_user_guide_send_title')}
        button={lookupMessage('new_user_guide_send_button')}
        close={close}
        onGive={async () => {
          // A give that doesn't succeed leaves the card open, so the person can try again or close
          // it.
          if (await first.give()) close();
        }}
      >
        <NetworkImageView address={gift.imageUri} fit="contain" class="size-25" />
        {receivers.length > 1 && <FaceStack uids={receivers} size={32} step={24} />}
        <p class="text-center text-xs opacity-80">
          {lookupMessage('new_user_guide_send_content', { giftName: formatIgnoringPound(gift.name) })}
        </p>
      </OfferCard>
    </div>
  );
}
