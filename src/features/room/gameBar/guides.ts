import { preferenceStore } from '#core/store/settings';
import { GameType } from '#proto/channel/joining_pb';

const COUNT = 'total_show_game_info_create_guide_count';
const GAME = 'last_show_game_info_create_guide_game_type';
const TIME = 'last_show_game_info_create_guide_time';
const SENT = 'channel_game_info_send_tap';
const ID_SHOWN = 'channel_team_game_id_guide_shown';

const MOST = 3;
const PAUSE_MS = 600_000;

/** Whether to ask who sits with players for their card of this game: three times at most, once a day for one game. */
export function isCardGuideDue(game: GameType, now = Date.now()): boolean {
  const isSameGame = preferenceStore.get(GAME, 0) === game;
  const last = preferenceStore.get(TIME, 0);
  if (preferenceStore.get(COUNT, 0) >= MOST) return false;
  return !isSameGame || (now - last >= PAUSE_MS && new Date(last).getDate() !== new Date(now).getDate());
}

export function noteCardGuide(game: GameType, now = Date.now()): void {
  preferenceStore.set(COUNT, preferenceStore.get(COUNT, 0) + 1);
  preferenceStore.set(GAME, game);
  preferenceStore.set(TIME, now);
}

/** Whether to point out, once, that one can tell the others how to be found in the game. */
export const isIdGuideDue = (game: GameType): boolean =>
  game !== GameType.GAME_STUMBLE_GUYS && !preferenceStore.get(SENT, false) && !preferenceStore.get(ID_SHOWN, false);

export const noteIdGuide = (): void => preferenceStore.set(ID_SHOWN, true);
/** Whoever has told it once needs no hint. */
export const noteIdSent = (): void => preferenceStore.set(SENT, true);
