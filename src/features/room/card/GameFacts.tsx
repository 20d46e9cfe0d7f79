import { chosenTags } from '#features/teams/greeting';
import type { TagCollection } from '#proto/core/tags/tags_pb';

const MOST = 4;

/** How somebody plays a game: rank, lane … */
export function GameFacts({ game, class: className = '' }: { game: TagCollection | undefined; class?: string }) {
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
          <dd class="max-w-full truncate font-semibold text-xs">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
