import { useSignal } from '@preact/signals';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { Gift } from '#proto/gift/gift_pb';
import { Animation } from '#ui/animation/Animation';
import { showAppDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { OfferCard } from './OfferCard';
import { useCloseWithRoom } from './useCloseWithRoom';

interface FirstGift {
  room: Room;
  uid: bigint;
  gift: Gift;
}

export const showFirstGiftDialog = (first: FirstGift): Promise<unknown> =>
  showAppDialog((dialog) => <FirstGiftDialog {...first} close={() => dialog.close()} />, {
    name: 'NewUserGiftDialog',
    label: lookupMessage('new_user_guide_send_title'),
  });

/** A parcel that opens by itself: in it is a gift for somebody on a seat. */
function FirstGiftDialog({ room, uid, gift, close }: FirstGift & { close: () => void }) {
  const isRevealed = useSignal(false);
  useCloseWithRoom(room, close);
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
        uid={uid}
        ground="assets/home/new_user_gift_bg_vet.png"
        title={lookupMessage('new_user_guide_send_title')}
        button={lookupMessage('new_user_guide_send_button')}
        close={close}
        onGive={async () => {
          if ((await room.gifts.giveOne(gift, uid, true)) === 'success') close();
        }}
      >
        <NetworkImageView address={gift.imageUri} fit="contain" class="size-25" />
        <p class="text-center text-xs opacity-80">
          {lookupMessage('new_user_guide_send_content', { giftName: formatIgnoringPound(gift.name) })}
        </p>
      </OfferCard>
    </div>
  );
}
