/*
 * Reads and edits a person's collection of personality tags. Selection and order are stored apart:
 * each tag says whether it is selected, and the collection's details list the ids in order. The
 * reading functions join the two and keep the wish separate. The editor holds the collection in a
 * signal, replaces it with a changed copy at each step, and sends it whole on saving.
 */
import { create } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { refreshMyProfile } from '#features/account';
import { replaceSection } from '#features/account/tags/selection';
import type { Tag } from '#proto/core/tags/tag_pb';
import { DetailsSchema, type Section, type TagCollection } from '#proto/core/tags/tags_pb';
import { Profile } from '#proto/profile/profile_pb';

/** Whom somebody wants to meet: it stands among their tags, and is none. */
const WISH = 'want_to_find';
/**
 * Stands in when the service gives no total limit, or gives 0.
 */
const MOST = 10;

const tagsOf = (section: Section | undefined): readonly Tag[] => section?.tagsSelectorInput?.tags ?? [];
/**
 * Details of another kind, or none, count as an empty order.
 */
const orderOf = ({ details }: TagCollection): readonly string[] =>
  details?.details.case === 'personalityTagDetails' ? details.details.value.sortedPersonalityTags : [];
const wishOf = ({ sections }: TagCollection) => sections.find(({ id }) => id === WISH);

/** What somebody tells about themselves, in their order. */
export function tagsInOrder(collection: TagCollection | undefined): Tag[] {
  if (!collection) return [];
  const tags = collection.sections.filter(({ id }) => id !== WISH).flatMap(tagsOf);
  // The order list leads: an id whose tag is missing or no longer selected is skipped. With the
  // order c, a, b and only a and c selected, the result is c, a. A selected tag that the list
  // doesn't name is not returned either.
  return orderOf(collection).flatMap((id) => tags.find((tag) => tag.id === id && tag.selected) ?? []);
}

export const wishIn = (collection: TagCollection | undefined): Tag | undefined =>
  collection && tagsOf(wishOf(collection)).find(({ selected }) => selected);

export interface TagMatch {
  readonly tag: Tag;
  /** The viewer has said the same. */
  readonly shared: boolean;
}

/** Somebody's tags as another sees them: what both say comes first. */
export function commonTags(mine: TagCollection | undefined, theirs: TagCollection | undefined): TagMatch[] {
  const own = new Set(tagsInOrder(mine).map(({ id }) => id));
  const matches = tagsInOrder(theirs).map((tag) => ({ tag, shared: own.has(tag.id) }));
  // Filtering twice keeps the owner's order within both groups.
  return [...matches.filter(({ shared }) => shared), ...matches.filter(({ shared }) => !shared)];
}

/** The signed-in person's tags while they choose among them. */
export function createTagEditor(loaded: TagCollection) {
  const collection = signal(loaded);
  const chosen = computed(() => tagsInOrder(collection.value));
  const max = loaded.config?.totalMaxSelect || MOST;

  // Writes selection and order in a single assignment, so nobody who reads the signal sees one
  // without the other. The caller passes from when the selection has changed too.
  const setOrder = (order: readonly string[], from = collection.peek()) => {
    const details = create(DetailsSchema, { details: { case: 'personalityTagDetails', value: { sortedPersonalityTags: [...order] } } });
    collection.value = { ...from, details };
  };
  // Returns a changed copy and writes nothing; the signal is set by the callers. Other sections
  // are passed on through replaceSection.
  const select = (section: Section, isSelected: (tag: Tag) => boolean) =>
    replaceSection(collection.peek(), {
      ...section,
      tagsSelectorInput: { ...section.tagsSelectorInput!, tags: tagsOf(section).map((tag) => ({ ...tag, selected: isSelected(tag) })) },
    });

  /** Chooses a tag, as the last one, or drops it. False when there are too many already. */
  function toggle(id: string): boolean {
    // The id must belong to one of the sections, or there is nothing to work with below.
    const section = collection.peek().sections.find((one) => tagsOf(one).some((tag) => tag.id === id))!;
    const order = chosen.peek().map((tag) => tag.id);
    const isChosen = order.includes(id);
    const most = section.tagsSelectorInput?.config?.maxSelect || max;
    // The limits apply to adding, so a tag can be dropped even when they are reached. With a
    // section limit of 3, a fourth tag of that section is refused although the total of 10 still
    // has room.
    if (!isChosen && (order.length >= max || tagsOf(section).filter(({ selected }) => selected).length >= most)) return false;
    const next = select(section, (tag) => (tag.id === id ? !isChosen : tag.selected));
    setOrder(isChosen ? order.filter((other) => other !== id) : [...order, id], next);
    return true;
  }

  function move(from: number, to: number) {
    const order = chosen.peek().map(({ id }) => id);
    // The inner splice runs first and takes the tag out; the outer one puts it in at its final
    // position. For a, b, c, d, a move from 3 to 0 gives d, a, b, c.
    order.splice(to, 0, ...order.splice(from, 1));
    setOrder(order);
  }

  function wish(id: string) {
    // Selecting by equality clears the former wish in the same step, so one remains. The order
    // list is left alone, since wishes aren't part of it.
    collection.value = select(wishOf(collection.peek())!, (tag) => tag.id === id);
  }

  async function save() {
    await unaryCall(Profile.method.operateTags, { operation: { case: 'updateTags', value: { tags: collection.peek() } } });
    // Comes after the update, so that the shared profile is fetched with the new tags in it.
    await refreshMyProfile();
  }

  return {
    max,
    chosen,
    sections: computed(() => collection.value.sections.filter(({ id }) => id !== WISH)),
    wishes: computed(() => wishOf(collection.value)),
    hasChanges: computed(() => collection.value !== loaded),
    toggle,
    move,
    wish,
    save,
  };
}

export type TagEditor = ReturnType<typeof createTagEditor>;
