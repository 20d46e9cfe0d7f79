/*
 * Draws one gift as a toggle button and keeps no state of its own. The parent says whether it is
 * chosen, and a tap only calls back, so the mark moves once the parent renders again with another
 * isChosen. Under the picture stand the name and then either the price with its currency picture
 * or the word for a free gift. The upper corners hold either how many are owned or the gift's
 * marks, not both.
 */
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { GiftPayType } from '#proto/gift/enums_pb';
import { GiftType } from '#proto/gift/gift_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { GiftItem } from '../shop';
import '../gifts.css';

interface GiftCellProps {
  item: GiftItem;
  isChosen: boolean;
  onChoose: () => void;
}

/** One gift to choose: what it looks like, what it is called and what it costs. */
export function GiftCell({ item: { gift, count = 0 }, isChosen, onChoose }: GiftCellProps) {
  // A missing count becomes 0, which selects the branch with marks; a count of 3 shows "x 3" and
  // hides them. The mystery type shows its points only above 0: luckyPoint 5 without luckyPointStr
  // reads "+5".
  const { name, imageUri, price, payType, markIcon, giftType, luckyPoint, luckyPointStr } = gift;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      class={`pressable relative flex min-w-0 flex-col items-center rounded-chip border pt-1 ${isChosen ? 'border-gift bg-white/10' : 'border-transparent'}`}
      onClick={onChoose}
    >
      <NetworkImageView address={imageUri} fit="contain" class={`h-16.5 min-h-0 w-16.5 shrink p-1 ${isChosen ? 'gift-breathing' : ''}`} />
      <span class="mt-px line-clamp-2 w-full shrink-0 px-1 text-center text-2xs leading-tight">{formatIgnoringPound(name)}</span>
      <span class="flex shrink-0 items-center gap-0.5 text-2xs text-white/50 leading-tight">
        {price > 0 ? (
          <>
            <Picture
              name={payType === GiftPayType.AMETHYST ? 'assets/common/ic_crystal_line.webp' : 'assets/common/ic_coin_line.webp'}
              class="size-3"
            />
            {price}
          </>
        ) : (
          lookupMessage('gift_price_free')
        )}
      </span>
      {count > 0 ? (
        <span
          dir="ltr"
          class="absolute inset-e-1.5 top-1 rounded-full bg-accent-bright px-1 py-0.5 font-bold text-2xs text-on-accent leading-none"
        >
          x {count}
        </span>
      ) : (
        <span class="absolute inset-s-1 top-1 flex flex-col items-start gap-0.5">
          {markIcon.slice(0, 3).map((address) => (
            <NetworkImageView key={address} address={address} fit="contain" class="size-4" />
          ))}
          {giftType === GiftType.GIFT_TYPE_LUCKY_MYSTERY && luckyPoint > 0 && (
            <span class="rounded-chip bg-linear-to-r from-violet to-[#C088F9] px-1 text-2xs">{luckyPointStr || `+${luckyPoint}`}</span>
          )}
        </span>
      )}
    </button>
  );
}
