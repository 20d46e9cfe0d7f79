/*
 * Holds the list of all kinds of rooms, from which the rest of the configuration is derived: the
 * records for the app, the ids of the secondary choices and the pictures of rooms. Tabs of a group
 * share a base object that is spread first, so what a tab states after it wins. The list is
 * constant and is read in order, which makes the order meaningful too. Other modules refer to a
 * tab by its id, and roomTabOf leads back from the id to the tab.
 */
import { MicMode, TabType } from '#proto/core/enums_pb';
import { TabInfoGameType } from '#proto/topic_channel/tab_pb';
import { gradients } from '#ui/pictures/plugin/colours';

/** A category of rooms: a game, or a kind of party. */
export interface RoomTab {
  /**
   * Must be unique and stay as it is: the motifs of pictures and the sets of choices are filed
   * under it, and the ids of those choices start from it times 100.
   */
  id: number;
  /**
   * In English, which is also the key for its translations. A new wording here needs the same one
   * in the names.
   */
  name: string;
  /**
   * Decides in which of the three sets the tab is listed.
   */
  group: 'party' | 'team' | 'mini';
  /**
   * The name of a picture; it also stands on the covers of rooms when the tab has no motifs of its
   * own.
   */
  icon: string;
  /**
   * Where the gradient starts and where it ends, as hex digits without "#".
   */
  colours: readonly [string, string];
  type: TabType;
  /**
   * Doesn't identify a tab, as all that have no value of their own share GAME_DEFAULT.
   */
  game: TabInfoGameType;
  /**
   * A tab may differ from its group in this: "Karaoke" has KTV_MODE where most of its group's
   * fields stay as they are.
   */
  micMode: MicMode;
  /** Seat counts that a room of this kind may have; new rooms get the first. */
  seats: readonly number[];
  /**
   * Proposals for the name of a new room, in English as keys for translation. A test keeps what is
   * proposed to 24 characters in every language.
   */
  roomNames: readonly string[];
  /** On the button that opens such a room at once */
  startLabel?: string;
  /** The game outside: its package in the shop for Android, its number in Apple's */
  app?: { android: string; apple: string };
  /** The site whose links lead into a team there */
  linksFrom?: string;
  /** The web page on which people play together in the room, and the colour around it */
  webGame?: { page: string; colour: string };
}

/**
 * Seats are left out, so the type makes each party tab name its own. The constant assertion keeps
 * the group as the literal "party", which RoomTab demands, instead of any string.
 */
const party = {
  group: 'party',
  type: TabType.ENTERTAINMENT,
  game: TabInfoGameType.GAME_DEFAULT,
  micMode: MicMode.ENTERTAINMENT_MODE,
} as const;
/**
 * The game is left out on purpose of the type: a team tab that names none doesn't compile. Seats
 * can be replaced, as "Among Us" does with 10 before 5, so that its new rooms start with ten.
 */
const team = { group: 'team', type: TabType.TEAM_GAME, micMode: MicMode.HIGH_AUDIO_QUALITY_MODE, seats: [5, 10] } as const;
/**
 * Complete but for what is particular to one tab; "Lucky wheel" still replaces the mode of the
 * microphones, because its game is a web page.
 */
const mini = {
  group: 'mini',
  type: TabType.MINI_GAME,
  game: TabInfoGameType.GAME_DEFAULT,
  micMode: MicMode.MINI_GAME_MODE,
  seats: [8],
} as const;

/**
 * The first tab is the one selected by default, and each group shows its tabs in this order. The
 * spread has to come first in an entry: in "Karaoke" the later MUSIC replaces ENTERTAINMENT, and
 * the other way round the shared value would win.
 */
