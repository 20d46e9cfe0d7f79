import type { MessageInitShape } from '@bufbuild/protobuf';
import type { BannerSchema } from '#proto/topic_channel/banners_pb';
import { coverUrl } from '#server/pictures/pictures';
import { named } from './names';

/** Opens by itself at home, once a day */
export const HOME_PAGE_POP_UPS = 23;
/** Over the list of chats, and among one's own things */
const MESSAGE_CENTER = 16;
/** Behind "more" in a room */
const ROOM_GAMEPLAY = 14;
const ROOM_ACTIVITIES = 15;
const ROOM_GAMES = 25;
/** At the edge of a room, one after the other */
const ROOM_IN_TURN = 26;
/** Over the rooms of a game, and over the companions */
const GAME_ACCOMPANY = 24;
/** Beside the games at home */
const HOME_PAGE_ACTIVITY = 18;
/** Over the posts of everybody */
const TREND = 17;
const tiles: readonly number[] = [ROOM_GAMEPLAY, ROOM_ACTIVITIES, ROOM_GAMES, ROOM_IN_TURN, HOME_PAGE_ACTIVITY];

/** Pictures that lead somewhere, by the place where the app shows them. `link` is a page link, "" leads nowhere. */
interface BannerData {
  scene: number;
  name: string;
  icon: string;
  colours: readonly [string, string];
  link: string;
}

const banners: readonly BannerData[] = [
  {
    scene: HOME_PAGE_POP_UPS,
    name: 'Play the tournament',
    icon: 'trophy',
    colours: ['9770FF', 'FF3C8C'],
    link: 'ombrel://championship',
  },
  {
    scene: ROOM_GAMEPLAY,
    name: 'Ranking of the week',
    icon: 'glowing-star',
    colours: ['4D88FF', '9770FF'],
    link: '/omcCommonality/leaderboard/?tab=1',
  },
  {
    scene: ROOM_ACTIVITIES,
    name: 'Play the tournament',
    icon: 'trophy',
    colours: ['9770FF', 'FF3C8C'],
    link: 'ombrel://championship',
  },
  {
    scene: ROOM_GAMES,
    name: 'Lucky wheel',
    icon: 'ferris-wheel',
    colours: ['7E4AFE', 'FF5C8A'],
    link: '/omcCommonality/games/wheel/?view_type=gameBS&screenHeight=500',
  },
  {
    scene: ROOM_IN_TURN,
    name: 'Ranking of the week',
    icon: 'trophy',
    colours: ['4D88FF', '9770FF'],
    link: '/omcCommonality/leaderboard/?tab=1',
  },
  {
    scene: ROOM_IN_TURN,
    name: 'Play the tournament',
    icon: 'crossed-swords',
    colours: ['9770FF', 'FF3C8C'],
    link: 'ombrel://championship',
  },
  {
    scene: HOME_PAGE_ACTIVITY,
    name: 'Play the tournament',
    icon: 'trophy',
    colours: ['FF9900', 'FF3C8C'],
    link: 'ombrel://championship',
  },
  {
    scene: HOME_PAGE_ACTIVITY,
    name: 'Find your squad',
    icon: 'crossed-swords',
    colours: ['4D88FF', '19E59D'],
    link: 'ombrel://home/in_room_gamers',
  },
  {
    scene: HOME_PAGE_ACTIVITY,
    name: 'Collect the cards',
    icon: 'joker',
    colours: ['7E4AFE', 'FF5C8A'],
    link: '/omcCommonality/cards/?fullScreen=0',
  },
  {
    scene: HOME_PAGE_ACTIVITY,
    name: 'Playmates of the week',
    icon: 'crystal-ball',
    colours: ['4D88FF', '9770FF'],
    link: '/omcCommonality/wapp/playmate-weekly/?fullScreen=2',
  },
  {
    scene: GAME_ACCOMPANY,
    name: 'Play the tournament',
    icon: 'trophy',
    colours: ['9770FF', 'FF3C8C'],
    link: 'ombrel://championship',
  },
  {
    scene: GAME_ACCOMPANY,
    name: 'Find a playmate',
    icon: 'video-game',
    colours: ['4D88FF', '9770FF'],
    link: 'ombrel://ladderPlayersV2',
  },
  {
    scene: GAME_ACCOMPANY,
    name: 'Playmates of the week',
    icon: 'crystal-ball',
    colours: ['FF9900', 'FF3C8C'],
    link: '/omcCommonality/wapp/playmate-weekly/?fullScreen=2',
  },
  {
    scene: TREND,
    name: 'Collect the cards',
    icon: 'joker',
    colours: ['7E4AFE', 'FF5C8A'],
    link: '/omcCommonality/cards/?fullScreen=0',
  },
  {
    scene: TREND,
    name: 'Playmates of the week',
    icon: 'crystal-ball',
    colours: ['4D88FF', '9770FF'],
    link: '/omcCommonality/wapp/playmate-weekly/?fullScreen=2',
  },
  {
    scene: MESSAGE_CENTER,
    name: 'Find a playmate',
    icon: 'headphone',
    colours: ['FF9900', 'FF3C8C'],
    link: 'ombrel://ladderPlayersV2',
  },
];

/** What the app shows at one of its places, in a language such as "pt-BR". */
export const bannersOf = (place: number, language: string): MessageInitShape<typeof BannerSchema>[] =>
  banners.flatMap(({ scene, name, icon, colours, link }, index) => {
    if (scene !== place) return [];
    const text = named(name, language);
    const imageUri = tiles.includes(scene)
      ? coverUrl(icon, colours, 'square')
      : coverUrl(icon, colours, scene === HOME_PAGE_POP_UPS ? 'poster' : 'wide', text);
    return { name: text, imageUri, jumpUri: link, bannerId: BigInt(index + 1) };
  });
