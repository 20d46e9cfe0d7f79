import { openRoomByLink } from '#features/room';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { idOf } from './roomFacts';

/** Enters a room that was tapped in a list. `source` says which list; `position` is its place there, from 0. */
export function openRoom(room: TopicChannelItem, source: number, position?: number): void {
  const id = idOf(room);
  if (id <= 0n) return;
  const { hotValue, rank, number, gift } = room;
  const statistics =
    position === undefined ? {} : { hot_value: hotValue, rank: BigInt(rank), number: BigInt(number), gift, position: BigInt(position + 1) };
  void openRoomByLink(id, { channel_source: source, ...statistics });
}
