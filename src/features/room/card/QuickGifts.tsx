/*
 * Loads a list of gifts for one receiver and gives one of them per tap, without leaving the card.
 * The list lives in a signal that starts empty, so the section appears only when offers arrive.
 * After a tap the list is asked for again, whether the giving worked or not, which brings the
 * counts up to date. The button at the top closes the card and opens the full gift page for the
 * same person.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { GiftSrv, type QuickGiftItem } from '#proto/gift/gift_srv_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';

/** Gifts that go to the person with one tap. */
export function QuickGifts({ room, uid, close }: { room: Room; uid: bigint; close: () => void }) {
  const offers = useSignal<readonly QuickGiftItem[]>([]);
  async function load() {
    try {
      // The assignment happens after the answer, so a failed request leaves the former list
      // standing, and on the first load the section stays away.
      offers.value = (await unaryCall(GiftSrv.method.getQuickGiftList, { targetUid: uid, channelId: room.id }, { silent: true })).list;
    } catch (error) {
      logWarn('gift', 'no gifts for one tap', error);
    }
  }
  // Once on mounting is enough here, as showUserCard opens a sheet for one uid; later loads come
  // from the taps.
  useEffect(() => void load(), []);
  if (!offers.value.length || uid === currentUserId.value) return null;

  return (
    <section class="w-full rounded-card-small bg-white/10 px-3 py-2">
      <div class="flex h-6 items-center justify-between">
        <h3 class="font-semibold text-xs">{lookupMessage('channel_quick_send_gift_title')}</h3>
        <button
          type="button"
          class="pressable touch-target flex min-h-5.75 items-center gap-1 rounded-full border border-white bg-linear-to-r from-[#1F74C4] to-[#9A45D6] px-2 text-2xs"
          onClick={() => {
            close();
            void openPage('channel/present', { present: String(uid) });
          }}
        >
          <Picture name="assets/channel/channel_quick_send_gif_ic.png" class="size-3.5" />
          {lookupMessage('more')}
          <Picture name="assets/channel/channel_quick_send_arrow_right.png" class="size-2.5" />
        </button>
      </div>
      <div class="scrollbar-none mt-2 flex gap-3 overflow-x-auto">
        {offers.value.map(({ gift, num }) => {
          if (!gift) return null;
          // Above zero the gift shows how many there are, as in 'x 3'; otherwise it shows its
          // price. The key carries this too, so one gift listed both ways gets two keys, such as
          // '7 true' and '7 false'.
          const isOwned = num > 0n;
          return (
            <button
              key={`${gift.giftId} ${isOwned}`}
              type="button"
              class="pressable flex w-15 shrink-0 flex-col items-center"
              onClick={() => void room.gifts.giveOne(gift, uid, isOwned).finally(load)} // each tap is one more
            >
              <NetworkImageView address={gift.imageUri} label={gift.localizedName} fit="contain" class="size-15" />
              <span class="flex min-h-4 items-center gap-0.5 text-2xs text-white/80">
                <Picture
                  name={isOwned ? 'assets/channel/channel_quick_send_backpack_ic.png' : 'assets/channel/channel_quick_send_pric_ic.png'}
                  class="size-2.5"
                />
                {isOwned ? `x ${num}` : gift.price}
              </span>
            </button>
          );
        })}
      </div>
    </section>
  );
}
