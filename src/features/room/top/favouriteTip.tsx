import { useEffect } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { lookupMessage } from '#l10n';
import { showInTurn, showSheet } from '#ui/overlay';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { Room } from '../room';
import { toggleRoomFavourite } from './favourite';

const AFTER_MS = 60_000;
/** Not in the same moment in which the person comes back to the room. */
const SOONEST_MS = 300;

const shown = new WeakSet<Room>();

/** Proposes once to a guest who has stayed for a minute to keep the room. */
export function useFavouriteTip(room: Room, page: OpenPage): void {
  useEffect(() => {
    const { isFavourite, isPassing } = room.info;
    const mayShow = () => !(shown.has(room) || isFavourite.peek() || room.roles.isOwner.peek() || isPassing);
    const when = () => !page.scope.ended && page.isOnTop.peek() && mayShow();
    const propose = () =>
      void showInTurn(
        () => {
          shown.add(room);
          const options = { label: 'channel_favorite_dialog_collect_btn', name: 'ChannelFavoriteTipDialog', bare: true } as const;
          return showSheet((sheet) => <FavouriteTip room={room} close={() => sheet.close()} />, options);
        },
        { as: 'favourite', when },
      );
    const rest = AFTER_MS - (Date.now() - room.joinedAt);
    return mayShow() ? setScopedTimeout(page.scope, propose, Math.max(rest, SOONEST_MS)) : undefined;
  }, [room]);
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
            if (room.info.isFavourite.peek() || (await toggleRoomFavourite(room))) close();
          }}
        >
          {lookupMessage('channel_favorite_dialog_collect_btn')}
        </button>
      </div>
    </div>
  );
}
