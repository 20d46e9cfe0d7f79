/*
 * Renders the pieces that ranking lists share: a row with place, picture, name and coins, a
 * placeholder for an empty list, and a bar that holds the own row at the bottom. The same row
 * serves people and rooms; `kind` decides the shape of the picture, its address and how far places
 * are counted.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { formatCoins } from '#ui/tell/compactNumber';

interface RankRowProps {
  /** 0 for who is too far behind to have one. */
  rank: number;
  /**
   * Also the key into `lastRanks`, so a further kind needs a limit there.
   */
  kind: 'user' | 'channel';
  id: bigint;
  name: string;
  coins: bigint;
  /** The house that a room belongs to */
  house?: string | undefined;
  onTap?: () => void;
}

/** The last places that are counted: further behind is "20+". */
const lastRanks = { user: 20, channel: 10 };

function Place({ rank, kind }: Pick<RankRowProps, 'rank' | 'kind'>) {
  if (rank === 1 || rank === 2 || rank === 3) return <Picture name={`assets/channel/hours_rank_${rank}.webp`} class="size-7" />;
  // Rank 15 shows as 15 for a user but as "10+" for a channel. Rank 0 fails the lower bound and
  // gets the same text as one too far behind.
  return <bdi>{rank >= 1 && rank <= lastRanks[kind] ? rank : `${lastRanks[kind]}+`}</bdi>;
}

/** Somebody, or a room, in a ranking by coins. */
export function RankRow({ rank, kind, id, name, coins, house, onTap }: RankRowProps) {
  // Without `onTap` the button is disabled, and `disabled:opacity-100` keeps such a row from
  // looking faded.
  return (
    <button type="button" disabled={!onTap} class="pressable flex h-15 w-full items-center gap-3 px-4 disabled:opacity-100" onClick={onTap}>
      <b class="grid w-8 shrink-0 place-items-center text-sm">
        <Place rank={rank} kind={kind} />
      </b>
      <AvatarImage uid={id} url={avatarUrl(kind, id, '')} size={40} class={kind === 'user' ? 'rounded-full' : 'rounded-chip'} />
      <span class="flex min-w-0 flex-1 flex-col text-start text-sm">
        <bdi class="own-end truncate">{name}</bdi>
        {house && <bdi class="own-end truncate text-2xs text-gold">{house}</bdi>}
      </span>
      <b class="flex items-center gap-1 text-gold text-sm">
        <Picture name="assets/ladder_players/ic_gold_coin.webp" label={lookupMessage('channel_ranking_help_title')} class="size-4" />
        {formatCoins(coins)}
      </b>
    </button>
  );
}

export const NoRanks = ({ text }: { text?: string }) => (
  <EmptyStateView picture="assets/common/ic_ombrel_empty.webp" text={text ?? ''} class="flex-1" />
);

/**
 * `mt-auto` pushes the bar to the bottom only inside a flex column, and the padding keeps it above
 * the screen's safe area.
 */
export const OwnBar = ({ children }: { children: ComponentChildren }) => (
  <div class="mt-auto shrink-0 rounded-t-card bg-[#3B3020] pb-[env(safe-area-inset-bottom)]">{children}</div>
);
