import { Ability, type Tag } from '#proto/core/tags/tag_pb';
import type { Section, TagCollection } from '#proto/core/tags/tags_pb';

const isAllRoundTag = (tag: Tag): boolean => tag.config?.ability === Ability.ALL_ROUND;

/** A tag that stands for all the others puts them out of reach while it is chosen. */
export const isTagDisabled = (section: Section, tag: Tag): boolean =>
  !isAllRoundTag(tag) && (section.tagsSelectorInput?.tags.some((other) => other.selected && isAllRoundTag(other)) ?? false);

/** The section after a tap on one of its tags; nothing when no further tag may be chosen. */
export function toggleTag(section: Section, id: string): Section | undefined {
  const selector = section.tagsSelectorInput;
  const tapped = selector?.tags.find((tag) => tag.id === id);
  if (!selector || !tapped || isTagDisabled(section, tapped)) return section;
  const maxSelect = selector.config?.maxSelect ?? 0;
  const alone = isAllRoundTag(tapped) || maxSelect === 1;
  const isFull = selector.tags.filter((tag) => tag.selected).length >= maxSelect;
  if (!tapped.selected && !alone && isFull) return undefined;
  const tags = selector.tags.map((tag) => ({ ...tag, selected: tag === tapped ? !tag.selected : tag.selected && !alone }));
  return { ...section, tagsSelectorInput: { ...selector, tags } };
}

export const replaceSection = (collection: TagCollection, section: Section): TagCollection => ({
  ...collection,
  sections: collection.sections.map((other) => (other.id === section.id ? section : other)),
});
