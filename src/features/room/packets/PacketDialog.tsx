/*
 * Shows a lucky bag from the first look to its result. PacketDialog makes an Opening that is bound
 * to the scope of the page and loads it, or closes with a toast if that leads nowhere. LuckyBag
 * follows the signals of the Opening: a loading mark until `info` is there, then Closed, then
 * Result once the state is "opened" or "tooLate". The button in Closed starts the opening, and the
 * change of state, not a callback, swaps the views. Result ends the dialog through `close(true)`.
 */
import type { ComponentChildren } from 'preact';
import { useEffect, useState } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { ServiceError } from '#core/rpc/serviceError';
import { currentUserId } from '#core/session';
import { UserAvatar } from '#features/people/UserAvatar';
import { lookupMessage } from '#l10n';
import { RedPacketApi, RedPacketOpenResult, RedPacketReceiveCondition } from '#proto/kesto/activity/red_packet_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { usePress } from '#ui/press/press';
import { formatCoins } from '#ui/tell/compactNumber';
import { createOpening, type Opening } from './opening';

/** A lucky bag to reach into. Closes with `true` when the person would like to see the next one. */
export default function PacketDialog({ parameters, page }: PageProps<'red_packet_open'>) {
  // Missing ids become 0n, which is falsy, so the effect below can treat a missing id and a zero
  // one alike.
  const { redPacketId = 0n, roomId = 0n } = parameters;
  // The initialiser runs only on the first render, so one Opening lives as long as the component;
  // creating it in the body would start anew with each render.
  const [opening] = useState(() => createOpening(redPacketId, roomId, page.scope));
  useEffect(() => {
    if (!redPacketId || !roomId) return page.close(); // a link that names none
    const giveUp = () => {
      // The answer may arrive after the page has gone. Without this check a toast would appear
      // about a dialog that nobody sees any more.
      if (page.scope.ended) return;
      showLocalizedToast('red_packet_please_try_later');
      page.close();
    };
    // Loading can end badly in two ways: it resolves to false, or it rejects. Both give up with
    // the same toast, but only the rejection is logged.
    opening.load().then(
      (isKnown) => isKnown || giveUp(),
      (error) => {
        logWarn('RedPacketRoomPopup', 'Failed to get red packet detail: ', error);
        giveUp();
      },
    );
  }, []);
  return <LuckyBag opening={opening} close={page.close} />;
}

/**
 * Shared by LuckyBag, which draws the frame, and Result, which it hands both on to.
 */
interface LuckyBagProps {
  opening: Opening;
  /**
   * Called with `true` by the golden buttons of Result; the round close button passes nothing.
   */
  close: (wantsMore?: boolean) => void;
}

/**
 * The round close button shows while the bag is unopened or its info isn't there yet. Otherwise it
 * is made invisible rather than removed, so the layout doesn't jump, and the way out is through
 * the buttons of Result.
 */
export function LuckyBag({ opening, close }: LuckyBagProps) {
  const state = opening.state.value;
  const info = opening.info.value;
  // "notOpen" and "opening" both count as not over, so Closed stays in place while the request
  // runs and can animate its button.
  const isOver = state === 'opened' || state === 'tooLate';
  return (
    <div class="relative flex flex-col items-center gap-4.5 text-white">
      <Picture
        name="assets/red_pack/red_pack_bg_light2.png"
        class="pointer-events-none absolute top-0 size-81.5 animate-[spin_12s_linear_infinite] [scale:1.5]"
      />
      <section class={`relative flex min-h-81.5 w-64.75 flex-col items-center px-5.75 text-center *:shrink-0 ${isOver ? 'mt-10' : ''}`}>
        <Picture
          name={isOver ? 'assets/red_pack/red_pack_bg_open.png' : 'assets/red_pack/red_pack_bg_unopen.png'}
          fit="fill"
          class="absolute inset-0 size-full"
        />
        {!info && <LoadingMark size={32} class="relative m-auto" />}
        {info && !isOver && <Closed opening={opening} />}
        {info && isOver && (
          <>
            <span class="absolute inset-x-0 -top-10 grid justify-items-center">
              <UserAvatar uid={info.senderUid} size={80} class="rounded-full shadow-[0_0_0_4px_var(--color-gold-pale)]" />
            </span>
            <Result opening={opening} close={close} />
          </>
        )}
      </section>
      <CompactIconButton
        label={lookupMessage('close')}
        class={`size-9 bg-white/20 ${state === 'notOpen' || !info ? '' : 'invisible'}`}
        onPress={() => close()}
      >
        <Picture name="assets/common/ic_general_close.webp" class="size-5" />
      </CompactIconButton>
    </div>
  );
}

/**
 * A caller can pass "invisible" to hide the sum and still keep its height, as Result does until
 * the amount is known.
 */
const Amount = ({ coins, class: className = '' }: { coins: bigint; class?: string }) => (
  <p class={`relative flex h-11.75 max-w-full items-center gap-1 font-extrabold text-[40px] text-gold-pale ${className}`}>
    <Picture name="assets/channel/ico_goldcoin.webp" class="size-8 shrink-0" />
    {formatCoins(coins)}
  </p>
);

/**
 * Only these two conditions have a hint. For others the lookup gives undefined, and Closed leaves
 * the line below its button empty.
 */
const conditions: Partial<Record<RedPacketReceiveCondition, 'red_packet_follow_room_open' | 'red_packet_follow_user_open'>> = {
  [RedPacketReceiveCondition.RED_PACKET_RECEIVE_CONDITION_FOLLOW_ROOM]: 'red_packet_follow_room_open',
  [RedPacketReceiveCondition.RED_PACKET_RECEIVE_CONDITION_FOLLOW_USER]: 'red_packet_follow_user_open',
};

