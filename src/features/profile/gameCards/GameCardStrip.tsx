import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { GameCardView } from './GameCardView';

const MOST_CARDS = 10;

interface GameCardStripProps {
  cards: readonly TagCollection[];
  uid: bigint;
  /** The person's own cards end with a place for one more. */
  isMine: boolean;
  class?: string;
}

/** What somebody plays, card by card; a tap opens one to be read, or one's own to be changed. */
export function GameCardStrip({ cards, uid, isMine, class: className = '' }: GameCardStripProps) {
  if (!cards.length && !isMine) return null;
  const isAlone = cards.length + Number(isMine) === 1;
  return (
    <section aria-label={lookupMessage('my_game_card')} class={`scrollbar-none flex shrink-0 gap-3 overflow-x-auto px-4 ${className}`}>
      {cards.map((card) => (
        <GameCardView
          key={card.id}
          card={card}
          own={isMine}
          class={`shrink-0 ${isAlone ? 'w-full' : 'w-72'}`}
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
