import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { createNewMark } from '#core/store/newMark';
import { preferenceStore } from '#core/store/settings';
import { App } from '#proto/app/app_pb';
import { GameType } from '#proto/channel/joining_pb';

const GAME = 'last_show_game_info_create_guide_game_type';

const threeTimes: HowOften = {
  key: 'last_show_game_info_create_guide_time',
  countKey: 'total_show_game_info_create_guide_count',
  inAll: 3,
  ofDevice: true,
};

/** Whether to ask who sits with players for their card of this game: three times at most, for the same game once a day. */
export function isCardGuideDue(game: GameType, now = Date.now()): boolean {
  const isSameGame = preferenceStore.get(GAME, 0) === game;
  return isDue({ ...threeTimes, ...(isSameGame ? { nights: 1 } : { every: 600_000 }) }, now);
}

export function noteCardGuide(game: GameType, now = Date.now()): void {
  noteShown(threeTimes, now);
  preferenceStore.set(GAME, game);
}

/** Whoever has told it once needs no hint. */
const sendingMark = createNewMark('channel_game_info_send_tap', { ofDevice: true });
export const noteIdSent = sendingMark.clear;

const guideIn = (key: string, isFor: (game: GameType) => boolean) => {
  const mark = createNewMark(key, { ofDevice: true });
  return { ...mark, isDueFor: (game: GameType) => isFor(game) && sendingMark.isDue() && mark.isDue() };
};
/** Points out, once, that one can tell the others how to be found in the game. */
export const idGuide = guideIn('channel_team_game_id_guide_shown', (game) => game !== GameType.GAME_STUMBLE_GUYS);
/** Points out, once, that a link leads the others straight into the team. */
export const linkGuide = guideIn('channel_team_link_guide_shown', (game) => game === GameType.GAME_FREE_FIRE);

const practised = new Set<bigint>();

/** Nor does who has played from a team's room before, perhaps on another device: the service remembers that. */
export async function skipForPractised(): Promise<void> {
  const me = currentUserId.peek();
  if (practised.has(me) || !sendingMark.isDue()) return;
  practised.add(me);
  const { onceRecord } = await unaryCall(App.method.getOnceRecord, {}, { silent: true });
  if (onceRecord?.onMicInGameChannel) noteIdSent();
}
