/*
 * Lets a customer check and adjust an order before paying. One ordering object, made when the page
 * first renders, holds the skill, price, number of games and coupon as signals; the cards read
 * them, and the stepper, the buy-N row and the coupon sheet all work through that same object. The
 * page shows the cards only when skill and price are both there, else the failure or a loading
 * view. A successful order replaces this page with its detail page.
 */
import { useMemo } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { coins } from '#features/wallet/balances';
import { lookupMessage } from '#l10n';
import { LoadingView, NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { leaveInPeaceWhile, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { formatCoins } from '#ui/tell/compactNumber';
import { Amount, percentOff, promisesWin, WinMark, WinRank } from '../skills/skillFacts';
import { chooseCoupon } from './CouponSheet';
import { DiscountBar } from './DiscountBar';
import { createOrdering, isUsable, MOST_TIMES, type Ordering } from './ordering';
import { RechargeBonusTips } from './RechargeBonusTips';

/** The last look before games are ordered: whom, how many, for how much. */
export default function OrderConfirmPage({ parameters, scope }: PageProps<'orderConfirm'>) {
  const { uid = 0n, id = '', from_function = '', flashOrderId } = parameters;
  // The empty dependency list keeps one ordering for as long as the page is mounted, so the chosen
  // number and coupon survive redraws; parameters that changed later would not be picked up.
  // Loading starts right here, during the first render.
  const ordering = useMemo(() => {
    const made = createOrdering({ companionUid: uid, collectionId: id, from: from_function, flashOrderId }, scope);
    void made.load();
    leaveInPeaceWhile(() => true, scope, ['offer']);
    return made;
  }, []);
  const { skill, price, isPricing, failure } = ordering;
  // No price yet counts as not short. A balance equal to the price is enough: with a price of 500,
  // 500 coins give false and 499.6 give true, while the footer, which rounds down, shows 499. The
  // flag switches the tips and the button's text, but a press runs order() either way.
  const isShort = price.value !== undefined && coins.value < price.value.discountedTotalPrice;
  async function order() {
    // Without an id the page stays as it is. The scope is asked after the wait because the person
    // may have left meanwhile, and then no detail page should open over what they see now.
    const orderId = await ordering.order();
    // "Back" must not lead to a page on which the same thing could be ordered again by mistake.
    if (orderId && !scope.ended) void openPage('orderDetail', { orderId }, { replace: true });
  }
  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('order_confirm_title')} />
      {/* The last lines can be scrolled from under the tips. */}
      <div class={`flex min-h-0 flex-1 flex-col gap-2.5 overflow-y-auto bg-fill px-4 pt-2.5 ${isShort ? 'pb-20' : 'pb-2.5'}`}>
        {skill.value && price.value ? (
          <Cards ordering={ordering} />
        ) : failure.value ? (
          <NetworkErrorView error={failure.value} onRetry={ordering.load} class="my-auto" />
        ) : (
          <LoadingView class="my-auto" />
        )}
      </div>
      {price.value && (
        <footer class="relative flex flex-wrap items-center gap-2 px-4 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
          {isShort && (
            <div class="absolute inset-x-4 bottom-full">
              <RechargeBonusTips companionUid={uid} />
            </div>
          )}
          <Amount value={price.value.discountedTotalPrice} class="text-xl" />
          <span class="grow basis-[6rem] font-semibold text-ink-quiet text-xs">
            {lookupMessage('order_confirm_balance', { balance: formatCoins(Math.floor(coins.value)) })}
          </span>
          <CapsuleButton class="ms-auto" onPress={order} disabled={isPricing.value}>
            {lookupMessage(isShort ? 'order_rate_pop_page_recharge_btn' : 'order_confirm_pay')}
          </CapsuleButton>
        </footer>
      )}
    </div>
  );
}

const card = 'rounded-card bg-surface px-4';
const heading = 'font-semibold text-ink-quiet text-sm';

