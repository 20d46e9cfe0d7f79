/*
 * Shows the gifts one person has been given as a grid, with their total above it and a dialog
 * about a gift when it is tapped. The page makes one wall model for the uid, loads it after the
 * first render, and hands it to the parts below, which read its signals while rendering and so
 * follow each change. Loading, failure, an empty wall and the grid are told apart in Content.
 * Sorting goes through the same model, but reports its errors differently from the first load.
 */
import { useEffect, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { GiftPayType } from '#proto/gift/enums_pb';
import { GiftWallViewType, type WallItem } from '#proto/gift/rankings_pb';
import { EmptyStateView, LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { runWithLoading, showAppDialog, showRequestError } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { createGiftWall, type GiftWall } from './giftWall';

/** All gifts that somebody has been given. Their owner can sort them. */
export default function GiftWallPage({ parameters: { uid = 0n } }: PageProps<'gift_wall'>) {
  // The function form makes the wall once, so later renders keep its signals and what they hold.
  // The uid is therefore read at the first render, and another uid needs a new page.
  const [wall] = useState(() => createGiftWall(uid));
  // load throws again after it has noted the error in failure and state. Content shows it from
  // there, so the rejection is dropped here to keep it from going unhandled.
  const load = () => wall.load().catch(() => {}); // the page says it
  useEffect(() => void load(), []);
  // A missing uid becomes 0n. The first test keeps that from counting as the person's own wall,
  // whatever currentUserId holds at the time.
  const isMine = uid > 0n && uid === currentUserId.value;
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('gift_wall_title')} />
      <div class="mx-4 mb-3 flex min-h-14 shrink-0 items-center gap-1.5 rounded-card bg-gradient-party deepened px-4 text-sm text-white">
        <span class="font-semibold">{lookupMessage('all_gift_title')}</span>
        <b class="text-xl">{wall.total}</b>
        {isMine && wall.items.value.length > 0 && <SortButton wall={wall} />}
      </div>
      <Content wall={wall} isMine={isMine} retry={load} />
    </div>
  );
}

/**
 * Unlike the first load, a failed sort has no place on the page to show itself: state is 'ready'
 * by then and stays so, and the old items stay in the grid. That is why the error goes to
 * showRequestError here.
 */
const SortButton = ({ wall }: { wall: GiftWall }) => (
  <button
    type="button"
    class="pressable touch-target ms-auto flex items-center gap-1 text-xs"
    onClick={() => void runWithLoading(wall.toggleOrder).catch(showRequestError)}
  >
    {lookupMessage(wall.order.value === GiftWallViewType.SORT_BY_PRICE ? 'my_gift_sort_time' : 'my_gift_sort_price')}
    <Picture name="assets/my/ic_16_amount.webp" class="size-4" />
  </button>
);

/**
 * The order of the checks matters. items is empty while loading and after a first failure as well,
 * so testing its length before state would tell somebody that there are no gifts when the answer
 * isn't known yet.
 */
function Content({ wall, isMine, retry }: { wall: GiftWall; isMine: boolean; retry: () => unknown }) {
  if (wall.state.value === 'loading') return <LoadingView class="m-auto" />;
  if (wall.state.value === 'failed') return <NetworkErrorView error={wall.failure.value} onRetry={retry} class="m-auto" />;
  if (!wall.items.value.length) {
    // The owner and a visitor get different words for the same empty wall.
    const text = lookupMessage(isMine ? 'my_gift_no_data' : 'present_gift_empty_desc');
    return <EmptyStateView picture="assets/default/empty_gifts.webp" text={text} class="mx-auto mt-20" />;
  }
  // A wall item may come without its gift, hence the optional reads. The count is set left to
  // right, so that "x3" keeps its order in a right-to-left language.
  return (
    <ul class="grid min-h-0 flex-1 auto-rows-max grid-cols-4 gap-2 overflow-y-auto px-4 pb-8">
      {wall.items.value.map((item) => (
        <li key={item.gift?.giftId}>
          <button
            type="button"
            class="pressable flex w-full flex-col items-center gap-0.5 rounded-card-small bg-linear-to-b from-fill to-[#E9E2FF] px-1 py-2 text-center text-xs"
            onClick={() => void showGiftDetails(item)}
          >
            <GiftPicture address={item.gift?.imageUri} />
            <span class="w-full truncate">{formatIgnoringPound(item.gift?.name)}</span>
            <span dir="ltr" class="text-ink-quiet">
              x{item.amount}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * The same picture stands in while the real one loads and after it fails, so a tile doesn't change
 * its look between the two. A gift without a picture address is passed on as an empty string.
 */
const GiftPicture = ({ address = '' }: { address?: string }) => {
  const instead = <Picture name="assets/channel/ico_room_gift.webp" class="size-8 text-ink-faint" />;
  return <NetworkImageView address={address} fit="contain" class="size-15" placeholder={instead} failed={instead} />;
};

/** What a gift costs. */
const showGiftDetails = ({ gift }: WallItem) =>
  showAppDialog(
    (dialog) => (
      <div class="mx-10 flex flex-col items-center rounded-card-small bg-surface px-6 py-6 text-center">
        <h2 class="font-semibold text-base">{lookupMessage('my_gift_dialog_title')}</h2>
        <div class="mt-4">
          <GiftPicture address={gift?.imageUri} />
        </div>
        <p class="mt-1 line-clamp-2 max-w-full text-center font-medium text-xs">{formatIgnoringPound(gift?.name)}</p>
        <p class="mt-2 mb-6 flex items-center gap-1 font-medium text-xs">
          <Picture
            name={gift?.payType === GiftPayType.AMETHYST ? 'assets/championship/ic_game_crystal.webp' : 'assets/channel/ico_goldcoin.webp'}
            class="size-4.5"
          />
          {gift?.price}
        </p>
        <CapsuleButton look="dark" wide onPress={() => dialog.close()}>
          {lookupMessage('gift_wall_okay')}
        </CapsuleButton>
      </div>
    ),
    { label: lookupMessage('my_gift_dialog_title') },
  );
