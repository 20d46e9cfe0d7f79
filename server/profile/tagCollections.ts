import type { MessageInitShape } from '@bufbuild/protobuf';
import { TagCollectionType } from '#proto/core/enums_pb';
import { Ability } from '#proto/core/tags/tag_pb';
import { type SectionSchema, type TagCollectionSchema, WellKnownType } from '#proto/core/tags/tags_pb';
import { named } from '#server/configuration/names';
import { heroes } from './heroes';

/** Something that people tell about themselves by choosing among tags, or in a few letters where there are none. */
interface Question {
  id: string;
  title: string;
  tags?: readonly string[];
  /** A tag that stands for all the others, so that it is chosen alone */
  all?: string;
  most?: number;
  needed?: boolean;
  /** New people are not asked it. */
  late?: boolean;
  kind?: WellKnownType;
  /** How many letters a written answer has */
  letters?: { least: number; most: number };
}

interface Collection {
  type: TagCollectionType;
  id: string;
  name: string;
  /** The category of rooms for this game */
  tabId?: number;
  /** So many tags in all, in an order of the person's own; wishes don't count. */
  mostInOrder?: number;
  questions: readonly Question[];
}

const dayTimes = ['Morning', 'Afternoon', 'Evening', 'Night'];
const rank = { id: 'rank', title: 'Rank', kind: WellKnownType.RANK, needed: true } as const;
const style: Question = { id: 'style', title: 'How do you play?', most: 2, tags: ['To win', 'For fun', 'To learn', 'To talk'] };
const gameId: Question = { id: 'game_id', title: 'ID', kind: WellKnownType.GAME_ID };
/** Where people find each other by name. */
const gameName: Question = { id: 'game_nickname', title: 'Nickname' };
const game = { type: TagCollectionType.GAME } as const;
/** What companions are hired for beside games: nobody tells anything of it on a profile. */
const service = { type: TagCollectionType.ACCOMPANY, questions: [] } as const;

/** What somebody wishes for tells nothing about what they are like. */
const WISH = 'want_to_find';

export const collections: readonly Collection[] = [
  {
    ...game,
    id: 'mobile_legends',
    name: 'Mobile Legends',
    tabId: 201,
    questions: [
      { ...rank, tags: ['Warrior', 'Elite', 'Master', 'Grandmaster', 'Epic', 'Legend', 'Mythic'] },
      {
        id: 'lane',
        title: 'Favorite lane',
        kind: WellKnownType.LANE,
        most: 2,
        tags: ['Gold lane', 'EXP lane', 'Mid lane', 'Jungle', 'Roam'],
        all: 'Any lane',
      },
      {
        id: 'role',
        title: 'Role',
        kind: WellKnownType.ROLE,
        most: 3,
        tags: ['Tank', 'Fighter', 'Assassin', 'Mage', 'Marksman', 'Support'],
      },
      {
        id: 'hero',
        title: 'Favorite heroes',
        kind: WellKnownType.COMMONLY_USED_HERO,
        most: 3,
        tags: heroes.map(({ name }) => name),
        late: true,
      },
      { id: 'playing_time', title: 'Time to play', kind: WellKnownType.PLAY_TIME, most: 4, tags: dayTimes, late: true },
      { ...gameId, letters: { least: 6, most: 16 } },
    ],
  },
  {
    ...game,
    id: 'free_fire',
    name: 'Free Fire',
    tabId: 202,
    questions: [{ ...rank, tags: ['Bronze', 'Silver', 'Gold', 'Platinum', 'Diamond', 'Heroic', 'Grandmaster'] }, style, gameId],
  },
  {
    ...game,
    id: 'pubg',
    name: 'PUBG',
    tabId: 203,
    questions: [
      { ...rank, tags: ['Bronze', 'Silver', 'Gold', 'Platinum', 'Diamond', 'Crown', 'Ace', 'Conqueror'] },
      { id: 'map', title: 'Favorite map', most: 2, tags: ['Erangel', 'Miramar', 'Sanhok', 'Vikendi'] },
      style,
      gameId,
    ],
  },
  { ...game, id: 'genshin', name: 'Genshin Impact', tabId: 207, questions: [style, gameId] },
  { ...game, id: 'among_us', name: 'Among Us', tabId: 205, questions: [style, gameName] },
  { ...game, id: 'stumble_guys', name: 'Stumble Guys', tabId: 206, questions: [] },
  { ...game, id: 'roblox', name: 'Roblox', tabId: 204, questions: [style, gameName] },
  { ...game, id: 'egg', name: 'Eggy Party', tabId: 208, questions: [style, gameName] },
  { ...service, id: 'chat', name: 'Heart to heart' },
  { ...service, id: 'lover', name: 'Sweet company' },
  {
    type: TagCollectionType.USER_OTHER,
    id: 'user_other',
    name: 'About you',
    questions: [
      {
        id: 'user_game_time',
        title: 'When do you play?',
        kind: WellKnownType.PLAY_TIME,
        most: 4,
        tags: dayTimes,
      },
    ],
  },
  {
    type: TagCollectionType.PERSONALITY,
    id: 'personality',
    name: 'Personality',
    mostInOrder: 10,
    questions: [
      {
        id: WISH,
        title: 'I want to meet',
        tags: ['People to talk to', 'People to play with', 'People to sing with', 'Somebody special'],
      },
      { id: 'character', title: 'I am', most: 3, tags: ['Calm', 'Funny', 'Curious', 'Shy', 'Loud', 'Patient', 'Night owl', 'Early bird'] },
      {
        id: 'interests',
        title: 'I like',
        most: 5,
        tags: ['Singing', 'Films', 'Football', 'Cooking', 'Anime', 'Travel', 'Books', 'Cats', 'Dogs'],
      },
    ],
  },
];

