import { lookupMessage } from '#l10n';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';

/** Who has just come in, in one line, where a game has the place of the chat. */
export function LatestGuest({ room }: { room: Room }) {
  const guest = room.newGuests.latest.value;
  if (!guest) return null;
  return (
    <p
      key={String(guest.uid)}
      class="mx-4 flex w-fit max-w-[calc(100%-32px)] shrink-0 animate-pop-in gap-1 rounded-chip bg-white/5 px-2 py-1 text-white text-xs"
    >
      <button
        type="button"
        dir="auto"
        class="pressable truncate font-semibold text-accent-bright"
        onClick={() => void openUserCard(room, guest.uid)}
      >
        {guest.username}
      </button>
      {lookupMessage('channel_msg_list_enter_room')}
    </p>
  );
}
