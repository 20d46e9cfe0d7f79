/*
 * Two wrappers fetch what is said of a person and leave the drawing to `Tags`. One reads the
 * shared signal of `praisesOf`, so it redraws when an answer arrives; the other asks `praisesIn`
 * about a single game, again whenever person or game changes.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { useFetched } from '#ui/lists/useFetched';
import { Picture } from '#ui/pictures/Picture';
import { type Praise, praisesIn, praisesOf } from './praises';

/**
 * Nothing here sorts: these are the first two in the order in which the service lists them.
 */
const SHOWN = 2;

interface PraiseTagsProps {
  uid: bigint;
  class?: string;
}

/** In a line, what teammates say of somebody; nothing for who hasn't played with others yet. */
export const PraiseTags = ({ uid, class: className, lead }: PraiseTagsProps & { lead?: ComponentChildren }) => (
  <Tags praises={praisesOf(uid).value?.said} lead={lead} class={className} />
);

/** What those say who have played this game with them */
export const GamePraiseTags = ({ uid, gameId, class: className }: PraiseTagsProps & { gameId: string }) => (
  <Tags praises={useFetched(() => praisesIn(gameId, uid), [uid, gameId])} class={className} />
);

interface TagsProps {
  praises: readonly Praise[] | undefined;
  /** What they begin with */
  lead?: ComponentChildren;
  class: string | undefined;
}

function Tags({ praises, lead = lookupMessage('im_profile_comment_left'), class: className = '' }: TagsProps) {
  // Covers both an answer that is still awaited and an empty one, so the lead never stands alone.
  if (!praises?.length) return null;
  return (
    <p
      class={`scrollbar-none fading-end flex shrink-0 items-center gap-1.5 overflow-x-auto whitespace-nowrap text-2xs text-gold *:shrink-0 ${className}`}
    >
      <span class="text-xs">{lead}</span>
      {praises.slice(0, SHOWN).map(({ text, count }) => (
        <span key={text} class="flex items-center gap-0.5 rounded-full bg-gold/15 px-2 py-0.5">
          <bdi>{text}</bdi>
          <Picture name="assets/my/evaluate.webp" class="size-3" />
          {count}
        </span>
      ))}
    </p>
  );
}
