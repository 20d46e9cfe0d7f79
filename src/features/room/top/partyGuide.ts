import { logInfo } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { userSettingGetInt, userSettingSet } from '#core/store/userSettings';
import { isNewUser } from '#features/account';
import { App } from '#proto/app/app_pb';
import { ConfigType } from '#proto/app/configuration_pb';
import { MicMode } from '#proto/core/enums_pb';
import { GuideScene } from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showInTurn } from '#ui/overlay';
import { currentRoom } from '../currentRoom';

const HOUR = 3_600_000_000;
const DAY = 24 * HOUR;
const MOST_A_DAY = 3;
const LEFT_ROOMS = 3;

const forGames: readonly MicMode[] = [MicMode.MINI_GAME_MODE, MicMode.HIGH_AUDIO_QUALITY_MODE];
/** How many rooms for games the person has left since the app started. */
let leftRooms = 0;

const keyOf = (what: 'day_times' | 'last_time') => `guide_enter_party_${what}_${currentUserId.peek()}_guide_no_game_enter_party`;
const now = () => Date.now() * 1000;
const sinceLast = () => now() - userSettingGetInt(keyOf('last_time'));
const timesToday = () => (sinceLast() >= DAY ? 0 : userSettingGetInt(keyOf('day_times')));
const isDue = () => sinceLast() >= HOUR && timesToday() < MOST_A_DAY;

/** Newcomers who leave one game room after the other seem to look for company: they are shown a party. */
export async function offerPartyAfter(mode: MicMode): Promise<void> {
  if (!forGames.includes(mode)) return;
  leftRooms++;
  if (!isNewUser.peek()) return logInfo('guide', 'addNoGameEnterPartyGuide old user');
  const asked = await unaryCall(App.method.getConfig, { type: ConfigType.USER_GUIDE }, { silent: true }).catch(() => undefined);
  const enough = asked?.userGuideConfig?.userGameTogetherFail?.leaveChannelTimes ?? LEFT_ROOMS;
  if (leftRooms < enough) return logInfo('guide', `addNoGameEnterPartyGuide leave room low current ${leftRooms} conf ${enough}`);
  if (!isDue()) return logInfo('guide', 'addNoGameEnterPartyGuide show times limit');

  const scene = { guideScene: GuideScene.GUIDE_SCENE_ROOM_TAB, count: 1 };
  const { target } = await unaryCall(TopicChannel.method.guideWindow, scene, { silent: true });
  const [channelItem] = target.case === 'roomTab' ? target.value.channelItemList : [];
  if (!channelItem) return logInfo('guide', 'addNoGameEnterPartyGuide have no channel');
  await showInTurn(async () => {
    if (currentRoom.peek() || !isDue()) return;
    userSettingSet(keyOf('day_times'), timesToday() + 1);
    userSettingSet(keyOf('last_time'), now());
    await openPage('enter_party_dialog', { channelItem });
  });
}
