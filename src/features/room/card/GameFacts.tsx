import { rankOfCard } from '#features/profile/gameCards/gameCard';
import { strengthOfCard } from '#features/profile/gameCards/tiles';
import { chosenTags } from '#features/teams/greeting';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';

const MOST = 4;

/** How somebody plays a game: rank, power, matches, lane … A rank with a sign of its own shows it. */
export function GameFacts({ game, class: className = '' }: { game: TagCollection | undefined; class?: string }) {
  const rank = game && rankOfCard(game);
  const told = (game?.sections ?? []).flatMap(({ id, localizedName: label }) => {
    const value = chosenTags(game, id).join('/');
    return value ? [{ value, label }] : [];
  });
  const isRanked = told[0]?.value === rank?.name;
  // What was counted says more of a player than what they like to play.
  const facts = [...told.slice(0, isRanked ? 1 : 0), ...(game ? strengthOfCard(game) : []), ...told.slice(isRanked ? 1 : 0)];
  if (!facts.length) return null;
  return (
    <dl
      aria-label={game?.localizedName}
      class={`flex justify-evenly gap-3 rounded-card-small bg-white/5 px-3 py-2 text-white ${className}`}
    >
      {facts.slice(0, MOST).map(({ value, label }) => (
        <div key={label} class="flex min-w-0 flex-col-reverse items-center">
          <dt class="max-w-full truncate text-2xs text-white/50">{label}</dt>
          <dd class="flex max-w-full items-center gap-1 font-semibold text-xs">
            {rank?.name === value && <Picture name={rank.picture} class="size-5 shrink-0" />}
            <span class="truncate">{value}</span>
          </dd>
        </div>
      ))}
    </dl>
  );
}