export const roomTabs: readonly RoomTab[] = [
  {
    ...party,
    id: 101,
    startLabel: 'Start talking',
    name: 'Chat',
    icon: 'hot-beverage',
    colours: gradients.party,
    seats: [9, 5, 2, 12, 15, 19, 20],
    roomNames: ['Come in, we are nice', 'Late night talks', 'Coffee and good company', 'No drama, just talk'],
  },
  {
    ...party,
    id: 102,
    startLabel: 'Welcome new friends',
    name: 'Make friends',
    icon: 'two-hearts',
    colours: gradients.warm,
    seats: [9, 12, 15, 20],
    roomNames: ['New here? Say hi', 'Someone to laugh with', 'Singles and their cats'],
  },
  {
    ...party,
    id: 103,
    startLabel: 'Start singing',
    name: 'Karaoke',
    icon: 'studio-microphone',
    colours: gradients.play,
    type: TabType.MUSIC,
    micMode: MicMode.KTV_MODE,
    seats: [1],
    roomNames: ['Sing badly, sing loud', 'Ballads after midnight', 'One more chorus'],
  },
  {
    ...party,
    id: 104,
    startLabel: 'Start watching',
    name: 'Watch together',
    icon: 'clapper-board',
    colours: gradients.play,
    type: TabType.RANK_LOBBY,
    micMode: MicMode.YOUTUBE_MODE,
    seats: [5],
    roomNames: ['Match highlights', 'Funny videos only', 'Series night'],
  },
  {
    ...party,
    id: 105,
    startLabel: 'Start the party',
    name: 'Birthday party',
    icon: 'birthday-cake',
    colours: gradients.warm,
    seats: [12, 15, 19],
    roomNames: ['Cake is ready', 'It’s my day, bring songs'],
  },
  {
    ...party,
    id: 106,
    startLabel: 'Open the stage',
    name: 'Open stage',
    icon: 'microphone',
    colours: gradients.brand,
    micMode: MicMode.LOBBY_MODE,
    seats: [9],
    roomNames: ['One question a night', 'Stories before midnight'],
  },
  {
    ...party,
    id: 107,
    startLabel: 'Find a playmate',
    name: 'Playmates',
    icon: 'joystick',
    colours: gradients.party,
    micMode: MicMode.ORDER_MODE,
    seats: [10],
    roomNames: ['Who plays tonight?', 'Good players, good mood'],
  },
  {
    ...team,
    id: 201,
    name: 'Mobile Legends',
    icon: 'crossed-swords',
    colours: gradients.play,
    game: TabInfoGameType.GAME_MLBB,
    app: { android: 'com.mobile.legends', apple: '1160056295' },
    roomNames: ['Mythic push, need roamer', 'Classic with friends', 'Mentor teaches tanks'],
  },
  {
    ...team,
    id: 202,
    name: 'Free Fire',
    icon: 'fire',
    colours: gradients.warm,
    game: TabInfoGameType.GAME_FREE_FIRE,
    app: { android: 'com.dts.freefireth', apple: '1300146617' },
    linksFrom: 'garena.com',
    roomNames: ['Squad for ranked', 'Headshots only', 'Custom room tonight'],
  },
  {
    ...team,
    id: 203,
    name: 'PUBG',
    icon: 'airplane',
    colours: gradients.warm,
    game: TabInfoGameType.GAME_PUBG,
    app: { android: 'com.tencent.ig', apple: '1330123889' },
    roomNames: ['Chicken dinner club', 'Erangel, calm squad'],
  },
  {
    ...team,
    id: 204,
    name: 'Roblox',
    icon: 'brick',
    colours: gradients.play,
    game: TabInfoGameType.GAME_ROBLOX,
    app: { android: 'com.roblox.client', apple: '431946152' },
    roomNames: ['Tycoon builders', 'Obby race at eight'],
  },
  {
    ...team,
    id: 205,
    name: 'Among Us',
    icon: 'detective',
    colours: gradients.party,
    game: TabInfoGameType.GAME_AMONG_US,
    app: { android: 'com.innersloth.spacemafia', apple: '1351168404' },
    seats: [10, 5],
    roomNames: ['Who is it this time', 'Quiet during the round'],
  },
  {
    ...team,
    id: 206,
    name: 'Stumble Guys',
    icon: 'person-running',
    colours: gradients.brand,
    game: TabInfoGameType.GAME_STUMBLE_GUYS,
    app: { android: 'com.kitkagames.fallbuddies', apple: '1541153375' },
    roomNames: ['Fall with style', 'Party of four'],
  },
  {
    ...team,
    id: 207,
    name: 'Genshin Impact',
    icon: 'sparkles',
    colours: gradients.play,
    game: TabInfoGameType.GAME_GENSHIN,
    app: { android: 'com.miHoYo.GenshinImpact', apple: '1517783697' },
    roomNames: ['Co-op for bosses', 'Wish luck, happy or sad'],
  },
  {
    ...team,
    id: 208,
    name: 'Eggy Party',
    icon: 'egg',
    colours: gradients.warm,
    game: TabInfoGameType.GAME_DEFAULT,
    roomNames: ['Roll with us', 'Eggs on the run'],
  },
  {
    ...mini,
    id: 301,
    name: 'Ludo',
    icon: 'game-die',
    colours: gradients.brand,
    roomNames: ['Ludo, quick round', 'Red always wins'],
  },
  {
    ...mini,
    id: 302,
    name: 'Draw and guess',
    icon: 'artist-palette',
    colours: gradients.party,
    roomNames: ['We can’t draw', 'Guess it if you can'],
  },
  {
    ...mini,
    id: 303,
    name: 'Lucky wheel',
    icon: 'ferris-wheel',
    colours: gradients.party,
    micMode: MicMode.WEB_GAME_MODE,
    webGame: { page: '/omcCommonality/games/wheel/', colour: '#1B0F3D' },
    roomNames: ['Who has luck tonight', 'One more spin'],
  },
];

/**
 * Messages may carry the id as a bigint, which is never strictly equal to a number, so 201n is
 * converted to 201 first. An id that no tab has gives undefined.
 */
export const roomTabOf = (id: number | bigint): RoomTab | undefined => roomTabs.find((tab) => tab.id === Number(id));
