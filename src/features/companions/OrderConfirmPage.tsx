/*
 * Lets somebody check an order and its price before placing it. The state lives in the object from
 * `createOrdering`: the page starts its loading, the cards read skill and price from it, and the
 * stepper hands the wished number of games back through `setTimes`. The footer button calls its
 * `order`, and an order id in return leads on to the order's own page. When the coins do not cover
 * the discounted price, the page adds recharge tips and changes the button's label.
 */
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { coins } from '#features/wallet/balances';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { LoadingView, NetworkErrorView } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';
import { percentOff } from './order';
import { createOrdering, MOST_TIMES } from './ordering';
import { Amount, SkillPriceText } from './parts';
import { RechargeBonusTips } from './RechargeBonusTips';

/** The last look before games are ordered: whom, how many, for how much. */
export default function OrderConfirmPage({ parameters, scope }: PageProps<'orderConfirm'>) {
  // Absent parameters become 0n or empty strings, while `flashOrderId` stays undefined unless the
  // order comes out of a quick order.
  const { uid = 0n, id = '', from_function = '', flashOrderId } = parameters;
  // Made once per mount, because a new object on each render would lose the chosen number of games
  // and load everything again. With the empty dependency list, later changes to the parameters
  // have no effect here.
  const ordering = useMemo(() => {
    const made = createOrdering({ companionUid: uid, collectionId: id, from: from_function, flashOrderId }, scope);
    // Not awaited: the first render shows the loading view, and the outcome arrives through
    // `skill`, `price` and `failed`.
    void made.load();
    return made;
  }, []);
  const { skill, price, failed } = ordering;
  // The button runs this whether its label offers to pay or to top up, so `ordering.order` has to
  // deal with both. Without an order id the page stays as it is and the person can go on from
  // there.
  async function order() {
    const orderId = await ordering.order();
    // "Back" must not lead to a page on which the same thing could be ordered again by mistake.
    if (orderId) void openPage('orderDetail', { orderId }, { replace: true });
  }
  // Loaded data is checked before `failed`, so a failure that comes later does not take the cards
  // away. The footer needs only the price. Its balance is rounded down for display, but the
  // comparison uses the exact one: 99.6 coins against a price of 100 shows 99 and offers a top-up.
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('order_confirm_title')} />
      <div class="flex min-h-0 flex-1 flex-col gap-2.5 overflow-y-auto bg-fill px-4 py-2.5">
        {skill.value && price.value ? (
          <Cards ordering={ordering} />
        ) : failed.value ? (
          <NetworkErrorView onRetry={ordering.load} class="my-auto" />
        ) : (
          <LoadingView class="my-auto" />
        )}
      </div>
      {price.value && coins.value < price.value.discountedTotalPrice && (
        <div class="bg-fill px-4">
          <RechargeBonusTips />
        </div>
      )}
      {price.value && (
        <footer class="flex items-center gap-2 px-4 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
          <Amount value={price.value.discountedTotalPrice} class="text-xl" />
          <span class="me-auto font-semibold text-ink-quiet text-xs">
            {lookupMessage('order_confirm_balance', { balance: Math.floor(coins.value) })}
          </span>
          <CapsuleButton onPress={order}>
            {lookupMessage(coins.value < price.value.discountedTotalPrice ? 'ladder_top_up' : 'order_confirm_pay')}
          </CapsuleButton>
        </footer>
      )}
    </div>
  );
}

/**
 * Shared by the sections of `Cards`, so that they keep the same look.
 */
const card = 'rounded-card bg-surface px-4';
const heading = 'font-semibold text-ink/70 text-sm';

function Cards({ ordering }: { ordering: ReturnType<typeof createOrdering> }) {
  // The assertions hold because the page renders `Cards` only once both skill and price have a
  // value. Any other use must check that first.
  const { companion, currentSkillIntroduction: skill } = ordering.skill.value!;
  const { originalTotalPrice, discountedTotalPrice, discountRate } = ordering.price.value!;
  // The rate only decides whether a reduction is shown. The amount is the difference of the two
  // totals: 300 before and 240 after gives −60.
  const off = percentOff(discountRate);
  return (
    <>
      <section class={`flex min-h-22 items-center gap-3 ${card}`}>
        <AvatarImage uid={companion!.uid} size={56} />
        <h2 class="truncate font-semibold text-base">
          <bdi>{companion!.nickname}</bdi>
        </h2>
      </section>
      <section class={`py-4 ${card}`}>
        <div class="flex items-center justify-between gap-3 border-divider border-b pb-4">
          <h3 class={heading}>{lookupMessage('order_confirm_buy_skills')}</h3>
          <p class="font-semibold text-base">{skill!.skillLocalizedName}</p>
        </div>
        <h3 class={`flex min-h-11 items-center ${heading}`}>{lookupMessage('order_confirm_unit_price')}</h3>
        <div class="flex items-center justify-between gap-2 rounded-card-small bg-fill px-3 py-4">
          <SkillPriceText price={skill!.price} large />
          <Stepper value={ordering.times.value} onChange={ordering.setTimes} />
        </div>
      </section>
      <section class={`py-4 ${card}`}>
        <h3 class={`border-divider border-b pb-4 ${heading}`}>{lookupMessage('order_confirm_price_detail')}</h3>
        <p class="flex min-h-11 items-center justify-between font-bold text-sm">
          {lookupMessage('order_confirm_total_price')}
          <Amount value={originalTotalPrice} />
        </p>
        <p class="flex min-h-11 items-center justify-between font-bold text-sm">
          {lookupMessage('order_confirm_favorable')}
          {off > 0 ? (
            <span class="inline-flex items-center gap-1 text-danger">
              −<Amount value={originalTotalPrice - discountedTotalPrice} />
            </span>
          ) : (
            <span class="font-normal text-ink-faint text-xs">{lookupMessage('order_confirm_no_coupons_available')}</span>
          )}
        </p>
      </section>
    </>
  );
}

/**
 * Keeps no number of its own: a press reports the wished value, and the display changes when the
 * parent passes a new one. The buttons stop at 1 and `MOST_TIMES`, so no value outside that range
 * is reported from within it. Each label names the amount the press would lead to; at 3 they say 2
 * and 4.
 */
function Stepper({ value, onChange }: { value: number; onChange: (value: number) => unknown }) {
  const button = 'pressable touch-target relative';
  return (
    <div class="flex h-7 shrink-0 items-center gap-1 rounded-full bg-surface px-1.5">
      <button
        type="button"
        aria-label={lookupMessage('order_confirm_amount', { amount: value - 1 })}
        disabled={value <= 1}
        class={button}
        onClick={() => void onChange(value - 1)}
      >
        <Picture name={value > 1 ? 'assets/order/ico_reduce_enable.webp' : 'assets/order/ico_reduce_disable.webp'} class="size-4.5" />
      </button>
      <output class="min-w-8 text-center font-semibold text-sm">{value}</output>
      <button
        type="button"
        aria-label={lookupMessage('order_confirm_amount', { amount: value + 1 })}
        disabled={value >= MOST_TIMES}
        class={button}
        onClick={() => void onChange(value + 1)}
      >
        <Picture
          name={value < MOST_TIMES ? 'assets/order/ico_increase_enable.webp' : 'assets/order/ico_increase_disable.webp'}
          class="size-4.5"
        />
      </button>
    </div>
  );
}
