import { pictureOfTag } from '#features/people/gamePictures';
import { comma } from '#l10n';
import type { MlbbRecordV2 } from '#proto/core/tags/mlbb_pb';
import { type Section, type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import type { PictureName } from '#ui/pictures/names';

const colours: Readonly<Record<string, string>> = {
  sausage_man: '#37646B',
  genshin: '#37646B',
  cod: '#181C3A',
  roblox: '#181C3A',
  among_us: '#181C3A',
  free_fire: '#6B4A2B',
  pokemon_unite: '#6B4A2B',
  brawl_stars: '#6B4A2B',
};
export const gameCardColour = (gameId: string): string => colours[gameId] ?? '#2560A8';

const ranksOf = (card: TagCollection | undefined) =>
  card?.sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.RANK)?.tagsSelectorInput?.tags;

/** The place of somebody's rank among those of the game, from 0; less for who hasn't told one. */
export const rankPlaceOf = (card: TagCollection | undefined): number => ranksOf(card)?.findIndex(({ selected }) => selected) ?? -2;

/** A rank with its own picture, where the game has pictures of ranks */
export function rankOfCard(card: TagCollection): { name: string; picture: PictureName } | undefined {
  const ranks = ranksOf(card);
  if (!ranks) return undefined;
  const rank = ranks.find(({ selected }) => selected);
  const section = card.sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.RANK)!;
  return { name: rank?.localizedName ?? '', picture: (rank && pictureOfTag(card.id, section, rank)) ?? 'assets/my/img_gamecard_rank.webp' };
}

/** What else somebody says of how they play: "Favorite lane: Mid lane". */
export const fieldsOfCard = ({ sections }: TagCollection, without: readonly WellKnownType[] = []): { label: string; value: string }[] =>
  sections.flatMap(({ wellKnownType, config, localizedName: label, tagsSelectorInput }) => {
    if (wellKnownType === WellKnownType.RANK || without.includes(wellKnownType) || !config?.displayInCard) return [];
    const value = tagsSelectorInput?.tags.flatMap((tag) => (tag.selected ? tag.localizedName : [])).join(comma());
    return value ? { label, value } : [];
  });

/** Where somebody plays and as what, with the game's own signs for it */
export function positionsOfCard(
  { id: game, sections }: TagCollection,
  { types = [WellKnownType.LANE, WellKnownType.ROLE], onDark: white = true } = {},
): { name: string; picture?: PictureName }[] {
  return sections
    .filter(({ wellKnownType }) => types.includes(wellKnownType))
    .flatMap((section) =>
      (section.tagsSelectorInput?.tags ?? [])
        .filter(({ selected }) => selected)
        .map((tag) => ({ name: tag.shortLocalizedName || tag.localizedName, picture: pictureOfTag(game, section, tag, { white }) })),
    );
}

/** Of several games that two people play, the first of these tells most. */
const telling = [
  'mobile_legends',
  'egg',
  'stumble_guys',
  'free_fire',
  'roblox',
  'pubg',
  'sausage_man',
  'pokemon_unite',
  'among_us',
  'lol',
  'cod',
  'genshin',
  'brawl_stars',
];

/** Somebody's cards for the games that both play come first. */
export function sharedFirst(cards: readonly TagCollection[], mine: readonly TagCollection[] = []): readonly TagCollection[] {
  const last = telling.length;
  const placeOf = ({ id }: TagCollection) =>
    !mine.some((own) => own.id === id) ? last + 1 : telling.includes(id) ? telling.indexOf(id) : last;
  return cards.toSorted((a, b) => placeOf(a) - placeOf(b));
}

/** What somebody has reached in the game: power, matches, best moments. */
export const recordOfCard = (card: TagCollection | undefined): MlbbRecordV2 | undefined =>
  card?.sections.find(({ mlbbRecordV2 }) => mlbbRecordV2)?.mlbbRecordV2;

/** How others find somebody in the game: by a number, or by a name. Not every game is asked for it. */
export const identityOfCard = ({ sections }: TagCollection): Section | undefined =>
  sections.find(({ id, wellKnownType }) => wellKnownType === WellKnownType.GAME_ID || id === 'game_nickname');
export const gameIdOfCard = (card: TagCollection): string | undefined => identityOfCard(card)?.textInput?.value;

/** What somebody has chosen to say there, in their words: "Mythic", "Mid lane". Of all questions, or of one. */
export const chosenTags = (card: TagCollection | undefined, sectionId?: string): string[] =>
  (card?.sections ?? [])
    .filter(({ id }) => !sectionId || id === sectionId)
    .flatMap(({ tagsSelectorInput }) => tagsSelectorInput?.tags ?? [])
    .flatMap(({ selected, localizedName }) => (selected ? localizedName : []));
