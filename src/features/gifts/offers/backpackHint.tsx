/*
 * Points a bubble at the gift button when the person has unused gifts and somebody else sits on a
 * seat. The check runs once, 30 seconds after hintAtBackpack is called, and the function it
 * returns cancels that wait. Opening the gifts by any way through openGifts clears the mark that
 * the hint depends on.
 */
import { currentPageName, openPage } from '#core/pages';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import type { HowOften } from '#core/store/howOften';
import { isDue } from '#core/store/howOften';
import { createNewMark } from '#core/store/newMark';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { showInTurn } from '#ui/overlay';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';

const AFTER_MS = 30_000;
const SHOWN_MS = 8_000;
/** The person has found the gifts. */
const giftsMark = createNewMark('roomGiftGuide');
const howOften: HowOften = { key: 'roomGiftGuide_last', nights: 1, inAll: 3 };

const hasGifts = ({ gifts }: Room) => gifts.shop.backpack.peek().some(({ count = 0 }) => count > 0);

/** Opens the gifts: the first time those that the person has already, if they know of any. */
export function openGifts(room: Room): void {
  // Must be read before the mark is cleared on the next line, or the backpack would never be
  // chosen.
  const isFirst = giftsMark.isDue();
  giftsMark.clear();
  void openPage('channel/present', isFirst && hasGifts(room) ? { present: '{"type":"Backpack"}' } : {});
}

/** Points, at the way to the gifts, to those that the person could give to somebody here. */
export function hintAtBackpack(room: Room, anchor: () => Element | null): () => void {
  const { gifts, info, scope, seats } = room;
  const when = () =>
    !scope.ended &&
    giftsMark.isDue() &&
    currentPageName.peek() === 'channel_live' &&
    !info.has('insideGame') &&
    seats.all.peek().some(({ micUid }) => micUid > 0n && micUid !== currentUserId.peek());
  async function look() {
    // The cheap conditions come first, so the backpack is refreshed only where a hint could still
    // follow.
    if (!isDue(howOften) || !when()) return;
    await gifts.shop.refreshBackpack();
    if (hasGifts(room)) await showInTurn(point, { ...howOften, as: 'gifts', when: () => when() && anchor() !== null });
  }
  // Settles when the bubble closes, so showInTurn can tell how long the hint lasts. The anchor is
  // present because the when of that turn has just required it.
  const point = () =>
    new Promise<void>((onClose) => {
      const hint = (
        <button type="button" class="whitespace-pre-line text-start" onClick={() => openGifts(room)}>
          {lookupMessage('room_gift_guide_bubble_content')}
        </button>
      );
      showAnchoredPopup(anchor()!, hint, { class: 'bg-gift text-on-gold', duration: SHOWN_MS, onClose });
    });
  return setScopedTimeout(scope, () => void look(), AFTER_MS);
}
