/*
 * Draws the form for leaving a lucky bag in the current room, and the sheet with its rules. What
 * is typed lives as text in signals; every render derives numbers, range checks and notes from it,
 * and the send button works only when all checks pass. Sending first checks the balance, then
 * calls the service, and closes the form only on success. A short balance, found before or by the
 * call, leads to the wallet.
 */
import { type Signal, useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useEffect, useId } from 'preact/hooks';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { track } from '#core/tracking/track';
import { coins as balance, canPay, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { latinDigits } from '#l10n/digits';
import { RedPacketApi, RedPacketCurrencyType, RedPacketReceiveCondition, RedPacketSendResult } from '#proto/kesto/activity/red_packet_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { usePress } from '#ui/press/press';
import { formatCoins } from '#ui/tell/compactNumber';
import type { Room } from '../room';
import { useCurrentRoom } from '../useCurrentRoom';

const {
  RED_PACKET_RECEIVE_CONDITION_NONE: NONE,
  RED_PACKET_RECEIVE_CONDITION_FOLLOW_USER: FOLLOW_USER,
  RED_PACKET_RECEIVE_CONDITION_FOLLOW_ROOM: FOLLOW_ROOM,
} = RedPacketReceiveCondition;

/**
 * The buttons appear in this order, one for each column of the three-column grid in Form.
 */
const conditions: readonly (readonly [RedPacketReceiveCondition, PlainMessageKey])[] = [
  [NONE, 'red_packet_not_set'],
  [FOLLOW_USER, 'red_packet_follow_me'],
  [FOLLOW_ROOM, 'red_packet_follow_room'],
];

const {
  RED_PACKET_SEND_RESULT_SUCCESS: SUCCESS,
  RED_PACKET_SEND_RESULT_FORBIDDEN: FORBIDDEN,
  RED_PACKET_SEND_RESULT_RISK_LIMITED: RISK_LIMITED,
  RED_PACKET_SEND_RESULT_BALANCE_NOT_ENOUGH: BALANCE_NOT_ENOUGH,
} = RedPacketSendResult;

/**
 * Partial on purpose: a result without an entry falls back to the try-again-later message in
 * send().
 */
const outcomes: Partial<Record<RedPacketSendResult, PlainMessageKey>> = {
  [SUCCESS]: 'red_packet_send_success',
  [FORBIDDEN]: 'red_packet_follow_room_forbidden',
  [RISK_LIMITED]: 'red_packet_the_send_limit',
  [BALANCE_NOT_ENOUGH]: 'red_packet_balance_insufficient',
};

/**
 * Shared by the form and the rules sheet. The height is capped and the children form a column, so
 * the part with min-h-0 shrinks and scrolls while the header keeps its size.
 */
const ground = 'flex max-h-[90cqh] flex-col rounded-t-sheet bg-linear-to-b from-[#C4235A] to-[#BF3A14] text-white';

/** Leaves coins in the room for others to reach for. */
export default function SendPacketSheet({ page }: PageProps<'red_packet_setting'>) {
  const room = useCurrentRoom(page);
  // Form is mounted only once there is a room, so its hooks can rely on one. Without a room the
  // page stays empty.
  return room ? <Form room={room} close={() => page.close()} /> : null;
}

function Form({ room: { id: roomId, packets }, close }: { room: Room; close: () => void }) {
  // Kept as text, not as numbers, so that an empty field can be told from a typed 0.
  const amountText = useSignal('');
  const countText = useSignal('');
  const condition = useSignal(NONE);
  // The defaults step in while the room has no bounds, which is the case before its config arrives
  // or when the config isn't enabled. broadcastAmount has no default: when it is missing or 0, the
  // hint about it is left out.
  const { minAmount = 5_000n, maxAmount = 100_000n, minCount = 3, maxCount = 300, broadcastAmount } = packets.bounds.value ?? {};
  // Runs once when the form appears, so typing neither tracks the view again nor asks for the
  // balance again.
  useEffect(() => {
    track('show_red_pack_send', { room_id: Number(roomId) });
    void refreshCoinsQuietly();
  }, []);

  // Number('') would be 0, so an empty field becomes undefined instead. A typed "0" is a non-empty
  // string and does become 0, which then fails the range check.
  const [amount, count] = [amountText, countText].map(({ value }) => (value ? Number(value) : undefined));
  // Comparing a number with a bigint is fine in JavaScript, without conversion. Both ends are
  // allowed: with the defaults 5000 and 100000 pass, 4999 and 100001 don't.
  const isAmountSound = amount !== undefined && amount >= minAmount && amount <= maxAmount;
  const isCountSound = count !== undefined && count >= minCount && count <= maxCount;
  // There must be at least one coin for each share. Typing 200 coins for 300 people fails here,
  // although 300 is itself an allowed count.
  const isEnoughForAll = amount !== undefined && count !== undefined && amount >= count;
  const canSend = isAmountSound && isCountSound && isEnoughForAll;

  const topUp = () => openWallet({ currency: 'goldCoin', from: 'recharge_room_red_packet', half: true });
  // Amount and count are those of the render that was tapped, so they stay the same across the
  // awaits. Every way out except success leaves the form open with what was typed.
  async function send() {
    // Besides guarding the call, this narrows amount and count from possibly undefined to numbers
    // for the lines below.
    if (!canSend) return;
    // Asked before the request, so that a balance known to be short leads straight to the wallet
    // and no bag is sent.
    if (!(await canPay(amount))) {
      showLocalizedToast('red_packet_balance_insufficient');
      return topUp();
    }
    const currencyType = RedPacketCurrencyType.RED_PACKET_CURRENCY_TYPE_COINS;
    // BigInt() throws on fractions and NaN. Neither can get here, since the fields hold nothing
    // but digits, nine at most, and the checks have passed.
    const bag = { roomId, amount: BigInt(amount), count, condition: condition.peek(), currencyType };
    const { result } = await unaryCall(RedPacketApi.method.sendRedPacket, bag, { once: true });
    // The balance is refreshed before the form closes, and the success message below is shown
    // after that.
    if (result === SUCCESS) {
      await refreshCoinsQuietly();
      close();
    }
    showLocalizedToast(outcomes[result] ?? 'red_packet_please_try_later_again');
    // The service can still find the balance short after canPay agreed. The person then gets the
    // same message and the same way to the wallet as above.
    if (result === BALANCE_NOT_ENOUGH) await topUp();
  }
  // A rejected request ends up in showRequestError, not as an unhandled rejection. While busy, the
  // button shows the loading mark in place of its text.
  const { press, busy } = usePress(() => send().catch(showRequestError));

  const amountRange = { min: formatCoins(minAmount), max: formatCoins(maxAmount) };
  const countRange = { min: formatCoins(minCount), max: formatCoins(maxCount) };
  // An empty field isn't marked as wrong, so a fresh form shows the allowed ranges without
  // complaint. The send button is disabled all the same, as canSend needs both numbers.
  const isAmountWrong = amountText.value !== '' && !isAmountSound;
  const isCountWrong = countText.value !== '' && !isCountSound;
  // Shown at the quantity row, and only when the count itself is in range, for the range note goes
  // first. With the default bounds, 200 coins for 300 people marks both rows: the amount for its
  // range, the quantity for too little per head.
  const isTooLittle = amountText.value !== '' && countText.value !== '' && !isEnoughForAll;
  return (
    <div class={ground}>
      <Header title={lookupMessage('red_packet_lucky_bag')} onBack={close}>
        <CompactIconButton label={lookupMessage('red_packet_rules')} onPress={() => showRules()}>
          <Picture name="assets/red_pack/redpack_question.png" class="size-6" />
        </CompactIconButton>
        <CompactIconButton
          label={lookupMessage('red_packet_record')}
          onPress={() => {
            // The form goes away before the record opens, so coming back from the record doesn't
            // lead to it.
            close();
            void openPage('red_packet_record', { type: 'claim' });
          }}
        >
          <Picture name="assets/red_pack/redpack_list.png" class="size-6" />
        </CompactIconButton>
      </Header>
      <div class="flex min-h-0 flex-col gap-3 overflow-y-auto px-6">
        {broadcastAmount ? (
          <p class="flex items-center gap-1.5 text-[#FFF3A0] text-xs">
            <Picture name="assets/red_pack/redpack_emoji.png" class="size-8 shrink-0 rounded-full bg-white/10 p-1.5" />
            {lookupMessage('red_packet_hint_message_with_amount', { amount: formatCoins(broadcastAmount) })}
          </p>
        ) : null}
        <NumberRow
          value={amountText}
          label={lookupMessage('red_packet_coins')}
          hint={lookupMessage('red_packet_enter_coins')}
          icon="assets/channel/ico_goldcoin.webp"
          isWrong={isAmountWrong}
          note={
            isAmountWrong
              ? lookupMessage('red_packet_please_enter_coins_range', amountRange)
              : lookupMessage('red_packet_coins_sending_range', amountRange)
          }
        />
        <NumberRow
          value={countText}
          label={lookupMessage('red_packet_quantity')}
          hint={lookupMessage('red_packet_enter_quantity')}
          icon="assets/red_pack/redpack_person.png"
          isWrong={isCountWrong || isTooLittle}
          note={
            isCountWrong
              ? lookupMessage('red_packet_please_enter_quantity_range', countRange)
              : isTooLittle
                ? lookupMessage('red_packet_per_capita_min')
                : lookupMessage('red_packet_quantity_sending_range', countRange)
          }
        />
        <fieldset>
          <legend class="pb-2 font-semibold text-sm">
            {lookupMessage('red_packet_get_conditions')}{' '}
            <small class="font-normal text-2xs text-white/80">{lookupMessage('red_packet_quickly_increase_followers')}</small>
          </legend>
          <div class="grid grid-cols-3 gap-2">
            {conditions.map(([value, label]) => (
              <button
                key={value}
                type="button"
                aria-pressed={condition.value === value}
                class={`pressable touch-target min-h-8 rounded-chip px-1 text-xs ${condition.value === value ? 'bg-white font-semibold text-[#C33A12]' : 'bg-black/20'}`}
                onClick={() => {
                  // Setting the signal redraws the form, which reads it for aria-pressed and the
                  // colours. One value is held, so exactly one condition is chosen at a time;
                  // tapping the chosen one again changes nothing.
                  condition.value = value;
                }}
              >
                {lookupMessage(label)}
              </button>
            ))}
          </div>
        </fieldset>
      </div>
      <div class="flex shrink-0 flex-col gap-1 px-6 pt-5 pb-[calc(env(safe-area-inset-bottom)+8px)]">
        <button
          type="button"
          disabled={!canSend}
          aria-busy={busy}
          class="pressable grid min-h-12 place-items-center rounded-full bg-gradient-gold font-semibold text-base text-on-gold disabled:opacity-30"
          onClick={press}
        >
          {busy ? <LoadingMark size={20} /> : lookupMessage('send')}
        </button>
        <button type="button" class="pressable flex min-h-11 items-center justify-center gap-1 self-center px-4 text-xs" onClick={topUp}>
          <Picture name="assets/channel/ico_goldcoin.webp" class="size-4" />
          {formatCoins(Math.floor(balance.value))}
          <span class="sr-only">{lookupMessage('present_recharge')}</span>
          <Picture name="assets/channel/ico_all_forward_s.webp" class="size-2.5 opacity-50 rtl:-scale-x-100" />
        </button>
      </div>
    </div>
  );
}

/**
 * The outer columns are equally wide, which keeps the title in the middle whether there are two
 * buttons at the end, as in the form, or none, as in the rules.
 */
const Header = ({ title, onBack, children }: { title: string; onBack: () => void; children?: ComponentChildren }) => (
  <header class="grid min-h-15 shrink-0 grid-cols-[1fr_auto_1fr] items-center px-4">
    <CompactIconButton label={lookupMessage('control_back')} class="justify-self-start" onPress={onBack}>
      <Picture name="assets/login/ico_back_white.webp" class="size-6" />
    </CompactIconButton>
    <h2 class="text-center font-bold text-base">{title}</h2>
    <span class="flex gap-2.5 justify-self-end">{children}</span>
  </header>
);

/**
 * The row writes what is typed straight into the signal it is given; the parent judges it and
 * hands back isWrong and the fitting note.
 */
interface NumberRowProps {
  value: Signal<string>;
  label: string;
  hint: string;
  icon: PictureName;
  /** What is allowed, or what is wrong */
  note: string;
  isWrong: boolean;
}

function NumberRow({ value, label, hint, icon, note, isWrong }: NumberRowProps) {
  // Ties the label and the note to the input. The form shows two rows at once, so a fixed id would
  // clash.
  const id = useId();
  return (
    <div class="flex flex-col gap-1">
      <div
        class={`flex min-h-12 items-center gap-2 rounded-card-small border bg-black/20 px-4 focus-within:border-white ${isWrong ? 'border-[#FFF3A0]' : 'border-transparent'}`}
      >
        <label for={id} class="shrink-0 font-semibold text-sm">
          {label}
        </label>
        <input
          id={id}
          inputMode="numeric"
          autoComplete="off"
          maxLength={9}
          value={value.value}
          placeholder={hint}
          aria-invalid={isWrong}
          aria-describedby={`${id}-note`}
          class="min-w-0 flex-1 text-ellipsis bg-transparent text-end font-bold text-[#FFF3A0] text-lg outline-none placeholder:font-normal placeholder:text-white/60 placeholder:text-xs"
          onInput={({ currentTarget }) => {
            // Digits of other scripts are converted first, because \D counts them as non-digits
            // and would drop them. The cleaned text is also put back into the input itself: typing
            // "5a" after "5" leaves the signal at "5", so no redraw would come to remove the
            // letter.
            currentTarget.value = latinDigits(currentTarget.value).replace(/\D/g, '');
            value.value = currentTarget.value;
          }}
        />
        <Picture name={icon} class="size-4 shrink-0" />
      </div>
      <p id={`${id}-note`} class={`text-2xs ${isWrong ? 'text-[#FFF3A0]' : 'text-white/80'}`}>
        {note}
      </p>
    </div>
  );
}

/**
 * Opened from the form's header as a sheet of its own, so its back button closes the rules alone
 * and the form keeps what was typed. It needs no room, so it can be shown from anywhere.
 */
export const showRules = (): Promise<void> =>
  showSheet(
    (sheet) => (
      <div class={ground}>
        <Header title={lookupMessage('red_packet_rules')} onBack={() => sheet.close()} />
        <div class="mx-4 mb-6 flex min-h-0 flex-col items-start">
          <h3 class="rounded-t-card-small bg-[#F4FFC9] px-4 pt-2.5 pb-1.5 font-bold text-ink text-sm">
            {lookupMessage('red_packet_rule_title')}
          </h3>
          <p class="overflow-y-auto whitespace-pre-line rounded-card rounded-ss-none bg-white p-4 text-ink text-sm shadow-float">
            {lookupMessage('red_packet_rule_detail_1')}
          </p>
        </div>
      </div>
    ),
    { name: 'RedPacketRuleBottomSheet', label: 'red_packet_rules', bare: true },
  );
