import { chosenTags } from '#features/teams/greeting';
import type { TagCollection } from '#proto/core/tags/tags_pb';
import type { Room } from '../room';

const MOST = 4;

/** How somebody plays the game that the room is for: rank, lane … */
export function GameFacts({ room, games }: { room: Room; games: readonly TagCollection[] }) {
  const game = games.find(({ id }) => id === room.info.more.value?.tagCollectionId);
  const facts = (game?.sections ?? []).flatMap(({ id, localizedName }) => {
    const value = chosenTags(game, id).join('/');
    return value ? [{ id, value, localizedName }] : [];
  });
  if (!game || !facts.length) return null;
  return (
    <dl aria-label={game.localizedName} class="flex w-full justify-evenly gap-2 rounded-card-small bg-white/5 px-2 py-3">
      {facts.slice(0, MOST).map(({ id, value, localizedName }) => (
        <div key={id} class="flex min-w-0 flex-col-reverse items-center">
          <dt class="max-w-full truncate text-2xs text-white/50">{localizedName}</dt>
          <dd class="max-w-full truncate font-semibold text-sm">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
