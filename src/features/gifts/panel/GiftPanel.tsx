import { untracked, useSignalEffect } from '@preact/signals';
import { useEffect, useRef, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { currentUserId } from '#core/session';
import { checkRelation, contactOf } from '#features/contacts';
import type { Room } from '#features/room/room';
import { useCurrentRoom } from '#features/room/useCurrentRoom';
import { refreshCoinsQuietly } from '#features/wallet/balances';
import { GiftSendType, GiftType } from '#proto/gift/gift_pb';
import { ComboButton } from '../ComboButton';
import { createReceivers, type Receiver, type Receivers } from '../receivers';
import { findWish, idOf, wishOf } from '../wish';
import { ExchangeRow, GiftBanner } from './GiftBanner';
import { GiftTabs } from './GiftTabs';
import { ReceiverRow } from './ReceiverRow';
import { SendBar } from './SendBar';

/** Everybody on a seat but the person themselves. */
const seatedPeople = ({ seats }: Room): Receiver[] =>
  seats.all.value.flatMap(({ micUid: uid, userInfo }, position) =>
    uid && uid !== currentUserId.peek() ? [{ uid, name: userInfo?.nickname ?? '', position }] : [],
  );

const knownName = (room: Room, uid: bigint) =>
  room.seats.all.value.find(({ micUid }) => micUid === uid)?.userInfo?.nickname || contactOf(uid).value?.nickname || '';

/** Choose a gift, how many, and who gets it. */
export default function GiftPanel({ parameters, page }: PageProps<'channel/present'>) {
  const room = useCurrentRoom(page);
  return room ? <Panel room={room} target={parameters.present} close={() => page.close()} /> : null;
}

function Panel({ room, target = '', close }: { room: Room; target?: string; close: () => void }) {
  const { gifts } = room;
  const { shop, choice, combo, points } = gifts;
  const uid = idOf(target);
  const receivers = useReceivers(room, uid);
  useEffect(() => {
    shop.prepare();
    void shop.refreshBackpack();
    void refreshCoinsQuietly();
    void checkRelation(uid, 'gift_panel'); // it tells their name, too
  }, []);
  useChosenGift(gifts, target);

  const gift = choice.gift.value;
  return (
    // On a low screen the gifts scroll; who gets them and the button stay.
    <div class="flex max-h-[90cqh] flex-col text-white *:shrink-0">
      <GiftBanner gift={gift} points={points} close={close} />
      <div class="relative flex min-h-0 shrink! flex-col rounded-t-sheet border-white/10 border-t bg-panel/93 pb-[env(safe-area-inset-bottom)] backdrop-blur-md *:shrink-0">
        {gift?.giftType !== GiftType.GIFT_TYPE_SELF_OPEN && <ReceiverRow receivers={receivers} />}
        <div class="mx-2 h-px scale-y-50 bg-white/10" />
        <GiftTabs gifts={gifts} />
        <ExchangeRow gift={gift} points={points} />
        <SendBar
          choice={choice}
          receivers={receivers.chosen.value.length}
          onlyOne={points.isExchanging.value}
          onSend={() => gifts.send(receivers)}
          close={close}
          instead={combo.running.value && <ComboButton gifts={gifts} class="bottom-3" />}
        />
      </div>
    </div>
  );
}

/** Who can get a gift: the one with this uid, or else everybody on a seat, also while they change. */
function useReceivers(room: Room, uid: bigint): Receivers {
  const { choice, combo, chosenBefore, points } = room.gifts;
  const possible = () => (uid ? [{ uid, name: knownName(room, uid) }] : seatedPeople(room));
  const [receivers] = useState(() => createReceivers(possible(), combo.flush, uid ? undefined : chosenBefore));
  useSignalEffect(() => {
    const now = possible();
    const known = receivers.people.peek();
    const isSame =
      now.length === known.length && now.every(({ uid, name }, index) => uid === known[index]!.uid && name === known[index]!.name);
    if (!isSame) untracked(() => receivers.update(now));
  });
  useSignalEffect(() => {
    choice.receivers.value = receivers.chosen.value.length;
  });
  useEffect(
    () => () => {
      choice.receivers.value = 0;
    },
    [],
  );
  // The points are enough for one.
  const isForOne = () => points.isExchanging.value || choice.gift.value?.sendType === GiftSendType.SEND_TYPE_SINGLE;
  useSignalEffect(() => receivers.setSingle(isForOne()));
  return receivers;
}

/** Chooses the gift that `target` wishes for, or else the first one, and the same one anew when its price changes. */
function useChosenGift({ shop, choice }: Room['gifts'], target: string): void {
  const wish = useRef(wishOf(target));
  useSignalEffect(() => {
    const found = shop.state.value === 'ready' && wish.current && findWish(wish.current, shop.tabs.value);
    if (!found) return;
    wish.current = undefined; // the tabs change with each gift from the backpack, and the person may want another one by then
    choice.select(found.gift, found.tabId, found.count);
  });
  useSignalEffect(() => {
    const first = shop.tabs.value.find(({ items }) => items.length);
    if (shop.state.value === 'ready' && first && !choice.gift.value) choice.select(first.items[0]!.gift, first.id, first.items[0]!.count);
  });
  // Another price is another version: what was chosen before it would be refused.
  useSignalEffect(() => {
    const chosen = choice.gift.value;
    const now = chosen && shop.state.value === 'ready' && !choice.isOwned.value && shop.giftOf(chosen.giftId);
    if (now && now.version !== chosen.version) choice.select(now, choice.tabId.peek()!);
  });
}
