/*
 * Translates a customer's wishes between the packed request kept in quick_order and what people
 * read. selectorIn lists the choices, wishesOf decodes a stored row, and wishesIn matches the
 * decoded wishes against those choices to word them for a given reader. usualWishes builds on this
 * to suggest wishes, from the last order or else from the person's game card.
 */
import { fromBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { Gender } from '#proto/core/enums_pb';
import {
  CreateFlashOrderReqSchema,
  FlashOrderSelectorGender,
  FlashOrderSelectorGroupTagType,
  type MatchingFlashOrderMetadataSchema,
} from '#proto/gameaccompany/flashorder/flashorder_pb';
import type { Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { withChosen } from '#server/profile/chosenTags';
import { heroes } from '#server/profile/heroes';
import { collections } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';

/** The game for which one finds somebody at once */
export const GAME = 'mobile_legends';

export interface QuickOrderRow {
  id: bigint;
  /**
   * The customer; those who offer are kept in quick_offer.
   */
  uid: bigint;
  /** CreateFlashOrderReq */
  wishes: Uint8Array;
  /** FlashOrderMatchStatus */
  state: bigint;
  /**
   * Milliseconds since the epoch, which the matching time is counted from.
   */
  created_at: bigint;
}

/**
 * The first entry must stay the unlimited one: wishesIn falls back to it when an order names no
 * gender.
 */
const genders = [
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_UNLIMITED, 'Everyone'],
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL, 'Women'],
  [FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_BOY, 'Men'],
] as const;
const wishTypes = [
  [FlashOrderSelectorGroupTagType.FLASH_ORDER_SELECTOR_GROUP_TAG_TYPE_UNLIMITED, 'Anything goes'],
  [FlashOrderSelectorGroupTagType.FLASH_ORDER_SELECTOR_GROUP_TAG_TYPE_MUST_WIN, 'Plays to win'],
  [FlashOrderSelectorGroupTagType.FLASH_ORDER_SELECTOR_GROUP_TAG_TYPE_GOOD_VOICE, 'Nice voice'],
] as const;

/** All that one can wish for */
export const selectorIn = (language: string) => {
  const text = (name: string) => ({ locale: language, value: named(name, language) });
  // Each gender gets the same list of tags, so a wish means the same in whichever group it was
  // chosen.
  return {
    groups: genders.map(([gender, name]) => ({
      gender: { gender, genderName: text(name) },
      tags: wishTypes.map(([type, wish]) => ({ id: String(type), type, name: text(wish) })),
    })),
    heroes: { heroes: heroes.map(({ role, name }) => ({ id: name.toLowerCase(), name: { value: name }, groupName: [text(role)] })) },
  };
};

/**
 * Decodes anew at each call; gender, game type and room exist only inside these bytes.
 */
export const wishesOf = ({ wishes }: Pick<QuickOrderRow, 'wishes'>) => fromBinary(CreateFlashOrderReqSchema, wishes);

/** Of which `Gender` the companions should be; 0 when it doesn't matter */
export function genderWanted(order: Pick<QuickOrderRow, 'wishes'>): Gender {
  // The selector has an enum of its own, so its values are mapped and not cast. A missing gender
  // ends as undefined, like the unlimited choice, and createFlashOrder's query then doesn't
  // filter.
  const wanted = wishesOf(order).gender?.gender;
  if (wanted === FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL) return Gender.FEMALE;
  return wanted === FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_BOY ? Gender.MALE : Gender.GENDER_UNDEFINED;
}

/** What somebody wished for, in the words of who reads it. */
export function wishesIn(row: QuickOrderRow, language: string) {
  const { gender, tags, mlbbTags, lanes, heroes: wanted, remark } = wishesOf(row);
  const { groups } = selectorIn(language);
  const group = groups.find((one) => one.gender.gender === gender?.gender) ?? groups[0]!;
  // With nothing chosen, this gives the game's whole set of tags in the reader's language, from
  // which ownTags picks.
  const { sections = [] } = withChosen(collections.find(({ id }) => id === GAME)!, {}, language);
  // Only the ids of the stored tags count; the wording comes from the collection. With a, b and c
  // in a section and b and x chosen, just b is returned. A wish that was never given stays
  // undefined and doesn't become an empty list.
  const ownTags = (section: string, chosen: { tags: readonly { id: string }[] } | undefined) => {
    const all = sections.find(({ id }) => id === section)?.tagsSelectorInput?.tags ?? [];
    return chosen && { tags: all.filter((tag) => chosen.tags.some(({ id }) => id === tag.id)) };
  };
  return {
    gender: group.gender,
    tags: group.tags.filter(({ type }) => tags.some((tag) => tag.type === type)),
    mlbbTags: ownTags('rank', mlbbTags),
    lanes: ownTags('lane', lanes),
    heroes: wanted,
    remark,
  };
}

/** What somebody wished for last; at first, the rank and lanes on their own game card. */
export function usualWishes(service: Service, uid: bigint, language: string): MessageInitShape<typeof MatchingFlashOrderMetadataSchema> {
  // Takes the latest order in whatever state, so cancelled and expired ones are remembered too.
  const last = service.database.get<QuickOrderRow>('SELECT * FROM quick_order WHERE uid = ? ORDER BY id DESC LIMIT 1', [uid]);
  if (last) return wishesIn(last, language);
  const sections = tagCollectionsOf(service, uid, language).gameTags.find(({ id }) => id === GAME)?.sections ?? [];
  // A missing card or section gives an empty list, so somebody new simply starts without wishes.
  const chosen = (id: string) => ({
    tags: sections.find((section) => section.id === id)?.tagsSelectorInput?.tags?.filter(({ selected }) => selected) ?? [],
  });
  return { mlbbTags: chosen('rank'), lanes: chosen('lane') };
}
