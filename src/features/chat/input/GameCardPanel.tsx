/*
 * Shows the person's own game cards in a panel of fixed height that scrolls, followed by a button
 * that adds another. The cards come straight from the profile signal, so a profile that changes
 * while the panel is open is drawn anew without a fetch here. Opening a card edits it, and only
 * the button inside it sends it to the peer.
 */
import { myProfile } from '#features/account';
import { addGameCard } from '#features/profile/gameCards/addGameCard';
import { editGameCard, editIdentityOf } from '#features/profile/gameCards/editGameCard';
import { GameCardView } from '#features/profile/gameCards/GameCardView';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { sendMessage } from '../sending/sending';
import type { ChatPeer } from '../store/session';

/** The person's own game cards: to send, to change, and to add one. */
export default function GameCardPanel({ peer }: { peer: ChatPeer }) {
  // The whole card goes into the message, not just its id. The promise is returned so that
  // TapGuard receives it from onTap.
  const send = (tagCollection: TagCollection) => sendMessage(peer, { content: { case: 'gameTagMessage', value: { tagCollection } } });
  // Before the profile is loaded there are no cards to go through, and the panel shows the add
  // button alone.
  return (
    <div class="flex h-45 flex-col gap-3 overflow-y-auto overscroll-contain px-4 py-3">
      {myProfile.value?.gameTags.map((card) => (
        <GameCardView
          key={card.id}
          card={card}
          class="shrink-0"
          onOpen={() => editGameCard(card)}
          onAskForId={() => editIdentityOf(card.id)}
          action={
            <TapGuard
              class="touch-target flex items-center gap-1 rounded-card bg-white px-3 py-1.5 font-semibold text-2xs text-deep"
              onTap={() => send(card)}
            >
              <Picture name="assets/im/send_game_card.webp" class="size-3 rtl:-scale-x-100" />
              {lookupMessage('send')}
            </TapGuard>
          }
        />
      ))}
      <button
        type="button"
        class="pressable flex h-31 shrink-0 flex-col items-center justify-center gap-2 rounded-card bg-fill text-ink-quiet text-sm"
        onClick={() => void addGameCard()}
      >
        <Picture name="assets/my/ico_gamecard_add.webp" class="size-8" />
        {lookupMessage('my_add_game_card')}
      </button>
    </div>
  );
}
