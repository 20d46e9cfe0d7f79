/*
 * Waits until the person has been in the room for three minutes, then suggests a small gift to the
 * host once the host sits on a seat. The dialog takes its turn among the other gift dialogs, and
 * the conditions are tested again just before it opens, because loading the shop takes time. How
 * often this may happen in a day is counted in askedToday. The card goes away by itself after 17
 * seconds.
 */
import { computed } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { myUserInfo } from '#features/account';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { Gift } from '#proto/gift/gift_pb';
import { showAppDialog, showInTurn } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { isPaid } from '../giving';
import { BACKPACK } from '../shop';
import { mayBeAsked, noteAsked } from './askedToday';
import { OfferCard } from './OfferCard';
import { useCloseWithRoom } from './useCloseWithRoom';

const STAYED_MS = 180_000;
/** Who doesn't answer listens. */
const SHOWN_MS = 17_000;

/** Whoever has listened for a while is asked for a small gift to somebody on a seat. */
export function askForGift(room: Room): void {
  const { gifts, id, scope, seats } = room;
  // The words are the receiver's own: only the host has asked for them, by having a room.
  const receiver = computed(() => seats.all.value.find(({ micUid }) => micUid === room.info.ownerUid && micUid !== currentUserId.value));
  // Whoever is giving something right now needs no word about it.
  const when = () => !scope.ended && receiver.peek() !== undefined && !gifts.combo.running.peek() && mayBeAsked(id);

  async function ask() {
    if (gifts.shop.state.peek() !== 'ready') await gifts.shop.reload();
    // Items of the backpack are left out, so the suggestion comes from the other tabs: the first
    // gift there, in tab order, that isPaid accepts.
    const forCoins = gifts.shop.tabs.peek().flatMap((tab) => (tab.id === BACKPACK ? [] : tab.items));
    const gift = forCoins.find((item) => isPaid(item.gift))?.gift;
    const seat = receiver.peek();
    // During the reload the host may have left the seat, the person may have begun a combo, or the
    // room may have ended.
    if (!gift || !seat || !when()) return;
    // Counted before the dialog opens, so a card that is closed or ignored uses up one of the
    // day's questions too.
    noteAsked(id);
    await showAppDialog((dialog) => <GiftGuide room={room} seat={seat} gift={gift} close={() => dialog.closeWhenOnTop()} />, {
      name: 'guideSendGiftDialog',
      label: lookupMessage('guide_send_gift_sub_title'),
    });
  }

  const waitForSomebody = () => {
    let isAsked = false;
    // Reading receiver.value makes this run again when the host takes a seat later. isAsked is set
    // before the turn is requested, so a host who leaves and returns causes no second question in
    // this stay, even if the first showed nothing.
    watch(scope, () => {
      if (!receiver.value || isAsked) return;
      isAsked = true;
      void showInTurn(ask, { as: 'gifts', when });
    });
  };
  setScopedTimeout(scope, waitForSomebody, STAYED_MS);
}

function GiftGuide({ room, seat, gift, close }: { room: Room; seat: MicSpace; gift: Gift; close: () => void }) {
  useCloseWithRoom(room, close);
  // The function that setScopedTimeout returns serves as the cleanup, so a card closed early
  // doesn't leave its timer behind.
  useEffect(() => setScopedTimeout(room.scope, close, SHOWN_MS), []);
  return (
    <OfferCard
      uid={seat.micUid}
      title={
        <>
          <p dir="auto" class="font-normal text-xs opacity-70">
            {seat.userInfo?.nickname}
          </p>
          <p dir="auto">{lookupMessage('guide_send_gift_title', { nickname: myUserInfo.value?.nickname ?? '' })}</p>
          <p>{lookupMessage('guide_send_gift_sub_title')}</p>
        </>
      }
      close={close}
      onGive={async () => {
        if ((await room.gifts.giveOne(gift, seat.micUid, false)) === 'success') close();
      }}
      button={lookupMessage('guide_send_gift_button')}
    >
      <NetworkImageView address={gift.imageUri} fit="contain" class="size-25" />
      <span class="flex items-center gap-1 font-bold">
        <Picture name="assets/present/ico_goldcoin.webp" class="size-5" />
        {gift.price}
      </span>
      <span class="text-center text-xs opacity-70">{lookupMessage('guide_send_gift_description', { price: `${gift.price}` })}</span>
    </OfferCard>
  );
}
