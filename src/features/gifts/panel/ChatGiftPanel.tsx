import { useSignal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { contactOf } from '#features/contacts';
import { UserAvatar } from '#features/profile/standing/UserAvatar';
import { refreshCoinsQuietly } from '#features/wallet/balances';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { LoadingMark } from '#ui/LoadingMark';
import { NetworkErrorView } from '#ui/StatePlaceholder';
import { createChoice } from '../choice';
import { payFor } from '../giving';
import type { GiftTab } from '../shop';
import { GiftPages } from './GiftPages';
import { SendBar } from './SendBar';

/** Choose a gift for the other in a conversation. */
export default function ChatGiftPanel({ parameters: { present = '' }, page }: PageProps<'chat/present'>) {
  const uid = /^\d+$/.test(present) ? BigInt(present) : 0n;
  const [choice] = useState(() => createChoice(() => {}));
  const tab = useSignal<GiftTab | 'failed' | undefined>(undefined);

  async function load() {
    tab.value = undefined;
    try {
      const { giftList } = await unaryCall(GiftSrv.method.getImGiftList, {}, { silent: true });
      tab.value = { id: 1n, items: giftList.map((gift) => ({ gift })) };
      if (!choice.gift.peek() && giftList[0]) choice.select(giftList[0], 1n);
    } catch {
      tab.value = 'failed';
    }
  }
  useEffect(() => {
    void load();
    void refreshCoinsQuietly();
  }, []);

  async function send(): Promise<'done' | 'stay'> {
    const gift = choice.gift.peek();
    if (!gift) return 'stay';
    const amount = choice.count.peek();
    const { status } = await payFor({ gift, amount, receivers: [uid] }, load, () =>
      unaryCall(GiftSrv.method.givingImGift, { receiver: uid, giftId: gift.giftId, giftVersion: gift.version, amount }),
    );
    return status === 'success' ? 'done' : 'stay';
  }

  return (
    <div class="flex flex-col rounded-t-sheet bg-[#161723] pb-[env(safe-area-inset-bottom)] text-white">
      <div class="flex h-14 items-center gap-3 px-5 font-semibold text-sm">
        <UserAvatar uid={uid} size={32} />
        <bdi class="truncate">{contactOf(uid).value?.nickname}</bdi>
      </div>
      <div class="h-64">
        {tab.value === 'failed' ? (
          <NetworkErrorView onRetry={load} />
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
