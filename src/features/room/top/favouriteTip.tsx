/*
 * Shows a sheet with the picture, name and number of a room that was just left, and a button that
 * makes it a favourite. proposeFavourite first weighs what is known of the room and the stay, then
 * leaves it to showInTurn to find the moment, within the limits of onceADay. The sheet shares the
 * room's isFavourite signal with the rest of the app, so it notices when the room became a
 * favourite by another way.
 */
import type { HowOften } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { showInTurn, showSheet } from '#ui/overlay';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { currentRoom } from '../currentRoom';
import type { Room } from '../room';
import { toggleRoomFavourite } from './favourite';

/** Who has stayed for so long may want to come back. */
const GOOD_WHILE_MS = 300_000;
/** Later they are with something else. */
const PATIENCE_MS = 8000;
const onceADay: HowOften = { key: 'favourite_tip_shown', nights: 1 };

/** Proposes to a guest who has just left a room after a good while to keep it. */
export async function proposeFavourite(room: Room): Promise<void> {
  const { isFavourite, isPassing } = room.info;
  // The stay is measured from joinedAt up to now, so this has to be called right on leaving. A
  // stay of 299,999 ms is too short, one of exactly 300,000 ms is enough.
  if (Date.now() - room.joinedAt < GOOD_WHILE_MS || isFavourite.peek() || room.roles.isOwner.peek() || isPassing) return;
  const options = { label: 'channel_favorite_dialog_collect_btn', name: 'ChannelFavoriteTipDialog', bare: true } as const;
  const show = () => showSheet((sheet) => <FavouriteTip room={room} close={() => sheet.close()} />, options);
  // The last condition is passed as a function because showing may have to wait: somebody who has
  // entered another room by then should not be asked about the old one.
  await showInTurn(show, { ...onceADay, as: 'favourite', patience: PATIENCE_MS, when: () => !currentRoom.peek() });
}

function FavouriteTip({ room, close }: { room: Room; close: () => void }) {
  const { name, displayId, picture } = room.info;
  return (
    <div class="mx-4 mb-14 flex flex-col gap-4 rounded-sheet bg-white p-6 text-deep">
      <div class="flex items-center gap-3 rounded-sheet bg-deep/5 p-3">
        <NetworkImageView
          address={avatarUrl('channel', room.id, picture.value)}
          class="size-16 shrink-0 overflow-hidden rounded-card-small"
        />
        <p class="min-w-0">
          <b dir="auto" class="line-clamp-2 text-sm">
            {name.value}
          </b>
          <small class="text-xs opacity-80">
            {lookupMessage('channel_id')}: {String(displayId)}
          </small>
        </p>
      </div>
      <div class="flex items-center gap-3">
        <p class="flex-1 font-semibold text-xs opacity-80">{lookupMessage('channel_favorite_dialog_tips')}</p>
        <button
          type="button"
          class="pressable h-9 shrink-0 rounded-full bg-gift px-5.75 font-semibold text-on-gold text-base"
          onClick={async () => {
            // The check comes first because toggling would take a room that is already a favourite
            // out again. If the request fails, the toggle gives false and the sheet stays open for
            // another tap.
            if (room.info.isFavourite.peek() || (await toggleRoomFavourite(room))) close();
          }}
        >
          {lookupMessage('channel_favorite_dialog_collect_btn')}
        </button>
      </div>
    </div>
  );
}
