import { logInfo } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { areOffersOff } from '#core/store/howOften';
import { setTimesToday, timesToday } from '#core/store/today';
import { isNewUser } from '#features/account';
import { currentRoomId } from '#features/room';
import { isForeground } from '#platform/foreground';
import type { GetRecommendChannelConfigResp_Config as Slot } from '#proto/topic_channel/quick_match_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { showInTurn } from '#ui/overlay';

const record = 'home_channel_feeds_cache_tick_key';
const today = () => new Date().toDateString();

/** How many rooms the person has been invited to today. */
const invitedToday = () => timesToday(record);

/** The moments of a day at which the service would like to invite this person, in their order. */
let slots: { day: string; uid: bigint; list: readonly Slot[] } = { day: '', uid: 0n, list: [] };

async function slotsOfToday(): Promise<readonly Slot[]> {
  const uid = currentUserId.peek();
  if (slots.day !== today() || slots.uid !== uid) {
    const { configs } = await unaryCall(TopicChannel.method.getRecommendChannelConfig, { isNewUser: isNewUser.peek() }, { silent: true });
    slots = { day: today(), uid, list: configs };
  }
  return slots.list;
}

/** Whoever stays at home for a while is asked into a room that fits: a few times a day, each after a longer while. */
export async function inviteIntoRooms(looking: Scope, isHome: () => boolean): Promise<void> {
  if (areOffersOff()) return;
  const slot = (await slotsOfToday())[invitedToday()];
  if (!slot || looking.ended) return;
  const isWelcome = () => isHome() && isForeground.peek() && !looking.ended && !currentRoomId.peek();

  async function invite() {
    const invitation = isWelcome()
      ? await unaryCall(TopicChannel.method.pickRecommendChannel, { tabId: slot!.tabId }, { silent: true })
      : undefined;
    if (invitation?.channelId) {
      const show = () => {
        setTimesToday(record, invitedToday() + 1);
        return openPage('invite_channel_dialog', { config: slot, channel: invitation });
      };
      await showInTurn(show, { when: isWelcome });
    } else logInfo('ChannelFeedsRecommender', 'no room to invite to');
    if (!looking.ended) await inviteIntoRooms(looking, isHome);
  }
  setScopedTimeout(looking, () => void invite().catch((error) => logInfo('ChannelFeedsRecommender', `${error}`)), slot.popDelayTs * 1000);
}
