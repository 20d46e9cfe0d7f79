import { openRoomByLink } from '#features/room';
import { TabType } from '#proto/core/enums_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { idOf, kindOf } from './roomFacts';

/** Enters a room that was tapped in a list. `source` says which list; `position` is its place there, from 0. */
export function openRoom(room: TopicChannelItem, source: number, position?: number): void {
  const id = idOf(room);
  if (id <= 0n) return;
  const { channelInfo, video, hotValue, rank, number, gift } = room;
  const statistics =
    position === undefined ? {} : { hot_value: hotValue, rank: BigInt(rank), number: BigInt(number), gift, position: BigInt(position + 1) };
  void openRoomByLink(id, {
    channel_source: source,
    ext_state: kindOf(room) === TabType.RANK_LOBBY ? (video?.name ? '1' : '0') : undefined,
    ext_content: channelInfo?.slogan || undefined,
    ...statistics,
  });
}
