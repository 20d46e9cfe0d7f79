/*
 * Turns the tags somebody chose for a game, and the strength worked out from their game card, into
 * a short list of values with labels. Ranks are moved to the front, strength follows, and the
 * remaining choices come last before the list is cut. Nothing is drawn without a game or without a
 * single fact.
 */
import { openPage } from '#core/pages';
import { pictureOfTag } from '#features/people/gamePictures';
import { recordOfCard } from '#features/profile/gameCards/gameCard';
import { isIdentified, strengthOfCard } from '#features/profile/gameCards/tiles';
import { lookupMessage } from '#l10n';
import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

/**
 * The cut comes after the ordering: with one rank, two strengths and three other choices, the
 * rank, both strengths and the first of the others are shown.
 */
const MOST = 4;

interface Fact {
  value: string;
  label: string;
  isRank?: boolean;
  /**
   * toldIn never sets this, so a fact that opens the guide has to come from strengthOfCard.
   */
  isPower?: boolean;
  /** The game's own, for ranks, lanes and roles */
  signs?: readonly PictureName[];
}

function toldIn({ id, sections }: TagCollection): Fact[] {
  return sections.flatMap((section) => {
    const chosen = section.tagsSelectorInput?.tags.filter(({ selected }) => selected) ?? [];
    // A section where nothing was selected gives an empty array, which flatMap drops, so no label
    // stands there without a value.
    if (!chosen.length) return [];
    const isRank = section.wellKnownType === WellKnownType.RANK;
    const own = chosen.flatMap((tag) => pictureOfTag(id, section, tag, { white: true }) ?? []);
    // A rank without a picture of its own gets the general one; other choices simply go without
    // signs.
    const signs: PictureName[] = isRank && !own.length ? ['assets/my/img_gamecard_rank.webp'] : own;
    // Several choices share one fact: 'Mid' and 'Top' become 'Mid/Top' under the section's name.
    return { value: chosen.map(({ localizedName }) => localizedName).join('/'), label: section.localizedName, isRank, signs };
  });
}

/** How somebody plays a game: rank, power, matches, lane … The rank is golden once it is proven; power leads to having one's own read. */
export function GameFacts({ game, class: className = '' }: { game: TagCollection | undefined; class?: string }) {
  if (!game) return null;
  const told = toldIn(game);
  // What was counted says more of a player than what they like to play.
  const facts: Fact[] = [...told.filter(({ isRank }) => isRank), ...strengthOfCard(game), ...told.filter(({ isRank }) => !isRank)];
  if (!facts.length) return null;
  const isProven = isIdentified(recordOfCard(game));
  return (
    <dl aria-label={game.localizedName} class={`flex justify-evenly gap-3 rounded-card-small bg-white/5 px-3 py-2 text-white ${className}`}>
      {facts.slice(0, MOST).map(({ value, label, isRank, isPower, signs }) => (
        <div key={label} class="flex min-w-0 flex-col-reverse items-center">
          <dt class="max-w-full truncate text-2xs text-white/80">{label}</dt>
          <dd class={`flex max-w-full items-center gap-1 font-semibold text-xs ${isRank && isProven ? 'text-gold' : ''}`}>
            {signs?.map((sign) => (
              <Picture key={sign} name={sign} class="size-5 shrink-0" />
            ))}
            {isPower ? (
              <TapGuard
                label={`${value}, ${lookupMessage('game_orc_power_ugc_title')}`}
                class="touch-target flex items-center gap-0.5"
                onTap={() => openPage('gameORCGuide', { source: 'check_power' })}
              >
                {value}
                <Picture name="assets/my/game_orc_power_ugc_arrows.webp" class="size-3" />
              </TapGuard>
            ) : (
              <span class="truncate">{value}</span>
            )}
          </dd>
        </div>
      ))}
    </dl>
  );
}
