/*
 * Hangs a column at the end edge of the chat: the lucky bag, a button that folds, and beneath it
 * whatever goes on beside the room. The button flips room.activities.isOpen, and the column reads
 * the same signal to mount or remove the rest. That state belongs to the room and not to a
 * component, so the column is as it was left when it is drawn again. With room.isClean the whole
 * column is gone, the bag included.
 */
import type { Signal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showRequestError } from '#ui/overlay';
import { LoopingCarousel } from '#ui/pages/LoopingCarousel';
import { partOnDemand } from '#ui/partOnDemand';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { BoxEntrance, boxPicture } from '../boxes/BoxEntrance';
import { PacketEntrance } from '../packets/PacketEntrance';
import type { Room } from '../room';
import { openEntry } from '../tools/openEntry';
import { hasRewards, openActivity } from './activities';

const SmallPage = partOnDemand(() => import('./SmallPage'));
const TeamRewards = partOnDemand(() => import('./TeamRewards'));

/**
 * What goes on beside the room, at the edge of its chat. It stays folded until the person wants to see it; only a lucky bag, which
 * is soon gone, hangs there by itself. What finds no place can be reached by scrolling.
 */
export const ActivityColumn = ({ room }: { room: Room }) =>
  room.isClean.value ? null : (
    <div class="scrollbar-none absolute inset-e-1 top-2 flex max-h-[calc(100%-8px)] flex-col items-center gap-1.25 overflow-y-auto *:shrink-0">
      <PacketEntrance room={room} />
      <Fold isOpen={room.activities.isOpen} />
      {room.activities.isOpen.value && <Activities room={room} />}
    </div>
  );

/**
 * Takes the signal itself and not its value, because a press has to write back to where
 * ActivityColumn reads it. Folded, it shows a box; unfolded, the closing picture.
 */
const Fold = ({ isOpen }: { isOpen: Signal<boolean> }) => (
  <button
    type="button"
    aria-label={lookupMessage('attribution_button_view_activity')}
    aria-expanded={isOpen.value}
    class="pressable grid size-11 place-items-center rounded-full bg-white/10"
    onClick={() => {
      isOpen.value = !isOpen.peek();
    }}
  >
    <Picture name={isOpen.value ? 'assets/channel/channel_activity_close_ic.png' : boxPicture(1)} class="size-7" />
  </button>
);

/**
 * Draws boxes, banners, links and the small page in this order. The links need no check here,
 * since refresh() in activities.ts keeps only those with content of case h5 and a url. Their keys
 * rely on each having an icon of its own. SmallPage is unmounted while the room is crowded; that
 * the person closed it is remembered in room.activities, so it doesn't come back afterwards.
 */
function Activities({ room }: { room: Room }) {
  return (
    <>
      <BoxEntrance room={room} />
      {room.activities.banners.value.length > 0 && <BannersInTurn room={room} />}
      {room.activities.links.value.map((activity) =>
        hasRewards(activity) ? (
          <TeamRewards key={activity.iconUrl} room={room} activity={activity} />
        ) : (
          <button
            key={activity.iconUrl}
            type="button"
            aria-label={lookupMessage('attribution_button_view_activity')}
            class="pressable grid size-14 place-items-center"
            onClick={() => openActivity(activity, room).catch(showRequestError)}
          >
            <NetworkImageView address={activity.iconUrl} class="size-11 overflow-hidden rounded-card-small" />
          </button>
        ),
      )}
      {room.activities.page.value && !isCrowded(room) && <SmallPage room={room} />}
    </>
  );
}

/** A lucky bag or a battle pushes everything down, onto the golden beans: the small page waits until it is over. */
const isCrowded = ({ packets, battle }: Room) => packets.isShown.value || battle.running.value !== undefined;

/**
 * Mounted only when there is at least one banner, so the carousel never gets an empty list from
 * here. A banner without a jumpUri is still shown, but pressing it does nothing.
 */
const BannersInTurn = ({ room }: { room: Room }) => (
  <LoopingCarousel items={room.activities.banners.value} label={lookupMessage('attribution_button_view_activity')} class="size-14">
    {(banner) => (
      <button
        type="button"
        aria-label={banner.name}
        class="pressable grid size-14 place-items-center"
        onClick={() => banner.jumpUri && openEntry(banner)}
      >
        <NetworkImageView address={banner.imageUri} class="size-11 overflow-hidden rounded-card-small" />
      </button>
    )}
  </LoopingCarousel>
);
