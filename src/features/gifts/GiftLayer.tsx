import type { Room } from '#features/room/room';
import { GiftBands } from './bands/GiftBands';
import { ComboButton } from './ComboButton';
import { GiftEffects } from './effects/GiftEffects';
import { LuckyComboOverlay } from './LuckyComboOverlay';
import { useGiftOffers } from './offers/useGiftOffers';
import './gifts.css';

/** All that gifts put over the room. Nothing of it is in the way of a tap but what is there to be tapped. */
export function GiftLayer({ room }: { room: Room }) {
  useGiftOffers(room);
  return (
    <div class="pointer-events-none absolute inset-0 overflow-hidden text-white">
      <GiftEffects room={room} />
      <GiftBands room={room} />
      <ComboButton gifts={room.gifts} />
      <LuckyComboOverlay gifts={room.gifts} />
    </div>
  );
}
