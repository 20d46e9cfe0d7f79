/*
 * Lets a room point to one chat group that its people can join. Those present can read the
 * entrance, and managers choose the group or switch its display; each change is stored first and
 * then told to the room. Both ways build their answer with entranceOf, which reads the room anew.
 */
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import { GroupAttribute } from '#proto/group/enums_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { groupInfoOf } from '#server/groups/groupInfo';
import { isPresent, livingGroupOf, memberOf } from '#server/groups/groups';
import { tellRoom } from './news';
import { needManager, needPresence } from './rights';
import { roomOf } from './rooms';

/** The group that a room invites into, as the viewer sees it. Nothing when none was chosen, or it is there no more. */
function entranceOf(service: Service, channelId: bigint, viewer: bigint) {
  const { fan_group, shows_fan_group } = roomOf(service, channelId);
  const group = service.database.get<{ id: bigint }>('SELECT id FROM chat_group WHERE id = ? AND NOT ended', [fan_group]);
  if (!group) return undefined;
  const groupInfo = groupInfoOf(service, livingGroupOf(service, group.id), viewer, { withOnline: true });
  return { channelId, groupInfo, isOpen: Boolean(shows_fan_group) };
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.getDisplayGroupEntrance, ({ channelId }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    return { entrance: entranceOf(service, channelId, uid) };
  });
  router.rpc(Channel.method.updateDisplayGroupEntrance, ({ channelId, groupId, isOpen }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needManager(service, room, uid);
    // Checked only when another group is chosen. Switching the display of the present one, or
    // sending 0 to clear it, passes without.
    if (groupId && groupId !== room.fan_group) {
      const group = livingGroupOf(service, groupId);
      const isPrivate = Number(group.attribute) === GroupAttribute.PRIVATE;
      // What counts is the room's owner, not the manager who asks: the owner must be in the group,
      // and a private group must also be theirs.
      if (!isPresent(memberOf(service, groupId, room.owner_uid)) || (isPrivate && group.owner !== room.owner_uid)) {
        throw refusal(Code.PermissionDenied, 'NOT_THEIR_GROUP', 'Private groups can only be shared by owners');
      }
    }
    // Must come before the news, because entranceOf reads the stored choice. With groupId 0 it
    // finds no group, and the room is told the bare channelId.
    service.database.run('UPDATE room SET fan_group = ?, shows_fan_group = ? WHERE id = ?', [groupId, isOpen, channelId]);
    // To everybody alike, so without what only its members know.
    tellRoom(service, channelId, { case: 'displayGroupChanged', value: entranceOf(service, channelId, 0n) ?? { channelId } });
    return {};
  });
}
