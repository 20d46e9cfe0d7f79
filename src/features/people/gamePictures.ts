import { Ability, type Tag } from '#proto/core/tags/tag_pb';
import { type Section, WellKnownType } from '#proto/core/tags/tags_pb';
import { addDrawing, hasPicture } from '#ui/pictures/drawings';
import type { PictureName } from '#ui/pictures/names';

type Kind = 'icon' | 'bg_game_edit' | 'bg_game_id_guide' | 'reg_game' | 'game_user_profile';

/** A picture of a game that the service has, also for games that are newer than this app. */
export const gamePictureUrl = (gameId: string, kind: Kind): string => `/usertags/${gameId}/${kind}.png`;

function pictureOf(name: string): PictureName | undefined {
  const picture = `assets/tag/${name}.webp`;
  return hasPicture(picture) ? picture : undefined;
}

/** What only the service has a picture of is drawn like all that comes with the app. */
function pictureAt(address: string): PictureName | undefined {
  if (!address) return undefined;
  if (!hasPicture(address)) addDrawing(address, { address, width: 24, height: 24 });
  return hasPicture(address) ? address : undefined;
}

export const pictureOfGame = (gameId: string): PictureName | undefined => pictureOf(gameId) ?? pictureAt(gamePictureUrl(gameId, 'icon'));

/** A hero whom only a number names */
export const pictureOfHero = (heroId: number): PictureName | undefined => pictureAt(`/usertags/mobile_legends/hero/${heroId}.png`);

/** The game's own sign for a rank, a lane or a role, else the one that the service tells; white ones are for dark grounds. */
export function pictureOfTag(gameId: string, section: Section, tag: Tag, { white = false } = {}): PictureName | undefined {
  const { id, wellKnownType, tagsSelectorInput } = section;
  if (wellKnownType === WellKnownType.RANK) {
    const place = tagsSelectorInput?.tags.findIndex((one) => one.id === tag.id) ?? -1;
    return pictureOf(`${gameId}_rank_${place + 1}`) ?? pictureAt(tag.icon);
  }
  const word = tag.config?.ability === Ability.ALL_ROUND ? 'almighty' : tag.id.replace(`${id}_`, '').split('_')[0];
  return pictureOf(`${gameId}_${id}_${word}${white ? '_white' : ''}`) ?? pictureAt(tag.icon);
}