/**
 * Must be mounted only while skill and price have values, as the page checks: this component and
 * the cards below read them with `!` and would throw on undefined. The loaded skill must also
 * carry its companion and currentSkillIntroduction.
 */
function Cards({ ordering }: { ordering: Ordering }) {
  const { companion } = ordering.skill.value!;
  return (
    <>
      <section class={`flex min-h-22 items-center gap-3 ${card}`}>
        <AvatarImage uid={companion!.uid} size={56} />
        <h2 class="truncate font-semibold text-base">
          <bdi class="own-end">{companion!.nickname}</bdi>
        </h2>
      </section>
      <Service ordering={ordering} />
      <PriceDetail ordering={ordering} />
    </>
  );
}

/**
 * Takes the ordering apart into its signals; reading `.value` while drawing is what makes this
 * card follow a new price or number.
 */
function Service({ ordering: { skill: detail, price, times, setTimes } }: { ordering: Ordering }) {
  const skill = detail.value!.currentSkillIntroduction!;
  const { originalUnitPrice, discountRate, newCustomerPrice } = price.value!;
  // 0 hides the badge and 100 is worded as free; a value between them, such as 20, goes into the
  // discount text as n.
  const off = percentOff(discountRate);
  // Without an order config there is no buy-N row. The row can only raise the number: with buyN 5
  // and 3 games a press sets 5, while at 5 or 7 it is already ticked and a press does nothing.
  // Going back below is left to the stepper.
  const { openBuyN, buyN = 0 } = skill.orderConfig ?? {};
  return (
    <section class={`py-4 ${card}`}>
      <div class="flex items-center justify-between gap-3 border-divider border-b pb-4">
        <h3 class={heading}>{lookupMessage('order_confirm_buy_skills')}</h3>
        <p class="font-semibold text-base">{skill.skillLocalizedName}</p>
      </div>
      {promisesWin(skill) && <WinPromise rankId={skill.orderConfig!.tagId} />}
      <h3 class={`flex min-h-11 items-center ${heading}`}>{lookupMessage('order_confirm_unit_price')}</h3>
      <div class="rounded-card-small bg-fill px-3 py-4">
        <div class="flex items-center justify-between gap-2">
          <span class="inline-flex flex-wrap items-center gap-1">
            <Amount value={originalUnitPrice} class="text-xl" />
            <span class="font-semibold text-ink-quiet text-xs">/{skill.price?.unit}</span>
            {off > 0 && (
              <span class="rounded-sm bg-danger px-1.25 py-0.5 text-2xs text-white">
                {off === 100 ? lookupMessage('ladder_order_free') : lookupMessage('play_mate_discounted_price', { n: off })}
              </span>
            )}
          </span>
          <Stepper value={times.value} onChange={setTimes} />
        </div>
        {openBuyN && (
          <button
            type="button"
            aria-pressed={times.value >= buyN}
            class="mt-3 flex min-h-11 w-full items-center justify-between gap-2 border-divider border-t pt-1 text-start font-semibold text-sm"
            onClick={() => times.value < buyN && void setTimes(buyN)}
          >
            <span>
              {lookupMessage('ladder_order_config_buy_n_send', { n: buyN })}
              {times.value >= buyN && (
                <span class="block text-accent text-xs">{lookupMessage('order_confirm_one_free', { n: times.value })}</span>
              )}
            </span>
            <Picture name={times.value >= buyN ? 'assets/my/ic_choose_on.webp' : 'assets/my/ic_choose_off.webp'} class="size-5" />
          </button>
        )}
      </div>
      {newCustomerPrice && (
        <p class="mt-1 w-fit rounded-chip bg-danger/10 p-2 text-2xs text-danger">{lookupMessage('ladder_order_new_customer_tips')}</p>
      )}
    </section>
  );
}

