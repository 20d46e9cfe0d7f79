/*
 * Each time the app is in front while the room plays Free Fire, the clipboard is read, a new link
 * is checked with the service, and a dialog offers to post it in the chat.
 */
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { preferenceStore } from '#core/store/settings';
import { lookupMessage } from '#l10n';
import { readClipboardQuietly } from '#platform/clipboard';
import { isForeground } from '#platform/foreground';
import { GameType } from '#proto/channel/joining_pb';
import { GameInvite } from '#proto/game/invite/invite_pb';
import { showInTurn, showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { Room } from '../room';

const LAST = 'last_clipboard_team_link';

/** Who comes back from the game with a link to their team wants to show it to the others here. */
export function offerCopiedLink(room: Room): void {
  const { chat, info, scope, seats } = room;
  // `peek` keeps changes of seat or chat from starting another look, since `look` begins inside
  // the watch.
  const mayTell = () => !scope.ended && seats.mine.peek() !== undefined && chat.isOpenToMe.peek();
  async function look() {
    if (!mayTell()) return;
    const link = (await readClipboardQuietly()).trim();
    if (!link.startsWith('https://') || link === preferenceStore.get(LAST, '')) return;
    // Noted before the service is asked, so a link is offered at most once, even if the check
    // fails or the person declines.
    preferenceStore.set(LAST, link);
    const { gameName, imageUrl } = await unaryCall(GameInvite.method.checkGameLink, { gameLink: link }, { silent: true });
    if (gameName.toUpperCase() !== 'FREE FIRE') return;
    const ask = () =>
      showTwoButtonDialog({
        title: lookupMessage('channel_team_link_quick_send_dialog_title'),
        message: (
          <>
            <NetworkImageView address={imageUrl} class="mb-3 h-24 w-full overflow-hidden rounded-card-small" />
            {lookupMessage('channel_team_link_quick_send_dialog_desc')}
            <bdi class="mt-2 block truncate text-ink">{link}</bdi>
          </>
        ),
        confirmLabel: lookupMessage('send'),
        name: 'QuickSendTeamLinkConfirmDialog',
        onConfirm: () => chat.tellCode('teamLink', link),
      });
    // Seat and chat are checked again here, as either may have changed during the waits above.
    await showInTurn(ask, { kind: 'news', when: mayTell });
  }
  watch(scope, () => {
    if (isForeground.value && info.game.value === GameType.GAME_FREE_FIRE) void look().catch(() => {}); // it can still be sent by hand
  });
}