/** Letters times pixels: in some languages "Open" is long. */
const WORD_ON_COIN = 120;

/** Who has left it, how much is in it, and the button that opens it. */
function Closed({ opening }: { opening: Opening }) {
  // The `!` relies on LuckyBag, which draws this only when `info` is set.
  const { senderNickname, totalAmount, condition } = opening.info.value!;
  // Disables the button, so that a second tap can't start another opening, and turns the pulse
  // into a shake.
  const isOpening = opening.state.value === 'opening';
  // Without a nickname there is no hint, whatever the condition.
  const hint = senderNickname && conditions[condition];
  // Its length sets the size of the letters, at most 24 pixels: four letters would allow 120 / 4 =
  // 30 and get 24, ten letters get 12.
  const word = lookupMessage('red_packet_open');
  return (
    <>
      <p class="relative mt-7 line-clamp-2 text-sm">{lookupMessage('red_packet_lucky_bag_from')}</p>
      <bdi class="relative mt-1 line-clamp-2 font-semibold text-2xl leading-tight">{senderNickname}</bdi>
      <Amount coins={totalAmount} class="mt-2" />
      <button
        type="button"
        disabled={isOpening}
        aria-busy={isOpening}
        class={`pressable relative mt-auto grid size-27.5 shrink-0 place-items-center rounded-full ${isOpening ? 'animate-shake [animation-iteration-count:infinite]' : 'animate-[motion-pulse_1.2s_ease-in-out_infinite]'}`}
        onClick={() => opening.open().catch((error) => (error instanceof ServiceError ? showRequestError(error) : Promise.reject(error)))}
      >
        <Picture name="assets/red_pack/red_pack_open_btn.png" class="absolute inset-0 size-full" />
        <b class="relative max-w-22 truncate text-on-gold uppercase" style={{ fontSize: Math.min(24, WORD_ON_COIN / word.length) }}>
          {word}
        </b>
      </button>
      <p class="relative line-clamp-2 grid min-h-10 place-content-center text-xs">{hint && lookupMessage(hint)}</p>
    </>
  );
}

/** What was in it for the person, and the way on. */
function Result({ opening, close }: LuckyBagProps) {
  // Needs `info` as Closed does; LuckyBag draws this only when it is there.
  const { id: redPacketId, roomId, senderUid, senderNickname } = opening.info.value!;
  // Undefined means not known yet, which differs from 0n: the amount is then drawn invisibly to
  // hold its place.
  const grabbed = opening.grabbedAmount.value;
  const isOpened = opening.state.value === 'opened';
  // A bag can be missed for two reasons under the same state. If the answer says that the
  // condition failed, the text speaks of following; in other cases, also without an answer, of
  // being too slow.
  const isUnfollowed = opening.answer.value?.result === RedPacketOpenResult.RED_PACKET_OPEN_RESULT_CONDITION_FAILED;
  // Used only when the bag was opened and came from somebody else; one's own bag gets the plain OK
  // button.
  const thank = async () => {
    // Thanks are a courtesy: a failure is caught and logged here, so the dialog closes in either
    // case.
    await unaryCall(RedPacketApi.method.sendThanks, { roomId, toUid: senderUid }, { silent: true }).catch((error) =>
      logWarn('RedPacketFlow', 'RedPacketRoomPopup._buildThankYouButton: sendThanks failed: ', error),
    );
    close(true);
  };
  return (
    <>
      {/* Their face is above: one's own name below it would be taken for theirs. */}
      <p dir="auto" class="relative mt-21 line-clamp-2 font-semibold text-lg leading-tight">
        {lookupMessage('red_packet_lucky_bag_from_name', { name: senderNickname })}
      </p>
      {isOpened ? (
        <>
          <p class="relative mt-2 text-xl">{lookupMessage('red_packet_you_got')}</p>
          {/* Of a bag that was opened earlier it is known a moment later. */}
          <Amount coins={grabbed ?? 0n} class={grabbed === undefined ? 'invisible mt-1' : 'mt-1'} />
        </>
      ) : (
        <p class="relative mt-9 line-clamp-4 text-lg">{lookupMessage(isUnfollowed ? 'red_packet_follow_failed' : 'red_packet_too_slow')}</p>
      )}
      {isOpened && senderUid !== currentUserId.value ? (
        <GoldButton onPress={thank}>
          <Picture name="assets/red_pack/redpack_thanks.png" class="size-7" />
          {lookupMessage('red_packet_thank_you')}
        </GoldButton>
      ) : (
        <GoldButton onPress={() => close(true)}>{lookupMessage('red_packet_ok')}</GoldButton>
      )}
      <button
        type="button"
        class="pressable touch-target mt-2.5 mb-4 line-clamp-2 text-sm"
        onClick={() => void openPage('red_packet_receive_detail', { redPacketId })}
      >
        {lookupMessage('red_packet_lucky_bag_details_link')}
      </button>
    </>
  );
}

function GoldButton({ onPress, children }: { onPress: () => unknown; children: ComponentChildren }) {
  // While busy, a loading mark takes the place of the label. The fixed width and the minimum
  // height keep the button from shrinking around it.
  const { press, busy } = usePress(onPress);
  return (
    <button
      type="button"
      aria-busy={busy}
      class="pressable relative mt-auto flex min-h-12 w-50 shrink-0 items-center justify-center gap-1 rounded-full bg-gradient-gold px-3 font-bold text-base text-on-gold"
      onClick={press}
    >
      {busy ? <LoadingMark size={20} /> : children}
    </button>
  );
}
