import { lookupMessage } from '#l10n';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';
import { rankOfCard, recordOfCard } from './gameCard';
import { rankIn } from './ranks';

/** How well somebody plays a game, if they have told; golden once their own screen has shown it. */
export function RankBadge({ gameId, uid }: { gameId: string; uid: bigint }) {
  const known = rankIn(gameId, uid).value;
  const rank = known && rankOfCard(known.card);
  if (!rank?.name) return null;
  return (
    <span
      class={`flex min-h-4.5 w-fit items-center gap-0.5 rounded-full ps-1 pe-1.5 font-semibold text-2xs ${known?.isProven ? 'bg-linear-to-r from-[#FFC063] to-[#FFE6AA] text-deep' : 'bg-ink/5'}`}
    >
      <Picture name={rank.picture} class="size-3" />
      {rank.name}
    </span>
  );
}

/** "Power: 2578", for who has one */
export function PowerBadge({ card }: { card: TagCollection | undefined }) {
  const power = recordOfCard(card)?.power;
  if (!power) return null;
  return (
    <span class="flex min-h-4.5 w-fit items-center rounded-full bg-ink/5 px-1.5 font-semibold text-2xs">
      {lookupMessage('mlbb_tag_power')}: {power}
    </span>
  );
}
