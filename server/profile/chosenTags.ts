/*
 * Holds the rules for answers to a collection's questions and draws the collection for the app. On
 * the way in, `allowed` reduces what was sent to what may be stored; on the way out, `withChosen`
 * marks the chosen tags and puts texts into the reader's language. Both use the same tag ids and
 * the same reckoning of order, so what is shown agrees with what was kept. Nothing here reads or
 * writes the database.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Ability } from '#proto/core/tags/tag_pb';
import type { SectionSchema, TagCollectionSchema } from '#proto/core/tags/tags_pb';
import { named } from '#server/configuration/names';
import { type Collection, gamePictureUrl, isNamedByGame, type Question, tagId, WISH } from './tagCollections';

/**
 * The tag that stands for all of them comes last, and is chosen and counted like the others.
 */
const tagsOf = ({ tags = [], all }: Question) => [...tags, ...(all ? [all] : [])];

const LONGEST_ANSWER = 20;

/** Which tags somebody chose, or what they wrote, by the question. */
export type Chosen = Readonly<Record<string, readonly string[]>>;

/** In which order the tags about somebody are told: theirs, and then those that have no place in it. */
function orderOf({ mostInOrder }: Collection, { order = [], ...chosen }: Chosen): string[] {
  // Answers to the wish question don't describe the person, so they take no place in the order.
  const own = Object.entries(chosen).flatMap(([question, ids]) => (question === WISH ? [] : ids));
  // With order [b, x, a], own tags [a, b, c] and two places, `x` falls out as not chosen, the set
  // gives [b, a, c], and [b, a] remains. Without `mostInOrder` nothing is cut.
  return [...new Set([...order.filter((id) => own.includes(id)), ...own])].slice(0, mostInOrder);
}

/** What of a choice can be kept: known tags, not too many, and short answers. */
export function allowed(collection: Collection, chosen: Chosen): Chosen {
  const kept = allowedAnswers(collection, chosen);
  if (!collection.mostInOrder) return kept;
  // Reckoned from the kept answers, so that an unknown tag can't use up a place.
  const order = orderOf(collection, { ...kept, order: chosen.order ?? [] });
  // The limit holds across all questions together: a tag that found no place in the order is also
  // taken from its question. Wishes are exempt.
  const inOrder = Object.entries(kept).map(([question, ids]) => [
    question,
    question === WISH ? ids : ids.filter((id) => order.includes(id)),
  ]);
  return { ...Object.fromEntries(inOrder), order };
}

const allowedAnswers = ({ questions }: Collection, chosen: Chosen): Chosen =>
  Object.fromEntries(
    questions.map((question) => {
      // A question without tags is answered in writing: one text, trimmed before it is cut, so
      // that blanks at the start don't count.
      if (!question.tags) return [question.id, (chosen[question.id] ?? []).map((text) => text.trim().slice(0, LONGEST_ANSWER)).slice(0, 1)];
      const known = tagsOf(question).map((tag) => tagId(question, tag));
      // Walking through the known tags drops unknown ids and repeats. It also means that the
      // collection's order decides who stays: [c, a] sent with room for one keeps `a`.
      return [question.id, known.filter((id) => chosen[question.id]?.includes(id)).slice(0, question.most ?? 1)];
    }),
  );

/** A collection as the app shows it in somebody's language, with the tags that a person chose, and what else is told of them. */
export function withChosen(
  collection: Collection,
  chosen: Chosen = {},
  language = 'en',
  more: MessageInitShape<typeof SectionSchema>[] = [],
): MessageInitShape<typeof TagCollectionSchema> {
  const { type, id, name, tabId, questions, mostInOrder } = collection;
  // Translates first and fills the places afterwards, so the names in braces must survive in each
  // translation. With 6 and 15, "{least} to {most} letters" becomes "6 to 15 letters".
  const text = (english: string, values: Readonly<Record<string, string>> = {}) =>
    Object.entries(values).reduce((done, [key, value]) => done.replace(`{${key}}`, value), named(english, language));
  const sectionOf = (question: Question): MessageInitShape<typeof SectionSchema> => {
    const { title, kind, all, needed = false, late = false, most = 1 } = question;
    const about = { id: question.id, localizedName: text(title), wellKnownType: kind };
    if (!question.tags) {
      // A least length of 0 leads to the "Up to" hint, since a range from zero would read oddly.
      const { least, most: longest } = question.letters ?? { least: 0, most: LONGEST_ANSWER };
      const textInput = { value: chosen[question.id]?.[0], config: { minLength: least, maxLength: longest } };
      return {
        ...about,
        textInput,
        config: { displayInCard: true },
        localizedHint: least
          ? text('{least} to {most} letters', { least: `${least}`, most: `${longest}` })
          : text('Up to {count} letters', { count: `${longest}` }),
      };
    }
    return {
      ...about,
      config: { required: needed, displayInSignUp: !late, displayInCard: true, selectDisplay: true },
      localizedHint: text('Choose {count} at most', { count: `${most}` }),
      localizableRequiredToast: { defaultValue: text('Please choose: {title}', { title: text(title) }) },
      tagsSelectorInput: {
        config: { minSelect: needed ? 1 : 0, maxSelect: most },
        tags: tagsOf(question).map((tag) => ({
          id: tagId(question, tag),
          localizedName: isNamedByGame(kind) ? tag : text(tag),
          icon: isNamedByGame(kind) ? gamePictureUrl(id, tagId(question, tag)) : '',
          selected: chosen[question.id]?.includes(tagId(question, tag)) ?? false,
          config: { ability: tag === all ? Ability.ALL_ROUND : Ability.ABILITY_UNDEFINED },
        })),
      },
    };
  };
  const shown = { type, id, localizedName: text(name), tabId, sections: [...questions.map(sectionOf), ...more] };
  // The limit and the sorted tags are sent only for collections that have such an order.
  if (!mostInOrder) return shown;
  const sortedPersonalityTags = orderOf(collection, chosen);
  return {
    ...shown,
    config: { totalMaxSelect: mostInOrder },
    details: { details: { case: 'personalityTagDetails', value: { sortedPersonalityTags } } },
  };
}
