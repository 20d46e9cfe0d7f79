import { openRoomByLink } from '#features/room';
import type { ChannelRecommendUser } from '#proto/topic_channel/recommended_users_pb';

/** Follows somebody who plays into their room. `source` says from which list. */
export function joinGamer({ userInfo, channelInfo }: ChannelRecommendUser, source: number): void {
  if (!channelInfo?.channelId) return;
  void openRoomByLink(channelInfo.channelId, { channel_source: source, follow_user_id: userInfo?.uid });
}
