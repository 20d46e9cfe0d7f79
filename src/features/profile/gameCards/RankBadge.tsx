import { Picture } from '#ui/pictures/Picture';
import { rankOfCard } from './gameCard';
import { rankIn } from './ranks';

/** How well somebody plays a game, if they have told. */
export function RankBadge({ gameId, uid }: { gameId: string; uid: bigint }) {
  const card = rankIn(gameId, uid).value;
  const rank = card && rankOfCard(card);
  if (!rank?.name) return null;
  return (
    <span class="flex min-h-4.5 w-fit items-center gap-0.5 rounded-full bg-ink/5 ps-1 pe-1.5 font-semibold text-2xs">
      <Picture name={rank.picture} class="size-3" />
      {rank.name}
    </span>
  );
}
