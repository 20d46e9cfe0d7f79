import { TagCollectionType } from '#proto/core/enums_pb';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import { named } from '#server/configuration/names';
import { heroes } from './heroes';

/** Something that people tell about themselves by choosing among tags, or in a few letters where there are none. */
export interface Question {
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

export interface Collection {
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

/** What Vemo has in its rooms: a companion comes and plays it for the time that was paid. */
export const ROOM_GAMES = 'room_games';

/** What somebody wishes for tells nothing about what they are like. */
export const WISH = 'want_to_find';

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
  { ...service, id: ROOM_GAMES, name: 'Ludo and drawing' },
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
