/*
 * Lays game cards out in a row that scrolls sideways and adds a button for another card on the
 * person's own strip. Cards other than the ranked game with fewer than two fields get screenshots,
 * fetched per person and game. The modules for opening and adding a card are loaded at the tap.
 */
import { FirstReason } from '#features/contacts/Reasons';
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { useFetched } from '#ui/lists/useFetched';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { photosOf } from '../album/album';
import { GameCardView } from './GameCardView';
import { fieldsOfCard } from './gameCard';

/**
 * Reaching this number removes only the add button; the cards themselves are not cut off.
 */
const MOST_CARDS = 10;

interface GameCardStripProps {
  cards: readonly TagCollection[];
  uid: bigint;
  /** The person's own cards end with a place for one more. */
  isMine: boolean;
  class?: string;
}

const MOST_SHOTS = 4;

/** What somebody shows of a game of which they tell little */
function Screenshots({ card, uid }: { card: TagCollection; uid: bigint }) {
  const photos = useFetched(() => photosOf(uid, card.id), [uid, card.id]);
  // GameCardView shows its own "not set" text only when it gets no extra content, and this element
  // counts as content even if it renders nothing. So the text for a card without fields and photos
  // has to come from here.
  if (!photos?.length) return fieldsOfCard(card).length ? null : lookupMessage('game_card_item_not_set');
  return (
    <dd class="mt-1 flex gap-1">
      {photos.slice(0, MOST_SHOTS).map(({ url }) => (
        <NetworkImageView key={url} address={url} class="size-10 rounded-chip" />
      ))}
    </dd>
  );
}

/** What somebody plays, card by card; a tap opens one to be read, or one's own to be changed. */
export function GameCardStrip({ cards, uid, isMine, class: className = '' }: GameCardStripProps) {
  if (!cards.length && !isMine) return null;
  // Counts the add button as an item. One card of somebody else gives 1 + 0 and fills the width,
  // as does the button on an empty strip of one's own with 0 + 1. One own card gives 1 + 1, so
  // both stay narrow.
  const isAlone = cards.length + Number(isMine) === 1;
  return (
    <section aria-label={lookupMessage('my_game_card')} class={`scrollbar-none flex shrink-0 gap-3 overflow-x-auto px-4 ${className}`}>
      {cards.map((card) => (
        <GameCardView
          key={card.id}
          card={card}
          own={isMine}
          class={`shrink-0 ${isAlone ? 'w-full' : 'w-72'}`}
          more={card.id !== RANKED_GAME && fieldsOfCard(card).length < 2 ? <Screenshots card={card} uid={uid} /> : undefined}
          footer={card.id === RANKED_GAME && !isMine && <FirstReason uid={uid} />}
          onOpen={async () => (await import('./openGameCard')).openGameCard(card, uid)}
        />
      ))}
      {isMine && cards.length < MOST_CARDS && (
        <button
          type="button"
          class={`pressable flex min-h-24 shrink-0 flex-col items-center justify-center gap-1 rounded-card border-2 border-ink/10 border-dashed font-semibold text-ink-quiet text-xs ${isAlone ? 'w-full' : 'w-36'}`}
          onClick={async () => (await import('./addGameCard')).addGameCard()}
        >
          <Picture name="assets/my/ico_gamecard_add.webp" class="size-9" />
          {lookupMessage('my_add_game_card')}
        </button>
      )}
    </section>
  );
}
