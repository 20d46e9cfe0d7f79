import type { MessageInitShape } from '@bufbuild/protobuf';
import { unaryCall } from '#core/rpc';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelInfoSchema } from '#proto/core/channel_pb';

/** The bit of each setting in the flag that names what changes. */
const bits = {
  name: 1n,
  roomPictureUrl: 2n,
  password: 4n,
  welcomeMessage: 8n,
  topicContent: 16n,
  topic: 32n,
  prohibitionOfFigure: 64n,
  closeToTalk: 128n,
} as const;

type Settings = Pick<MessageInitShape<typeof ChannelInfoSchema>, keyof typeof bits>;

/** Changes those settings of a room that are given, and leaves the others as they are. */
export function updateRoom(channelId: bigint, settings: Settings) {
  const given = Object.keys(settings) as (keyof typeof bits)[];
  const flag = given.reduce((sum, name) => sum | bits[name], 0n);
  return unaryCall(Channel.method.updateChannel, { channelId, info: settings, flag });
}
