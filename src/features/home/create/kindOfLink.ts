import { logWarn } from '#core/log';
import type { PageParameters } from '#core/pages/names';
import { unaryCall } from '#core/rpc';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';

/** A link into the person's own room may say what the room is for from now on. Into others' rooms it changes nothing. */
export async function followKind(tabId: number, { channel_id, display_id }: PageParameters<'channel_live'>): Promise<void> {
  try {
    const { channelInfo, tabInfo } = await unaryCall(TopicChannel.method.getMyChannelInfo, {}, { silent: true });
    const isOwn = channelInfo && (channel_id ? channel_id === channelInfo.channelId : display_id === channelInfo.displayId);
    if (!isOwn) return logWarn('channel_live_ui_', 'can not change channel tab id', channel_id ?? display_id);
    if (tabInfo?.tabId === tabId) return; // its modes and ranks stay, too
    await unaryCall(TopicChannel.method.switchTab, { channelId: channelInfo.channelId, tabId }, { silent: true });
  } catch (error) {
    logWarn('channel_live_ui_', 'can not change channel tab id', error);
  }
}
