/*
 * Hangs a lucky bag in the room while `packets.isShown` is true; a tap is tracked and then opens
 * the next bag. The drawing is separate from the room, so it can be used with any tap handler.
 */
import { track } from '#core/tracking/track';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';

/**
 * Reading the signal during render makes the bag come and go by itself.
 */
export function PacketEntrance({ room: { id, packets } }: { room: Room }) {
  if (!packets.isShown.value) return null;
  const open = () => {
    track('click_red_pack_entrance', { room_id: Number(id) });
    void packets.openNext();
  };
  return <HangingBag onTap={open} />;
}

export const HangingBag = ({ onTap }: { onTap: () => void }) => (
  <TapGuard label={lookupMessage('red_packet_lucky_bag')} class="relative grid size-15 animate-pop-in justify-items-center" onTap={onTap}>
    <Picture name="assets/red_pack/red_pack_room_flow.png" class="h-12.5 w-10.5 drop-shadow-lg" />
    <b class="absolute bottom-0 max-w-18 animate-[motion-pulse_2s_ease-in-out_infinite] truncate rounded-full border-2 border-[#FFB627] bg-gradient-gold px-1 text-[11px] text-on-gold uppercase leading-tight">
      {lookupMessage('red_packet_open')}
    </b>
  </TapGuard>
);
