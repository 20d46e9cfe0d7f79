/*
 * Lists the user's coupons on a page that can be pulled to refresh. One request brings them, the
 * load function keeps the normal and the limited ones, and each is drawn as a card with its
 * discount and remaining time. Normal ones also get a button that opens the ladderPlayers page.
 */
import { useMemo } from 'preact/hooks';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { type Coupon, CouponStatus } from '#proto/gameaccompany/coupons_pb';
import { Order } from '#proto/gameaccompany/order_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Validity, Worth } from './CouponSheet';

/** What makes somebody's next games with companions cheaper, and for how long. */
export default function CouponsPage() {
  // Made once per mount: a new list on each render would lose the items already loaded.
  const list = useMemo(
    () =>
      createPagedList<Coupon>({
        keyOf: ({ couponId }) => String(couponId),
        load: async () => {
          const { couponList } = await unaryCall(Order.method.getUserAccompanyCoupon, {});
          // Other statuses are dropped before the list sees them, so the cards have just two cases
          // to tell apart: NORMAL with a button, LIMIT without.
          return { items: couponList.filter(({ status }) => status === CouponStatus.NORMAL || status === CouponStatus.LIMIT) };
        },
      }),
    [],
  );
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('my_coupon_page_title')} />
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_coupons.webp" text={lookupMessage('order_confirm_no_coupons_available')} />}
      >
        {(coupon) => (
          <article class="mx-4 my-1.5 flex items-center gap-3 rounded-card bg-danger/10 p-4">
            <div class="flex min-w-0 flex-1 flex-col gap-1">
              <Worth coupon={coupon} />
              <Validity coupon={coupon} />
            </div>
            {coupon.status === CouponStatus.NORMAL && (
              <CapsuleButton size="small" class="touch-target min-h-7 min-w-16" onPress={() => void openPage('ladderPlayers')}>
                {lookupMessage('my_coupon_go_to_use')}
              </CapsuleButton>
            )}
          </article>
        )}
      </PullRefreshList>
    </div>
  );
}
