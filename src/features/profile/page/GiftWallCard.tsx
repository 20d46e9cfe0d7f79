/*
 * Draws a tappable card with one person's gift total and a row of six gift slots, or a line of
 * text when an own wall is empty. A wall object made for the uid holds the state; an effect loads
 * it after the first render. The card reads its signals, so it stays away until the state is
 * 'ready' and then appears by itself. A failed load is only logged, which leaves the page without
 * the card.
 */
import { useEffect, useMemo } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { createGiftWall } from '#features/gifts/wall/giftWall';
import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

/**
 * Limits the request and sets the number of slots, so the two can't drift apart.
 */
const SHOWN = 6;

/** The best gifts that somebody has been given. Others' walls show only with a gift on them. */
export function GiftWallCard({ uid }: { uid: bigint }) {
  // The effect depends on this object. Without the memo each render would make another wall and
  // load it again.
  const wall = useMemo(() => createGiftWall(uid), [uid]);
  useEffect(() => void wall.load({ limit: SHOWN }).catch((error) => logWarn('gift', 'no gift wall', error)), [wall]);
  const gifts = wall.items.value;
  if (wall.state.value !== 'ready' || (!gifts.length && uid !== currentUserId.value)) return null;
  // One picture serves three cases: a slot without a gift, an image still loading and an image
  // that failed. With four gifts, slots 4 and 5 show it.
  const empty = <Picture name="assets/home/profile_home_gift_wall_item_empty.webp" class="size-7 opacity-50" />;
  return (
    <TapGuard
      class="mt-4 flex w-full flex-col gap-2 rounded-card-small bg-gradient-party deepened p-3 text-white"
      onTap={() => openPage('gift_wall', { uid })}
    >
      <span class="flex w-full items-center gap-0.5">
        <span class="flex-1 font-semibold text-sm">{lookupMessage('gift_wall_title')}</span>
        <span class="text-2xs">{lookupMessage('gift_wall_dis', { number: wall.total.value })}</span>
        <Picture name="assets/home/gift_general_arrows_right_white.webp" class="size-3" />
      </span>
      {gifts.length ? (
        <span class="flex w-full justify-between">
          {Array.from({ length: SHOWN }, (_, index) => (
            <span key={index} class="grid size-9 place-items-center">
              {gifts[index] ? (
                <NetworkImageView
                  address={gifts[index].gift?.imageUri ?? ''}
                  fit="contain"
                  class="size-9"
                  placeholder={empty}
                  failed={empty}
                />
              ) : (
                empty
              )}
            </span>
          ))}
        </span>
      ) : (
        <span class="w-full py-2 text-center text-2xs">{lookupMessage('gift_wall_no_gift_dis')}</span>
      )}
    </TapGuard>
  );
}
