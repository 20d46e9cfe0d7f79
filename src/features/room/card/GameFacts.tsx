import { rankOfCard } from '#features/profile/gameCards/gameCard';
import { chosenTags } from '#features/teams/greeting';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import { Picture } from '#ui/pictures/Picture';

const MOST = 4;

/** How somebody plays a game: rank, lane … A rank with a sign of its own shows it. */
export function GameFacts({ game, class: className = '' }: { game: TagCollection | undefined; class?: string }) {
  const rank = game && rankOfCard(game);
  const facts = (game?.sections ?? []).flatMap(({ id, localizedName }) => {
    const value = chosenTags(game, id).join('/');
    return value ? [{ id, value, localizedName }] : [];
  });
  if (!facts.length) return null;
  return (
    <dl
      aria-label={game?.localizedName}
      class={`flex justify-evenly gap-3 rounded-card-small bg-white/5 px-3 py-2 text-white ${className}`}
    >
      {facts.slice(0, MOST).map(({ id, value, localizedName }) => (
        <div key={id} class="flex min-w-0 flex-col-reverse items-center">
          <dt class="max-w-full truncate text-2xs text-white/50">{localizedName}</dt>
          <dd class="flex max-w-full items-center gap-1 font-semibold text-xs">
            {rank?.name === value && <Picture name={rank.picture} class="size-5 shrink-0" />}
            <span class="truncate">{value}</span>
          </dd>
        </div>
      ))}
    </dl>
  );
}
