import type { MessageInitShape } from '@bufbuild/protobuf';
import type { BannerSchema } from '#proto/topic_channel/banners_pb';
import { coverUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';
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

/** A picture that leads somewhere, at one of the app's places. `link` is a page link, "" leads nowhere. */
interface BannerData {
  scene: number;
  name: string;
  icon: string;
  colours: readonly [string, string];
  link: string;
}

const { brand, play, party, warm } = gradients;

const tournament = { name: 'Play the tournament', icon: 'trophy', link: 'ombrel://championship' };
const ranking = { name: 'Ranking of the week', icon: '1st-place-medal', link: '/omcCommonality/leaderboard/?tab=1' };
const cards = { name: 'Collect the cards', icon: 'joker', colours: party, link: '/omcCommonality/cards/?fullScreen=0' };
const playmatesOfWeek = { name: 'Playmates of the week', icon: 'crystal-ball', link: '/omcCommonality/wapp/playmate-weekly/?fullScreen=2' };
const playmate = { name: 'Find a playmate', link: 'ombrel://ladderPlayersV2' };
const squad = { name: 'Find your squad', link: 'ombrel://home/in_room_gamers' };
const wheel = { name: 'Lucky wheel', link: '/omcCommonality/games/wheel/?view_type=gameBS&screenHeight=500' };

const banners: readonly BannerData[] = [
  { scene: HOME_PAGE_POP_UPS, ...tournament, colours: party },
  { scene: ROOM_GAMEPLAY, ...ranking, colours: play },
  { scene: ROOM_ACTIVITIES, ...tournament, colours: party },
  { scene: ROOM_GAMES, ...wheel, icon: 'ferris-wheel', colours: party },
  { scene: ROOM_IN_TURN, ...ranking, colours: play },
  { scene: ROOM_IN_TURN, ...tournament, colours: party },
  { scene: HOME_PAGE_ACTIVITY, ...tournament, colours: warm },
  { scene: HOME_PAGE_ACTIVITY, ...squad, icon: 'crossed-swords', colours: brand },
  { scene: HOME_PAGE_ACTIVITY, ...cards },
  { scene: HOME_PAGE_ACTIVITY, ...playmatesOfWeek, colours: play },
  { scene: GAME_ACCOMPANY, ...tournament, colours: party },
  { scene: GAME_ACCOMPANY, ...playmate, icon: 'video-game', colours: play },
  { scene: GAME_ACCOMPANY, ...playmatesOfWeek, colours: warm },
  { scene: TREND, ...cards },
  { scene: TREND, ...playmatesOfWeek, colours: play },
  { scene: MESSAGE_CENTER, ...playmate, icon: 'headphone', colours: warm },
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
