/*
 * Tries what can be done to a room as a guest, an administrator, a super administrator and the
 * owner, and compares who gets through with who is listed for it. The set-up at the top builds one
 * service, one room and its roles, which the rows of the table share. A row hands its call over as
 * a function, and the test runs it for the four callers in turn, from the lowest rank up. What one
 * row changes is still there for the next, so the order of the rows matters.
 */
import type { Client } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole, CloseToTalk } from '#proto/core/enums_pb';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { createGroup } from '#server/groups/membership';
import { signedInPerson, useService } from '#server/testing';
import { enterRoom } from './presence';
import { createRoom, roomOf } from './rooms';
import { Named } from './settings';

const service = await useService();
const newPerson = () => signedInPerson(service, {}, { room: Channel, topic: TopicChannel });

/**
 * The stranger never makes a call: they are the one who is silenced, allowed to speak again and
 * named.
 */
const [owner, manager, helper, guest, stranger] = [newPerson(), newPerson(), newPerson(), newPerson(), newPerson()];
const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Tea', tabId: 101 });
for (const { uid } of [owner, manager, helper, guest, stranger]) enterRoom(service, roomOf(service, channelId), uid);
const add = (targetUid: bigint, role: ChannelAdminRole) => ({ channelId, targetUid, op: OperateAdminOp.ADD, role });
// These run before the table because the ranks come from them: the owner counts as 0, the manager
// as 1, the helper as 2, and guest and stranger as 3 in ranksOver.
await owner.room.operateAdmin(add(manager.uid, ChannelAdminRole.SUPER_ADMIN));
await owner.room.operateAdmin(add(helper.uid, ChannelAdminRole.ADMIN));
const groupId = createGroup(service, { owner: owner.uid, name: 'Tea club' }, []);

interface Calls {
  room: Client<typeof Channel>;
  topic: Client<typeof TopicChannel>;
}
type Act = (calls: Calls) => Promise<unknown>;
type Info = NonNullable<Parameters<Client<typeof Channel>['updateChannel']>[0]['info']>;
/**
 * Takes the setting first and the caller later, so that a row can be written down before it is
 * known who tries it.
 */
const set =
  (flag: number, info: Info): Act =>
  ({ room }) =>
    room.updateChannel({ channelId, flag: BigInt(flag), info });
/**
 * Without a role the stranger ranks below the helper too (2 < 3), so silencing them depends on the
 * caller's role alone.
 */
const targetUidList = [stranger.uid];

/**
 * Written in the order in which the callers are tried, since the lists are compared place by
 * place.
 */
const keepers = ['helper', 'manager', 'owner'];
const heads = ['manager', 'owner'];

// The rows that name somebody have to stay last, and in this order. Once the stranger is an
// administrator, the helper no longer ranks over them (2 < 2 fails) and could not silence them.
// Once they are a super administrator, the manager could not name them an administrator either.
test.each<[what: string, who: string[], act: Act]>([
  ['read who looks after the room', ['guest', ...keepers], ({ room }) => room.getChannelDetails({ channelId })],
  ['name it', keepers, set(Named.name, { name: 'More tea' })],
  ['change its picture', keepers, ({ room }) => room.uploadChannelAvatar({ channelId })],
  ['take its picture away', keepers, set(Named.picture, { roomPictureUrl: '' })],
  ['welcome others', keepers, set(Named.welcome, { welcomeMessage: 'Sit down' })],
  ['describe it', keepers, set(Named.topic, { topic: 'Tea' })],
  ['lock it', keepers, set(Named.password, { password: '4711' })],
  ['open it', keepers, set(Named.password, { password: '' })],
  ['close the chat', keepers, set(Named.talk, { closeToTalk: CloseToTalk.NOT_ALLOWED })],
  ['forbid pictures', keepers, set(Named.figures, { prohibitionOfFigure: true })],
  ['choose its background', keepers, ({ topic }) => topic.setChannelBackground({ channelId, decorationId: 2n })],
  ['send a background', keepers, ({ topic }) => topic.customChannelBackgroundUploadUrl({ channelId })],
  ['choose its group', keepers, ({ room }) => room.updateDisplayGroupEntrance({ channelId, groupId, isOpen: true })],
  ['make another kind of it', keepers, ({ topic }) => topic.switchTab({ channelId, tabId: 102 })],
  [
    'lock the seats',
    keepers,
    ({ room }) => room.operateMic({ channelId, operation: { case: 'multiSetMicStatusReq', value: { newStatus: MicStatus.LOCK } } }),
  ],
  ['read who may not speak', keepers, ({ room }) => room.getChannelMemberList({ channelId, selection: { case: 'blockReq', value: {} } })],
  [
    'silence somebody',
    keepers,
    ({ room }) => room.operateSpeakingPermission({ channelId, operation: { case: 'forbidUser', value: { targetUidList } } }),
  ],
  [
    'let them speak again',
    keepers,
    ({ room }) => room.operateSpeakingPermission({ channelId, operation: { case: 'permitUser', value: { targetUidList } } }),
  ],
  ['call for company', heads, ({ topic }) => topic.publishChannel({ channelId, tabId: 202 })],
  ['end the call', heads, ({ topic }) => topic.cancelPublishChannel({ channelId })],
  ['name helpers', heads, ({ room }) => room.operateAdmin(add(stranger.uid, ChannelAdminRole.ADMIN))],
  ['name managers', ['owner'], ({ room }) => room.operateAdmin(add(stranger.uid, ChannelAdminRole.SUPER_ADMIN))],
])('to %s is for %j', async (_, who, act) => {
  const allowed: string[] = [];
  for (const [name, person] of Object.entries({ guest, helper, manager, owner })) {
    // An error without a reason among its details is kept itself, so that the comparison below
    // fails and shows it.
    const reason = await act(person).then(
      () => 'allowed',
      (error) => error.findDetails(ErrorInfoSchema)[0]?.reason ?? error,
    );
    // A refusal has to be for want of permission. A call that fails for another reason fails the
    // test instead of passing as a refusal.
    if (reason === 'allowed') allowed.push(name);
    else expect(reason).toBe('NO_PERMISSION');
  }
  expect(allowed).toEqual(who);
});