/** What companions can be hired for */
export const services = collections.filter(({ type }) => [TagCollectionType.GAME, TagCollectionType.ACCOMPANY].includes(type));
export const isPlayed = (collection: string): boolean =>
  collections.some(({ id, type }) => id === collection && type === TagCollectionType.GAME);
export const serviceName = (collection: string, language: string): string =>
  named(services.find(({ id }) => id === collection)?.name ?? collection, language);

/** The game that people tell of themselves in rooms of this category, if it is for one. */
export const gameOf = (room: { tab_id: bigint }): string | undefined =>
  collections.find(({ tabId }) => tabId !== undefined && BigInt(tabId) === room.tab_id)?.id;

/** "Gold lane" of the question "lane" is "lane_gold_lane". */
export const tagId = (question: Pick<Question, 'id'>, tag: string): string => `${question.id}_${tag.toLowerCase().replace(/\W+/g, '_')}`;
/** Ranks and heroes are called everywhere what the game calls them, and have signs of their own. */
export const isNamedByGame = (kind: WellKnownType | undefined) => kind === WellKnownType.RANK || kind === WellKnownType.COMMONLY_USED_HERO;

/** Where a picture of a game is: "icon", or the sign of a rank. `gamePictures.ts` draws them. */
export const gamePictureUrl = (game: string, name: string): string => `${gamePicturesPath}${game}/${name}.png`;
export const gamePicturesPath = '/usertags/';

/** Whoever is looked for by a tag may also have chosen the one that stands for all: who plays any lane plays this one, too. */
export function fitting(collection: string, question: string, tags: readonly string[]): readonly string[] {
  const asked = collections.find(({ id }) => id === collection)?.questions.find(({ id }) => id === question);
  return asked?.all ? [...tags, tagId(asked, asked.all)] : tags;
}

const tagsOf = ({ tags = [], all }: Question) => [...tags, ...(all ? [all] : [])];

const LONGEST_ANSWER = 20;

/** Which tags somebody chose, or what they wrote, by the question. */
export type Chosen = Readonly<Record<string, readonly string[]>>;

/** In which order the tags about somebody are told: theirs, and then those that have no place in it. */
function orderOf({ mostInOrder }: Collection, { order = [], ...chosen }: Chosen): string[] {
  const own = Object.entries(chosen).flatMap(([question, ids]) => (question === WISH ? [] : ids));
  return [...new Set([...order.filter((id) => own.includes(id)), ...own])].slice(0, mostInOrder);
}

/** What of a choice can be kept: known tags, not too many, and short answers. */
export function allowed(collection: Collection, chosen: Chosen): Chosen {
  const kept = allowedAnswers(collection, chosen);
  if (!collection.mostInOrder) return kept;
  const order = orderOf(collection, { ...kept, order: chosen.order ?? [] });
  const inOrder = Object.entries(kept).map(([question, ids]) => [
    question,
    question === WISH ? ids : ids.filter((id) => order.includes(id)),
  ]);
  return { ...Object.fromEntries(inOrder), order };
}

const allowedAnswers = ({ questions }: Collection, chosen: Chosen): Chosen =>
  Object.fromEntries(
    questions.map((question) => {
      if (!question.tags) return [question.id, (chosen[question.id] ?? []).map((text) => text.trim().slice(0, LONGEST_ANSWER)).slice(0, 1)];
      const known = tagsOf(question).map((tag) => tagId(question, tag));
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
  const text = (english: string, values: Readonly<Record<string, string>> = {}) =>
    Object.entries(values).reduce((done, [key, value]) => done.replace(`{${key}}`, value), named(english, language));
  const sectionOf = (question: Question): MessageInitShape<typeof SectionSchema> => {
    const { title, kind, all, needed = false, late = false, most = 1 } = question;
    const about = { id: question.id, localizedName: text(title), wellKnownType: kind };
    if (!question.tags) {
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
  if (!mostInOrder) return shown;
  const sortedPersonalityTags = orderOf(collection, chosen);
  return {
    ...shown,
    config: { totalMaxSelect: mostInOrder },
    details: { details: { case: 'personalityTagDetails', value: { sortedPersonalityTags } } },
  };
}
