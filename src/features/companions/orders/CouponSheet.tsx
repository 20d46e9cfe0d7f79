/*
 * Offers the coupons of an ordering in a sheet and passes the confirmed choice to its setCoupon.
 * The sheet keeps just the id of the marked coupon: a tap moves or clears the mark, and nothing
 * reaches the ordering until the confirm button looks the coupon up by that id. The discount and
 * validity texts are shared with the page that lists coupons.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { type Coupon, CouponStatus } from '#proto/gameaccompany/coupons_pb';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { DaysLeft } from './DiscountBar';
import { isUsable, type Ordering } from './ordering';

/** Lets somebody choose a coupon for what they are about to order, or none. */
export async function chooseCoupon({ coupons, coupon, setCoupon }: Ordering): Promise<void> {
  const answer = await showSheet<{ chosen: Coupon | undefined }>(
    (sheet) => <Coupons coupons={coupons.value} initial={coupon.peek()} confirm={(chosen) => sheet.close({ chosen })} />,
    { title: `${lookupMessage('order_discount_coupon_title')} (${coupons.peek().length})`, name: 'CouponPickerSheet' },
  );
  // The choice comes wrapped in an object, so that confirming without a coupon, { chosen:
  // undefined }, differs from leaving without an answer, which changes nothing.
  if (answer) await setCoupon(answer.chosen);
}

interface CouponsProps {
  coupons: readonly Coupon[];
  initial: Coupon | undefined;
  confirm: (chosen: Coupon | undefined) => void;
}

function Coupons({ coupons, initial, confirm }: CouponsProps) {
  // Undefined stands for no mark: the lookup on confirm then matches nothing, and the ordering
  // receives undefined as its coupon.
  const marked = useSignal(initial?.couponId);
  return (
    <div class="flex flex-col gap-2.5 px-4 pb-4.5">
      {coupons.length ? (
        <ul class="flex max-h-87.5 flex-col gap-2 overflow-y-auto">
          {coupons.map((coupon) => {
            const { couponId, status } = coupon;
            // Comes before the isUsable test, so a limited coupon is shown grey and without a
            // button, whatever that test would say.
            if (status === CouponStatus.LIMIT) return <Unusable key={couponId} coupon={coupon} />;
            if (!isUsable(coupon)) return null;
            const isMarked = marked.value === couponId;
            return (
              <li key={couponId}>
                <button
                  type="button"
                  aria-pressed={isMarked}
                  class="pressable flex w-full items-center gap-3 rounded-chip bg-danger/10 p-3 text-start"
                  onClick={() => {
                    // A second tap on the marked coupon takes the mark off, which is how somebody
                    // chooses none.
                    marked.value = isMarked ? undefined : couponId;
                  }}
                >
                  <span class="flex min-w-0 flex-1 flex-col gap-0.5">
                    <Worth coupon={coupon} />
                    <Validity coupon={coupon} />
                  </span>
                  <Picture
                    name={isMarked ? 'assets/ladder_players/ic_choose_on.webp' : 'assets/ladder_players/ic_choose_off.webp'}
                    class="size-5 shrink-0"
                  />
                </button>
              </li>
            );
          })}
        </ul>
      ) : (
        <EmptyStateView
          picture="assets/default/empty_coupons.webp"
          text={lookupMessage('order_confirm_no_coupons_available')}
          class="py-10"
        />
      )}
      <CapsuleButton wide look="dark" onPress={() => confirm(coupons.find(({ couponId }) => couponId === marked.peek()))}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}

/**
 * The percent in the config is the share still to be paid: 80 gives 100 - 80 = 20 off. Without a
 * config it counts as 100, so 0 off is shown.
 */
export const Worth = ({ coupon, class: colour = 'text-danger' }: { coupon: Coupon; class?: string }) => (
  <b class={`self-start font-semibold text-base ${colour}`}>
    {lookupMessage('play_mate_discounted_price', { n: 100 - (coupon.config?.percent ?? 100) })}
  </b>
);

/**
 * The expiry is kept in seconds, while DaysLeft is given milliseconds, hence the factor.
 */
export const Validity = ({ coupon }: { coupon: Coupon }) => (
  <span class="flex flex-wrap items-center gap-x-2 gap-y-1 text-ink-quiet text-xs">
    {lookupMessage('order_discount_coupon_remaining')}
    <DaysLeft until={Number(coupon.expireAt) * 1000} />
  </span>
);

const Unusable = ({ coupon }: { coupon: Coupon }) => (
  <li class="flex flex-col gap-1 rounded-chip bg-ink/5 p-3">
    <Worth coupon={coupon} class="text-ink-quiet" />
    <Validity coupon={coupon} />
    <p class="border-divider border-t pt-1 text-ink-quiet text-xs">{lookupMessage('order_discount_coupon_unusable')}</p>
  </li>
);
