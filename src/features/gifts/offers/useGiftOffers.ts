import { useComputed, useSignal, useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { openPages } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { areOffersOff } from '#core/store/howOften';
import type { Room } from '#features/room/room';
import type { ChannelOnlineEvent_Enter_EnterWelcome as Welcome } from '#proto/channel/presence_pb';
import { showInTurn } from '#ui/overlay';
import { showFirstGiftDialog } from './FirstGiftDialog';
import { firstGift, firstGiftFrom, noteFirstGift } from './firstGift';
import { showRebateDialog } from './RebateDialog';
import { showReturnGiftDialog } from './ReturnGiftDialog';

/** Where nobody sings, one knows after so long whom one would like to give something. */
const ACQUAINTED_MS = 180_000;
/** Who came in for the last lines of a song hasn't heard the singer yet. */
const HEARD_MS = 30_000;

/** Whether it is the moment for a first gift: somebody has just sung, or the person has been with the others for a while. */
function useOccasion({ info, joinedAt, karaoke, scope }: Room) {
  const hasCome = useSignal(false);
  const listenedSince = useRef<number>(undefined);
  const come = () => {
    hasCome.value = true;
  };
  useSignalEffect(() => {
    if (karaoke.isSinging.value) {
      if (!karaoke.isMine.peek()) listenedSince.current ??= Date.now();
      return;
    }
    if (Date.now() - (listenedSince.current ?? Date.now()) > HEARD_MS) come();
    listenedSince.current = undefined;
  });
  useSignalEffect(() => {
    if (!info.has('songStage')) return setScopedTimeout(scope, come, Math.max(0, joinedAt + ACQUAINTED_MS - Date.now()));
    return undefined;
  });
  return hasCome;
}

/** Asks for gifts while nothing lies over the room, one after the other. */
export function useGiftOffers(room: Room): void {
  const { rebates } = room.gifts;
  const isInView = useComputed(() => openPages.value.at(-1)?.name === 'channel_live');
  const isAsking = useSignal(false);
  const isWelcomed = useRef(false);
  const isOccasion = useOccasion(room);
  useSignalEffect(() => {
    if (!isInView.value || isAsking.value || areOffersOff()) return;
    const welcome = isWelcomed.current || !isOccasion.value ? undefined : firstGiftFrom(room.info.more.value?.enterEvent?.enterWelcome);
    if (!welcome && !rebates.waiting.value.length) return;
    isAsking.value = true;
    const offer = () => {
      if (!welcome) return offerRebate(room);
      isWelcomed.current = true;
      return offerFirstGift(room, welcome);
    };
    void showInTurn(offer, { as: 'gifts', when: () => isInView.peek() && !room.scope.ended }).finally(() => {
      isAsking.value = false;
    });
  });
}

async function offerFirstGift(room: Room, welcome: Welcome): Promise<void> {
  const first = await firstGift(room, welcome);
  if (!first || room.scope.ended) return; // the next room offers it again
  noteFirstGift();
  await showFirstGiftDialog(room, first);
}

async function offerRebate(room: Room): Promise<void> {
  const rebate = await room.gifts.rebates.next();
  if (rebate && !room.scope.ended) await (rebate.isFree ? showReturnGiftDialog : showRebateDialog)(room, rebate);
}