/** Up to which rank the companion promises to win. */
function WinPromise({ rankId }: { rankId: string }) {
  const explain = () =>
    void showTwoButtonDialog({
      name: 'jamin_win_help_dialog',
      title: lookupMessage('jamin_win_help_dialog_title'),
      message: lookupMessage('jamin_win_help_dialog_text'),
      single: true,
    });
  return (
    <div class="flex items-center gap-1 border-divider border-b py-4 font-semibold text-sm">
      <WinMark />
      {lookupMessage('ladder_order_page_jamin_win')} <WinRank rankId={rankId} />
      <CompactIconButton label={lookupMessage('jamin_win_help_dialog_title')} class="size-6" onPress={explain}>
        <Picture name="assets/my/question.webp" class="size-4.5 text-ink-faint" />
      </CompactIconButton>
    </div>
  );
}

function PriceDetail({ ordering }: { ordering: Ordering }) {
  // Both totals come ready from the price signal; nothing is multiplied by the number of games
  // here. The original is struck through only when it is really higher, so 300 against 300 shows
  // one amount, and 300 against 240 shows both.
  const { originalTotalPrice, discountedTotalPrice } = ordering.price.value!;
  return (
    <section class={`py-4 ${card}`}>
      <h3 class={`border-divider border-b pb-4 ${heading}`}>{lookupMessage('order_confirm_price_detail')}</h3>
      <p class="flex min-h-11 items-center justify-between font-bold text-sm">
        {lookupMessage('order_confirm_total_price')}
        <span class="flex items-center gap-1.5 text-xs">
          {discountedTotalPrice < originalTotalPrice && <s class="font-normal text-ink-quiet">{originalTotalPrice}</s>}
          <Amount value={discountedTotalPrice} class="text-xs" />
        </span>
      </p>
      <button
        type="button"
        class="flex min-h-11 w-full items-center justify-between gap-2 text-start font-bold text-sm"
        onClick={() => void chooseCoupon(ordering)}
      >
        {lookupMessage('order_confirm_favorable')}
        <span class="flex min-w-0 items-center gap-0.5">
          <Discount ordering={ordering} />
          <Picture name="assets/ladder_players/general_arrows_right.webp" class="size-4 shrink-0" />
        </span>
      </button>
    </section>
  );
}

/** The coupon that is used, or how many there are to choose from. */
function Discount({ ordering: { coupon, coupons, price, times } }: { ordering: Ordering }) {
  const off = percentOff(price.value?.discountRate);
  // Seconds as a bigint become milliseconds; the conversion has to come before the multiplication,
  // since a bigint times a number throws. 1800000000n becomes 1800000000000. Without a coupon the
  // result is 0, which lies in the past, so the next check fails.
  const until = Number(coupon.value?.expireAt ?? 0n) * 1000;
  // The bar needs both a coupon that has not run out and a price that is really reduced. If either
  // is lacking, the number of usable coupons is shown instead.
  if (until > Date.now() && off > 0) {
    return (
      <span class="flex min-w-0 flex-col items-end gap-1">
        <DiscountBar percent={off} until={until} />
        {times.value > 1 && <span class="font-medium text-2xs text-gold">{lookupMessage('order_confirm_favorable_tips')}</span>}
      </span>
    );
  }
  // Coupons that isUsable rejects are not counted, so a person who holds some may still read that
  // none is available.
  const count = coupons.value.filter(isUsable).length;
  if (!count) return <span class="font-normal text-ink-quiet text-xs">{lookupMessage('order_confirm_no_coupons_available')}</span>;
  return (
    <span class="flex min-h-5.5 items-center gap-1 rounded-sm bg-danger px-1 font-bold text-white text-xs">
      <Picture name="assets/ladder_players/ic_discount.webp" class="size-4" />
      {lookupMessage('order_coupons', { n: count })}
    </span>
  );
}

/**
 * Holds no number of its own: it asks for value - 1 or value + 1 and shows the new one when the
 * parent passes it back. The buttons stop at 1 and MOST_TIMES, so the step to 0 that the first
 * label names at 1 can't be pressed.
 */
function Stepper({ value, onChange }: { value: number; onChange: (value: number) => unknown }) {
  const button = 'pressable touch-target';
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
