import { Ability, type Tag } from '#proto/core/tags/tag_pb';
import { type Section, WellKnownType } from '#proto/core/tags/tags_pb';
import { addDrawing, hasPicture } from '#ui/pictures/drawings';
import type { PictureName } from '#ui/pictures/names';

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

/** The sign of a game, where the app has one. */
export const pictureOfGame = pictureOf;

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
