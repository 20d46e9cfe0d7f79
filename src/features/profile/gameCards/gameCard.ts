import { type TagCollection, WellKnownType } from '#proto/core/tags/tags_pb';
import { hasPicture } from '#ui/pictures/drawings';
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
export const gameCardColour = (gameId: string): string => colours[gameId] ?? '#286BBA';

/** A rank with its own picture, where the game has pictures of ranks */
export function rankOfCard({ id, sections }: TagCollection): { name: string; picture: PictureName } | undefined {
  const ranks = sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.RANK)?.tagsSelectorInput?.tags;
  if (!ranks) return undefined;
  const place = ranks.findIndex(({ selected }) => selected);
  const picture = `assets/tag/${id}_rank_${place + 1}.webp`;
  return { name: ranks[place]?.localizedName ?? '', picture: hasPicture(picture) ? picture : 'assets/my/img_gamecard_rank.webp' };
}

/** What else somebody says of how they play: "Favourite lane: Mid lane". */
export const fieldsOfCard = ({ sections }: TagCollection): { label: string; value: string }[] =>
  sections.flatMap(({ wellKnownType, config, localizedName: label, tagsSelectorInput }) => {
    if (wellKnownType === WellKnownType.RANK || !config?.displayInCard) return [];
    const value = tagsSelectorInput?.tags.flatMap((tag) => (tag.selected ? tag.localizedName : [])).join(', ');
    return value ? { label, value } : [];
  });

/** The name or number that somebody has in the game; nothing where the game is not asked for it. */
export const gameIdOfCard = ({ sections }: TagCollection): string | undefined =>
  sections.find(({ wellKnownType }) => wellKnownType === WellKnownType.GAME_ID)?.textInput?.value;
