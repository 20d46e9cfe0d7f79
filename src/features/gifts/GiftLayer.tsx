import type { Room } from '#features/room/room';
import { GiftBands } from './bands/GiftBands';
import { ComboButton } from './ComboButton';
import { SmallGifts } from './effects/GiftEffects';
import { LuckyComboOverlay } from './LuckyComboOverlay';
import { useGiftOffers } from './offers/useGiftOffers';
import './gifts.css';

/** What gifts put over the room, but for the large ones. Nothing of it is in the way of a tap but what is there to be tapped. */
export function GiftLayer({ room }: { room: Room }) {
  useGiftOffers(room);
  return (
    // What comes and goes here lays out nothing of the room below.
    <div class="pointer-events-none absolute inset-0 overflow-hidden text-white contain-strict">
      <SmallGifts room={room} />
      <GiftBands room={room} />
      <ComboButton gifts={room.gifts} />
      <LuckyComboOverlay gifts={room.gifts} />
    </div>
  );
}
