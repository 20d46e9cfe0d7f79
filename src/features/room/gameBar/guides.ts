import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { preferenceStore } from '#core/store/settings';
import { App } from '#proto/app/app_pb';
import { GameType } from '#proto/channel/joining_pb';

const GAME = 'last_show_game_info_create_guide_game_type';
const SENT = 'channel_game_info_send_tap';
const ID_SHOWN = 'channel_team_game_id_guide_shown';
const LINK_SHOWN = 'channel_team_link_guide_shown';

const threeTimes: HowOften = {
  key: 'last_show_game_info_create_guide_time',
  countKey: 'total_show_game_info_create_guide_count',
  inAll: 3,
  ofDevice: true,
};

/** Whether to ask who sits with players for their card of this game: three times at most, once a day for one game. */
export function isCardGuideDue(game: GameType, now = Date.now()): boolean {
  const isSameGame = preferenceStore.get(GAME, 0) === game;
  return isDue(isSameGame ? { ...threeTimes, every: 600_000, nights: 1 } : threeTimes, now);
}

export function noteCardGuide(game: GameType, now = Date.now()): void {
  noteShown(threeTimes, now);
  preferenceStore.set(GAME, game);
}

/** Whether to point out, once, that one can tell the others how to be found in the game. */
export const isIdGuideDue = (game: GameType): boolean =>
  game !== GameType.GAME_STUMBLE_GUYS && !preferenceStore.get(SENT, false) && !preferenceStore.get(ID_SHOWN, false);

export const noteIdGuide = (): void => preferenceStore.set(ID_SHOWN, true);
/** Whether to point out, once, that a link leads the others straight into the team; not where somebody has found that out. */
export const isLinkGuideDue = (game: GameType): boolean =>
  game === GameType.GAME_FREE_FIRE && !preferenceStore.get(SENT, false) && !preferenceStore.get(LINK_SHOWN, false);

export const noteLinkGuide = (): void => preferenceStore.set(LINK_SHOWN, true);
/** Whoever has told it once needs no hint. */
export const noteIdSent = (): void => preferenceStore.set(SENT, true);

const practised = new Set<bigint>();

/** Nor does who has played from a team's room before, perhaps on another device: the service remembers that. */
export async function skipForPractised(): Promise<void> {
  const me = currentUserId.peek();
  if (practised.has(me) || preferenceStore.get(SENT, false)) return;
  practised.add(me);
  const { onceRecord } = await unaryCall(App.method.getOnceRecord, {}, { silent: true });
  if (onceRecord?.onMicInGameChannel) noteIdSent();
}
