import { MicMode } from '#proto/core/enums_pb';

export type RoomKind = 'team' | 'party' | 'game' | 'webGame' | 'openStage' | 'karaoke' | 'cinema' | 'companions' | 'other';

/** What some kinds of room have and others don't. */
export type RoomFeature =
  /** People meet for a game that they play outside the app. */
  | 'outsideGame'
  /** A game is played in the room itself. */
  | 'insideGame'
  /** People come to play together: whoever enters gets a seat, and the room can call for players. */
  | 'players'
  /** It counts how well somebody plays. */
  | 'gameRanks'
  /** Two teams on the seats, or two rooms, compete for gifts. */
  | 'pk'
  /** People queue for a seat, unless the managers want it otherwise. */
  | 'seatQueue'
  /** One sings, the others wait for their song. */
  | 'songStage'
  | 'films'
  /** Companions are hired, and whoever pays has a seat of their own. */
  | 'hire'
  /** The managers can set up all seats together. */
  | 'seatSettings'
  /** Seats can be locked by themselves, by a tool of its own. */
  | 'lockTool'
  /** The room's topic and groups stand among its tools. */
  | 'topicTools'
  /** The owner greets whoever comes, by name. */
  | 'greeting'
  /** Guests are invited into a group of the owner. */
  | 'fanGroup'
  /** Old lines fade towards the seats. */
  | 'fadingChat'
  /** People rarely send several emojis in a row. */
  | 'singleEmojis';

interface Kind {
  name: RoomKind;
  has: readonly RoomFeature[];
}

const other: Kind = { name: 'other', has: ['lockTool', 'fanGroup'] };

const kinds: Readonly<Record<MicMode, Kind>> = {
  [MicMode.HIGH_AUDIO_QUALITY_MODE]: {
    name: 'team',
    has: ['outsideGame', 'players', 'gameRanks', 'seatSettings', 'topicTools', 'fanGroup', 'fadingChat'],
  },
  [MicMode.ENTERTAINMENT_MODE]: { name: 'party', has: ['pk', 'seatSettings', 'topicTools', 'greeting', 'fadingChat'] },
  [MicMode.MINI_GAME_MODE]: {
    name: 'game',
    has: ['insideGame', 'players', 'seatSettings', 'topicTools', 'fanGroup', 'singleEmojis'],
  },
  [MicMode.WEB_GAME_MODE]: { name: 'webGame', has: ['insideGame', 'lockTool', 'fanGroup'] },
  [MicMode.LOBBY_MODE]: { name: 'openStage', has: ['seatQueue', 'films', 'greeting', 'singleEmojis'] },
  [MicMode.KTV_MODE]: { name: 'karaoke', has: ['songStage', 'topicTools', 'greeting'] },
  [MicMode.YOUTUBE_MODE]: { name: 'cinema', has: ['films', 'seatSettings', 'greeting'] },
  [MicMode.ORDER_MODE]: { name: 'companions', has: ['hire', 'gameRanks', 'lockTool', 'fanGroup'] },
  [MicMode.OFFICIAL_RECEPTION_MODE]: other,
  [MicMode.CLUB_MODE]: other,
  [MicMode.MIC_MODE_UNDEFINED]: other,
};

const kindOf = (mode: MicMode): Kind => kinds[mode] ?? other;

/** What people call a room of this mode. */
export const roomKindOf = (mode: MicMode): RoomKind => kindOf(mode).name;

export const roomHas = (mode: MicMode, feature: RoomFeature): boolean => kindOf(mode).has.includes(feature);
