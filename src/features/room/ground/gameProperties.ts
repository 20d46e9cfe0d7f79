import type { GameBaseInfo } from '#proto/minigame/minigame_pb';

/** What the pages of games may count on; a game for a newer app says so. It is the number of the engine too. */
const ENGINE = 1;

/** What a game asks of the room around it. */
export interface GameProperties {
  /** Made for an app of long ago, which is not this one. */
  isOld: boolean;
  /** Whether people may write in the room while it is played. */
  mayChat: boolean;
  /** It wants the room's whole screen while it is played. */
  isFullScreen: boolean;
  /** How it is played, to be read while it loads. */
  rules: string;
  /** The page with the list of its best players; empty when it has none. */
  ranking: string;
  /** Its pages for other engines than its own, by their numbers. */
  otherPages: Readonly<Record<string, unknown>>;
}

const record = (value: unknown): Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null ? (value as Readonly<Record<string, unknown>>) : {};

export function readProperties(text: string): GameProperties {
  let given: unknown;
  try {
    given = text && JSON.parse(text);
  } catch {} // a game without properties can be played
  const { isOldGame, canChatWhenGameStart, fullScreen, guide, ranking, other_engine } = record(given);
  const { rule_load } = record(guide);
  return {
    isOld: isOldGame === true,
    mayChat: canChatWhenGameStart !== false,
    isFullScreen: fullScreen === true,
    rules: typeof rule_load === 'string' ? rule_load : '',
    ranking: typeof ranking === 'string' ? ranking : '',
    otherPages: record(other_engine),
  };
}

/** The page on which this app can play the game, or why it can't. */
export function pageOf(info: GameBaseInfo): { page: string } | { failure: 'game_load_engine_error' | 'game_load_client_error' } {
  if (info.engineVer > ENGINE) return { failure: 'game_load_engine_error' };
  const { gameUrl } = record(readProperties(info.gameExtraProperties).otherPages[ENGINE]);
  const page = info.engineType === ENGINE ? info.gameMain?.url : gameUrl;
  return typeof page === 'string' && page ? { page } : { failure: 'game_load_client_error' };
}
