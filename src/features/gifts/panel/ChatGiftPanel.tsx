/*
 * Lets the person send a gift within a private conversation, from a list of its own and not from
 * the shop of a room. The receiver is settled once when the panel opens; then the list is loaded
 * into a single tab, a gift is selected, and GiftPages and SendBar share that choice. The same
 * load serves the first opening, the retry after an error and the payment.
 */
import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { openPages, type PageParameters, type PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { peerOfPage } from '#features/chat/store/session';
import { contactOf } from '#features/contacts';
import { UserAvatar } from '#features/people/UserAvatar';
import { refreshCoinsQuietly } from '#features/wallet/balances';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { NetworkErrorView } from '#ui/lists/StatePlaceholder';
import { createChoice } from '../choice';
import { payFor } from '../giving';
import type { GiftTab } from '../shop';
import { findWish, idOf, wishOf } from '../wish';
import { GiftPages } from './GiftPages';
import { SendBar } from './SendBar';

/** Whom the conversation on screen is with. */
function openPeer(): bigint {
  // The last match is the topmost conversation, even with other pages such as this panel above it.
  const page = openPages.peek().findLast(({ name }) => name === 'chat');
  const { id, type } = peerOfPage((page?.parameters ?? {}) as PageParameters<'chat'>);
  // Zero stands for no receiver. The panel closes at once on it, so a conversation with anything
  // but a single user never gets a list.
  return type === PeerType.USER ? id : 0n;
}

/** Choose a gift for the other in a conversation: the named one, or for a link that names a gift, the one on screen. */
export default function ChatGiftPanel({ parameters: { present = '' }, page }: PageProps<'chat/present'>) {
  const [uid] = useState(() => idOf(present) || openPeer());
  const [choice] = useState(() => createChoice(() => {}));
  const tab = useSignal<GiftTab | undefined>(undefined);
  const failure = useSignal<unknown>(undefined);

  async function load() {
    failure.value = undefined;
    try {
      const { giftList } = await unaryCall(GiftSrv.method.getImGiftList, {}, { silent: true });
      const loaded = { id: 1n, items: giftList.map((gift) => ({ gift })) };
      tab.value = loaded;
      const known = choice.gift.peek(); // it may have another price by now
      const wish = wishOf(present);
      // A gift already chosen is looked up again by id to take over its fresh data. Otherwise the
      // gift named in the link wins, and the first of the list is the fallback. An empty list
      // selects nothing.
      const gift = known
        ? giftList.find(({ giftId }) => giftId === known.giftId)
        : ((wish && findWish({ ...wish, tabId: 0n, kind: '' }, [loaded])?.gift) ?? giftList[0]);
      if (gift) choice.select(gift, 1n);
    } catch (error) {
      failure.value = error;
    }
  }
  useEffect(() => {
    // Without a receiver neither the list nor the coins are requested.
    if (!uid) return page.close();
    void load();
    void refreshCoinsQuietly();
  }, []);

  async function send(): Promise<'done' | 'stay'> {
    const gift = choice.gift.peek();
    if (!gift) return 'stay';
    // Gift and amount are read once, so the request carries the same pair that payFor was told
    // about, even if the choice changes while it runs.
    const amount = choice.count.peek();
    const { status } = await payFor({ gift, amount, receivers: [uid] }, load, () =>
      unaryCall(GiftSrv.method.givingImGift, { receiver: uid, giftId: gift.giftId, giftVersion: gift.version, amount }, { once: true }),
    );
    return status === 'success' ? 'done' : 'stay';
  }

  return (
    <div class="flex max-h-[90cqh] flex-col rounded-t-sheet bg-panel pb-[env(safe-area-inset-bottom)] text-white *:shrink-0">
      <div class="flex h-14 items-center gap-3 px-5 font-semibold text-sm">
        <UserAvatar uid={uid} size={32} />
        <bdi class="truncate">{contactOf(uid).value?.nickname}</bdi>
      </div>
      <div class="h-64 min-h-24 shrink!">
        {failure.value ? (
          <NetworkErrorView error={failure.value} onRetry={load} />
        ) : tab.value ? (
          <GiftPages tab={tab.value} choice={choice} />
        ) : (
          <div class="grid size-full place-items-center">
            <LoadingMark size={28} />
          </div>
        )}
      </div>
      <SendBar choice={choice} onSend={send} close={() => page.close()} />
    </div>
  );
}
