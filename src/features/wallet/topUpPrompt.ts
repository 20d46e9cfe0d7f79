import { subscribeEvent } from '#core/events';
import { currentPageName } from '#core/pages';
import { topUpWanted } from '#core/rpc/status';
import type { Scope } from '#core/scope';
import { openWallet } from './openWallet';

/** Opens the wallet when the service answers that something costs more than the person has. */
export function answerShortBalances(scope: Scope): void {
  let isOpen = false;
  async function open() {
    if (isOpen) return; // several gifts of a row can fail at once
    isOpen = true;
    const inRoom = currentPageName.peek() === 'channel_live';
    try {
      await openWallet({ half: inRoom, from: inRoom ? 'giftboard_send' : 'no_enough_popup' });
    } finally {
      isOpen = false;
    }
  }
  subscribeEvent(topUpWanted, () => void open(), scope);
}
