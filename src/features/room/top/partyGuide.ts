/*
 * Counts the game rooms that a person leaves and, when a newcomer has left enough of them, fetches
 * one party room and opens a dialog about it. The checks go from local ones to the request for a
 * party, and each that fails ends the attempt with a line in the log, except for a room of another
 * kind, which is passed over silently. Showing is left to showInTurn, under the same limits that
 * were checked before.
 */
import { logInfo } from '#core/log';
import { openPage } from '#core/pages';
import { roomHas } from '#core/roomKinds';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { type HowOften, isDue } from '#core/store/howOften';
import { isNewUser } from '#features/account';
import type { MicMode } from '#proto/core/enums_pb';
import { GuideScene } from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showInTurn } from '#ui/overlay';
import { currentRoom } from '../currentRoom';
import { guideConfiguration } from '../ground/roomConfiguration';

const LEFT_ROOMS = 3;

/** How many rooms for games the person has left since the app started. */
let leftRooms = 0;

/**
 * The user id is read at each call, which is why howOften is a function and not a constant: after
 * a change of account, the limits are those of the new one.
 */
const keyOf = (what: 'day_times' | 'last_time') => `guide_enter_party_${what}_${currentUserId.peek()}_guide_no_game_enter_party`;
const howOften = (): HowOften => ({ key: keyOf('last_time'), countKey: keyOf('day_times'), every: 3_600_000, perDay: 3 });

/** Newcomers who leave one game room after the other seem to look for company: they are shown a party. */
export async function offerPartyAfter(mode: MicMode): Promise<void> {
  if (!roomHas(mode, 'players')) return;
  // Counted before the other checks, so rooms left while one of them fails still bring the person
  // nearer to the threshold.
  leftRooms++;
  if (!isNewUser.peek()) return logInfo('guide', 'addNoGameEnterPartyGuide old user');
  // The service may set another threshold; three holds when the configuration or one of its parts
  // is absent.
  const enough = (await guideConfiguration())?.userGameTogetherFail?.leaveChannelTimes ?? LEFT_ROOMS;
  if (leftRooms < enough) return logInfo('guide', `addNoGameEnterPartyGuide leave room low current ${leftRooms} conf ${enough}`);
  // Asked before the request, so that no party is fetched that could not be shown.
  if (!isDue(howOften())) return logInfo('guide', 'addNoGameEnterPartyGuide show times limit');

  const scene = { guideScene: GuideScene.GUIDE_SCENE_ROOM_TAB, count: 1 };
  const { target } = await unaryCall(TopicChannel.method.guideWindow, scene, { silent: true });
  const [channelItem] = target.case === 'roomTab' ? target.value.channelItemList : [];
  if (!channelItem) return logInfo('guide', 'addNoGameEnterPartyGuide have no channel');
  // The person may have entered a room while the party was fetched or the dialog waited its turn,
  // so that is looked up then and not now.
  await showInTurn(() => openPage('enter_party_dialog', { channelItem }), { ...howOften(), when: () => !currentRoom.peek() });
}
