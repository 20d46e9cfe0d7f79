/*
 * Draws one game card from its tags: a header, the rank with facts or the larger power card, the
 * ID in the game and a footer. Rank, record, fields and identity are each derived from the card,
 * and the record together with the whole flag decides how much is told. The button that opens the
 * card lies behind the content, so the header and the facts let taps through to it, while an
 * action among the facts takes its own.
 */
import type { ComponentChildren } from 'preact';
import { pictureOfGame } from '#features/people/gamePictures';
import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { copyToClipboard } from '#ui/tell/copyToClipboard';
import { fieldsOfCard, gameCardColour, identityOfCard, rankOfCard, recordOfCard } from './gameCard';
import { onPowerCard, PowerCard } from './PowerCard';
import { isIdentified, strengthOfCard } from './tiles';

interface GameCardViewProps {
  card: TagCollection;
  /** Opens more; it covers the card under its own buttons. */
  onOpen?: () => unknown;
  /** Asks for the ID in the game where the card lacks it: the person's own cards do. */
  onAskForId?: () => unknown;
  /** The person's own card, which opens to be changed */
  own?: boolean;
  /** Tells everything, not only what comes first. */
  whole?: boolean;
  /** More of it, below what the card tells */
  more?: ComponentChildren;
  /** The last line of the card */
  footer?: ComponentChildren;
  /** A button beside what the card tells */
  action?: ComponentChildren;
  class?: string;
}

/** What somebody plays and how: the game, their rank there, and a few facts. */
export function GameCardView({ card, onOpen, onAskForId, own, whole, more, footer, action, class: className = '' }: GameCardViewProps) {
  const picture = pictureOfGame(card.id);
  const rank = rankOfCard(card);
  const isProven = isIdentified(recordOfCard(card));
  // These numbers need an identified record and are used only in the short form. The power card
  // below asks merely for a record, so it can appear without them.
  const numbers = isProven ? strengthOfCard(card) : [];
  // PowerCard renders nothing without a record or a named rank, so this condition has to stay in
  // step with it. Were it looser, the small rank would be hidden with nothing in its place.
  const hasPower = whole && recordOfCard(card) !== undefined && Boolean(rank?.name);
  // The short form puts the strength numbers first and then allows four lines instead of three.
  // Two numbers and five fields give both numbers and the first two fields; without numbers the
  // first three fields remain. The whole form has no limit, and next to the power card it passes
  // on the kinds that are already drawn there.
  const fields = hasPower
    ? fieldsOfCard(card, onPowerCard)
    : whole
      ? fieldsOfCard(card)
      : [...numbers, ...fieldsOfCard(card)].slice(0, numbers.length ? 4 : 3);
  const identity = identityOfCard(card);
  // Without an identity the ID line is left out altogether. An identity with no value keeps the
  // line, which then offers to ask for the ID if there is a handler, or else says that it is not
  // set.
  const gameId = identity?.textInput?.value;
  return (
    <article
      class={`relative isolate flex flex-col overflow-hidden rounded-card bg-(--game) p-3 text-white ${className}`}
      style={{ '--game': gameCardColour(card.id) }}
    >
      {onOpen && (
        <button type="button" aria-label={card.localizedName} class="pressable absolute inset-0 -z-10" onClick={() => void onOpen()} />
      )}
      <header class="pointer-events-none flex items-center gap-2 font-semibold text-sm">
        {picture && <Picture name={picture} class="size-6 rounded-sm" />}
        <span class="min-w-0 flex-1 truncate">{card.localizedName}</span>
        {own ? (
          <Picture name="assets/my/ic_gamecard_edit.webp" class="size-6" />
        ) : (
          onOpen && <Picture name="assets/channel/general_arrows_right_white_2.webp" class="size-3" />
        )}
      </header>
      {hasPower && <PowerCard card={card} onDark />}
      <div class={`pointer-events-none flex items-center gap-3 pt-2 ${hasPower ? '' : 'min-h-14'}`}>
        {rank && !hasPower && (
          <span class="flex w-14 shrink-0 flex-col items-center text-center text-2xs leading-3">
            <Picture name={rank.picture} class="size-9" />
            <span class={`line-clamp-2 ${isProven ? 'font-semibold text-gold-pale' : ''}`}>
              {rank.name || lookupMessage('game_card_item_not_set')}
            </span>
          </span>
        )}
        <dl class="min-w-0 flex-1 text-xs">
          {fields.map(({ label, value }) => (
            <div key={label} class="flex items-baseline gap-1">
              <dt class="shrink-0 text-2xs text-white/85">{label}:</dt>
              <dd class={whole ? '' : 'truncate'}>{value}</dd>
            </div>
          ))}
          {more ?? (!fields.length && !hasPower && lookupMessage('game_card_item_not_set'))}
        </dl>
        {action && <span class="pointer-events-auto shrink-0">{action}</span>}
      </div>
      {identity && (
        <p class="mt-2 flex min-h-8 items-center gap-1 border-white/10 border-t text-xs">
          <span class="text-white/85">{identity.localizedName}:</span>
          {gameId ? (
            <button
              type="button"
              class="pressable touch-target flex min-w-0 flex-1 items-center justify-end gap-1"
              onClick={() => void copyToClipboard(gameId)}
            >
              <bdi class="truncate">{gameId}</bdi>
              <Picture name="assets/my/ic_me_copy.webp" class="size-4" />
            </button>
          ) : onAskForId ? (
            <button type="button" class="pressable touch-target flex-1 text-start text-white/85" onClick={() => void onAskForId()}>
              {lookupMessage('chatting_game_tag_bar_id_or_nickname_no_set')}
            </button>
          ) : (
            <span class="text-white/85">{lookupMessage('game_card_item_not_set')}</span>
          )}
        </p>
      )}
      {footer}
    </article>
  );
}
