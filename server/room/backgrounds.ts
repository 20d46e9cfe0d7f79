import { Code } from '@connectrpc/connect';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf } from '#server/caller';
import { roomTabOf } from '#server/configuration/tabs';
import { coverUrl } from '#server/pictures/pictures';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { needManager, type Room, roomOf, tellRoom } from './rooms';

/** Pictures for the back of any room; a room has that of its tab until it chooses one. */
const choices: readonly (readonly [string, readonly [string, string]])[] = [
  ['rose', ['FF3C8C', '9770FF']],
  ['crescent-moon', ['4D88FF', '1D2D46']],
  ['cherry-blossom', ['FF9ECF', '9770FF']],
  ['tropical-drink', ['19E59D', '4D88FF']],
  ['fire', ['FF9900', 'FF423A']],
  ['musical-notes', ['9770FF', '4D88FF']],
  ['glowing-star', ['FFD540', 'FF3C8C']],
];

function backgroundsOf(room: Room) {
  const tab = roomTabOf(room.tab_id);
  const own = tab && coverUrl(tab.icon, tab.colours, 'tall');
  const pictures = [own ?? '', ...choices.map(([icon, colours]) => coverUrl(icon, colours, 'tall'))];
  return pictures.map((imgUrl, index) => ({
    bgId: BigInt(index + 1),
    imgUrl,
    isDefault: index === 0,
    selected: (room.background || own) === imgUrl,
  }));
}

export function routes(router: Router, service: Service) {
  router.rpc(TopicChannel.method.getChannelBackground, ({ channelId }) => ({
    enableSetting: true,
    backgroundList: backgroundsOf(roomOf(service, channelId)),
  }));

  router.rpc(TopicChannel.method.setChannelBackground, ({ channelId, bgId }, context) => {
    const room = roomOf(service, channelId);
    needManager(service, room, callerOf(context));
    const chosen = backgroundsOf(room).find((background) => background.bgId === bgId);
    if (!chosen) throw refusal(Code.NotFound, 'BACKGROUND_NOT_FOUND', 'This background isn’t there any more');
    service.database.run('UPDATE room SET background = ? WHERE id = ?', [chosen.isDefault ? '' : chosen.imgUrl, channelId]);
    tellRoom(service, channelId, { case: 'channelBackground', value: { backgroundUri: chosen.imgUrl } });
    return { imgUrl: chosen.imgUrl };
  });
}
