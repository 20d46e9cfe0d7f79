/*
 * Two cards that ask the reader for a tap. VipNoticeCard only leads to the VIP page, while
 * CustomerSeatCard is worded as if the reader had spoken, with their own nickname in front. Its
 * checks run at the tap and not while drawing, so they judge the room as it is at that moment.
 */
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import { openVipHome } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CUSTOMER } from '../seats/holdMic';
import type { CardProps } from './MessageCard';
import { MessageBubble } from './MessageRow';

/** Leads to what VIPs have. */
export const VipNoticeCard = () => (
  <MessageBubble class="p-3">
    <button
      type="button"
      class="pressable flex w-[60cqw] flex-col gap-1 text-start text-gift text-2xs"
      onClick={() => openVipHome('channel_vip_msg')}
    >
      <span class="flex items-center gap-1">
        <Picture name="assets/vip/vip_icon.webp" class="h-5 w-10 shrink-0" />
        <span class="line-clamp-3">{lookupMessage('vip_channel_msg_vip_notice_desc')}</span>
      </span>
      <span class="self-end">{lookupMessage('vip_channel_msg_vip_notice_detail')}</span>
    </button>
  </MessageBubble>
);

/** Offers the seat for whoever hires companions. */
export function CustomerSeatCard({ room }: CardProps<'customerSeat'>) {
  async function sitDown() {
    if (!room.info.has('hire')) return showLocalizedToast('ladder_only_order_can_click');
    // Read with peek, as a tap needs the present state and no subscription. A seat that isn't in
    // the list and a seat with a zero uid both count as free.
    const customer = room.seats.all.peek()[CUSTOMER]?.micUid;
    if (customer) return showLocalizedToast(customer === currentUserId.peek() ? 'ladder_you_has_on_mic' : 'room_has_user_on_mic');
    // The code for taking the seat is loaded at the first tap that gets this far. Both awaits
    // matter: a failed load and a refused request alike reject sitDown, and the button's catch
    // shows them.
    await (await import('../seats/takeOrderSeat')).takeOrderSeat(room);
  }
  return (
    <MessageBubble class="flex flex-col items-start gap-1 p-3 text-white text-xs">
      <p>
        <bdi>@{myUserInfo.value?.nickname}</bdi>: {lookupMessage('ladder_channel_mic_up_play_together')}
      </p>
      <button
        type="button"
        class="pressable touch-target flex h-7 items-center gap-1 rounded-full bg-golden px-3 font-semibold text-on-gold"
        onClick={() => sitDown().catch(showRequestError)}
      >
        <Picture name="assets/channel/channel_live_bottom_mic_on_new.png" class="size-4" />
        {lookupMessage('ladder_channel_boss_mic_up')}
      </button>
    </MessageBubble>
  );
}
