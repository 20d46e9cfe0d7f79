/*
 * Turns what reaches a room from the service into toasts, dialogs and page openings. Two room
 * events and one watched value feed it. Apart from the toast, each result goes through showInTurn
 * with a condition as its "when", so the rule about the page travels with the queued item instead
 * of being settled when the event arrives. The timeouts and the watch are tied to room.scope.
 */
import { currentPageName, pushRouteLink, routeStackContains } from '#core/pages';
import { setScopedTimeout, watch } from '#core/scope';
import { firstGift, isFirstGiftDue, noteFirstGift } from '#features/gifts/offers/firstGift';
import { maySell } from '#features/people/maySell';
import { withPlace } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { showAppDialog, showInTurn, showToast } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import type { Room } from './room';

const NOTE_MS = 1_000;
const OFFER_MS = 5_000;

/** Shows what the service says to the people of a room beside the chat: notes and offers. */
export function watchAnnouncements(room: Room): void {
  // True also while another page lies over the room, whereas isOnTop wants the room itself to be
  // the current page. Notes need the first, offers the second.
  const isShown = () => routeStackContains('channel_live');
  const isOnTop = () => currentPageName.peek() === 'channel_live';

  room.on('toastMessage', ({ localizableString, displayInChannelOnly, showAlert }) => {
    const text = formatIgnoringPound(localizableString);
    const maySay = () => !displayInChannelOnly || isShown();
    if (maySay()) showToast(text, { large: true });
    // The alert doesn't depend on the toast having been shown: it is queued after a second either
    // way, with maySay handed on as its condition.
    if (showAlert) setScopedTimeout(room.scope, () => void showInTurn(() => showNote(text), { kind: 'news', when: maySay }), NOTE_MS);
  });

  watch(room.scope, () => {
    const page = room.activities.offered.value;
    if (!page) return undefined;
    const open = () => pushRouteLink(withPlace(page, { source: 'party_room' }));
    return setScopedTimeout(room.scope, () => void showInTurn(open, { as: 'topUpPage', when: () => isOnTop() && maySell() }), OFFER_MS);
  });

  room.on('newUserWelcomeGiftNotify', async ({ giftIds, userInfo }) => {
    // Math.random stays below 1, so with three gifts 0.99 gives index 2, the last. An empty list
    // gives undefined, and the next line stops there.
    const giftId = giftIds[Math.floor(Math.random() * giftIds.length)];
    if (!giftId || !userInfo) return;
    const first = await firstGift(room, { giftId, welcomeUserMic: { [`${userInfo.uid}`]: 0 } });
    if (!first) return;
    const { showFirstGiftDialog } = await import('#features/gifts/offers/FirstGiftDialog');
    const show = () => {
      // Noted just as the dialog opens, not when the offer is fetched, so an offer whose turn
      // never comes isn't counted as shown.
      noteFirstGift();
      return showFirstGiftDialog(room, first);
    };
    await showInTurn(show, { as: 'gifts', when: () => isOnTop() && isFirstGiftDue() && first.receivers.every(room.gifts.mayGet) });
  });
}

const showNote = (text: string) =>
  showAppDialog(
    (dialog) => (
      <div class="flex w-[calc(100cqw-80px)] flex-col gap-6 rounded-sheet bg-surface p-6 text-center">
        <h2 class="font-semibold text-base">{lookupMessage('present_send_gift_fail_dialog_title')}</h2>
        <p class="text-sm">{text}</p>
        <CapsuleButton look="dark" onPress={() => dialog.close()}>
          {lookupMessage('ok')}
        </CapsuleButton>
      </div>
    ),
    { name: 'ChannelNoticeDialog', label: lookupMessage('present_send_gift_fail_dialog_title') },
  );
