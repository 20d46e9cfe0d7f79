/*
 * Checks that the groups, conversations, roles and applications on this device follow what happens
 * at the service, by push while signed in and by syncing at the next sign-in. Each test begins
 * with two new people: `me`, who is signed in here, and `ben`, who only calls the service. Calls
 * on `me.groups` go to the service directly, as from another device, while imported functions such
 * as `exitGroup` go through the app's own session. News arrives in its own time, so tests wait
 * with `until` on shared signals such as `groups` and `chats`.
 */
import '#freshIndexedDb';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { openUserDatabase } from '#core/database/database';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, endSession, sessionScope, startSession } from '#core/session';
import { chats, groupPeer, sendMessage, sessionIdOf } from '#features/chat';
import { startMessaging } from '#features/chat/syncing/messaging';
import { ApplicationAction } from '#proto/group/applications_pb';
import { GroupNotificationSetting, JoinStatus, MemberRole, ValidationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import type { Payload } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { createGroupModel } from './group';
import { createGroup, exitGroup, fetchGroupInfo, groups, isNotificationOff, keepGroups } from './groups';
import { createApplications, hasNewApplications, keepApplications } from './joining/applications';
import { groupRoleOf } from './members/roles';

const service = await connectToService();
// Bound to the app's scope and not to a session, so once is enough for all the sign-ins and
// sign-outs below.
beforeAll(async () => {
  keepPersonalPush(appScope);
});

const newPerson = (nickname: string) => signedInPerson(service, { nickname }, { groups: Group, chat: Messenger });
let me: ReturnType<typeof newPerson>;
let ben: ReturnType<typeof newPerson>;
/**
 * The order counts: `keepGroups` reads the stored groups from the database right away, so that
 * must be open, and `sessionScope()` is asked for only after the session has started.
 */
async function signIn() {
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
  await startMessaging(sessionScope());
  keepGroups(sessionScope());
}
beforeEach(async () => {
  [me, ben] = [newPerson('Ana'), newPerson('Ben')];
  await signIn();
});

/**
 * Gives the id of the notice when the payload is a system message of a group, and false or
 * undefined for anything else.
 */
const previewText = (payload: Payload | undefined) =>
  payload?.content.case === 'groupSystemMessage' && payload.content.value.targetPerspective?.id;
const text = (content: string) => ({ content: { case: 'textMessage', value: { content } } }) as const;
const write = (groupId: bigint, content: string) =>
  ben.chat.sendMessage({ receiver: { id: groupId, type: PeerType.GROUP }, payload: text(content), clientMessageId: 1n, clientTime: 1n });

test('members read what is written in a group, and it goes when they leave', async () => {
  const { groupId } = await ben.groups.createGroup({ name: 'Night owls' });
  const sessionId = sessionIdOf(groupPeer(groupId));
  // Before joining, the same call that succeeds further down has to be refused.
  expect(await sendMessage(groupPeer(groupId), text('Let me in'))).toBe(false);

  await me.groups.joinGroupWithValidation({ groupId });
  await until(() => expect(groups.value.get(groupId)).toMatchObject({ name: 'Night owls', memberNumber: 2 }));
  await write(groupId, 'Welcome');
  await until(() => expect(chats.value.get(sessionId)).toMatchObject({ title: 'Night owls', payload: text('Welcome') }));
  expect(await sendMessage(groupPeer(groupId), text('Hi'))).toBe(true);

  await exitGroup(groupId);
  // Leaving takes the conversation along, because nothing in it tells of a removal or a
  // disbanding.
  await until(() => expect([groups.value.has(groupId), chats.value.has(sessionId)]).toEqual([false, false]));
});

test.each(['looks on', 'is away'])('who %s while they are put out of a group, or it ends, is told in its conversation', async (where) => {
  // Sorted, because the two notices can arrive in either order.
  const news = () => [...chats.value.values()].map(({ payload, unreadCount }) => [previewText(payload), unreadCount]).sort();
  const groupIds = await Promise.all(
    ['Owls', 'Poets'].map(async (name) => {
      const { groupId } = await ben.groups.createGroup({ name });
      await me.groups.joinGroupWithValidation({ groupId });
      return groupId;
    }),
  );
  // Both groups have to be known here first: the sign-in after an absence must then correct stored
  // groups, not merely find none.
  await until(() => expect([groups.value.size, chats.value.size]).toEqual([2, 2]));
  // Without a session no push is taken in, so the next sign-in has to bring both the notices and
  // the end of the groups.
  if (where === 'is away') endSession();
  await ben.groups.dropOutGroup({ groupId: groupIds[0]!, uid: [me.uid] });
  await ben.groups.deleteGroup({ groupId: groupIds[1]! });
  if (where === 'is away') await signIn();
  await until(() => expect(groups.value.size).toBe(0));
  await until(() =>
    expect(news()).toEqual([
      ['group_notice_disbanded', 1],
      ['group_notice_removed_you', 1],
    ]),
  );
});

// The list is synced from the place kept in its own box, not from the newest version among the
// known groups. Were it the latter, fetching the second group first would skip the first one for
// good.
test('who comes straight into one group still learns of all the others', async () => {
  const [first, second] = await Promise.all(['Owls', 'Poets'].map(async (name) => (await ben.groups.createGroup({ name })).groupId));
  // Joining happens while nobody is signed in here, so no push can give the groups away early.
  endSession();
  for (const groupId of [first!, second!]) await me.groups.joinGroupWithValidation({ groupId });
  // Repeats the start of `signIn` by hand, since that would call `keepGroups` before the single
  // group is fetched.
  await openUserDatabase(me.uid);
  startSession(me.uid, me.token);
  await fetchGroupInfo(second!); // its conversation opens before the list of groups was asked for
  keepGroups(sessionScope());
  await until(() => expect([...groups.value.keys()].sort()).toEqual([first, second].sort()));
});

// With the setting on, joining only files an application. Being turned down must not block the
// next one, which waits for an answer again.
test('who is turned down is told, and can ask again', async () => {
  const { groupId } = await ben.groups.createGroup({ name: 'Poets', validationSetting: ValidationSetting.SETTING_ON });
  const ask = () => me.groups.joinGroupWithValidation({ groupId, joinReason: 'I write' });
  await ask();
  await ben.groups.replyApplication({ groupId, action: ApplicationAction.ACTION_REJECT });
  await until(() => expect([...chats.value.values()].map(({ payload }) => previewText(payload))).toEqual(['group_notice_declined']));
  expect(await ask()).toMatchObject({ joinStatus: JoinStatus.JOIN_VALIDATION });
});

test('who wants to be let in counts as new until the person has looked at their group, also behind a later one', async () => {
  keepApplications(sessionScope());
  const found = () => me.groups.createGroup({ name: 'Poets', validationSetting: ValidationSetting.SETTING_ON });
  const [first, second] = [await found(), await found()];
  // One after the other, so that the application to the second group is the later one.
  for (const { groupId } of [first, second]) await ben.groups.joinGroupWithValidation({ groupId, joinReason: 'I write' });
  await until(() => expect(hasNewApplications.value).toBe(true));
  // Reads the later application first. A single mark for everything up to some moment would
  // wrongly cover the earlier one in the other group as well.
  await createApplications(second.groupId, sessionScope()).markRead();
  expect(hasNewApplications.value).toBe(true);
  await createApplications(first.groupId, sessionScope()).markRead();
  expect(hasNewApplications.value).toBe(false);
});

test('what happened to a group meanwhile comes with the next sign-in', async () => {
  const { groupId } = await createGroup({ name: 'Readers' });
  endSession();
  // Ending the session empties the signal, but the stored row stays, so the next sign-in starts
  // from the old name and must replace it.
  expect(groups.value.size).toBe(0);
  await me.groups.updateGroup({ groupId, name: 'Poets' });
  await signIn();
  await until(() => expect(groups.value.get(groupId)?.name).toBe('Poets'));
});

// Once put out, the group is gone from `groups`, so the model falls back on the info it fetched
// itself. The push has to renew that copy, or the page would go on showing a member.
test('who is put out of a group sees it at once where they write', async () => {
  const { groupId } = await ben.groups.createGroup({ name: 'Owls' });
  await me.groups.joinGroupWithValidation({ groupId });
  const group = createGroupModel(groupId, sessionScope());
  await group.refresh();
  expect(group.info.value?.isInGroup).toBe(true);
  await ben.groups.dropOutGroup({ groupId, uid: [me.uid] });
  await until(() => expect(group.info.value?.isInGroup).toBe(false));
});

test('a new administrator has their mark at once where somebody sees them, and a former one has none after a start', async () => {
  const { groupId } = await ben.groups.createGroup({ name: 'Night owls' });
  const cleo = newPerson('Cleo');
  for (const { groups: calls } of [me, cleo]) await calls.joinGroupWithValidation({ groupId });
  // The same signal is watched through the pushes and the refresh below, so it has to change in
  // place.
  const role = groupRoleOf(groupId, cleo.uid);
  await until(() => expect(groups.value.has(groupId)).toBe(true));
  await ben.groups.setMemberRole({ groupId, uidList: [cleo.uid], role: MemberRole.ROLE_MANAGER });
  await until(() => expect(role.value).toBe(MemberRole.ROLE_MANAGER));

  // Written past the service's calls, so no push goes out and only the member list that `refresh`
  // loads can correct the role.
  service.database.run('UPDATE group_member SET role = 0 WHERE uid = ?', [cleo.uid]); // nobody has heard of it
  await createGroupModel(groupId, sessionScope().child('group')).refresh();
  expect(role.value).toBe(MemberRole.ROLE_NORMAL);
  await ben.groups.setMemberRole({ groupId, uidList: [cleo.uid], role: MemberRole.ROLE_MANAGER });
  await until(() => expect(role.value).toBe(MemberRole.ROLE_MANAGER));

  endSession();
  await ben.groups.setMemberRole({ groupId, uidList: [cleo.uid], role: MemberRole.ROLE_NORMAL });
  await signIn();
  // Holds without waiting, because the end of the session forgot the roles and the old mark cannot
  // come back from memory.
  expect(groupRoleOf(groupId, cleo.uid).value).toBe(MemberRole.ROLE_NORMAL);
});

test('a group that was silenced on another device is silent here, at once and after a start', async () => {
  const { groupId } = await ben.groups.createGroup({ name: 'Night owls' });
  await me.groups.joinGroupWithValidation({ groupId });
  await until(() => expect(groups.value.has(groupId)).toBe(true));
  // Calls the service directly instead of `setNotification`, which would update this device by
  // itself.
  const silence = (setting: GroupNotificationSetting) => me.groups.notificationSetting({ groupId, uid: me.uid, setting });
  await silence(GroupNotificationSetting.NOTIFICATION_OFF);
  await until(() => expect(isNotificationOff(groupId)).toBe(true));
  endSession();
  // Changed while signed out: the stored group still says it is silenced until the sync of the
  // settings corrects it.
  await silence(GroupNotificationSetting.NOTIFICATION_DEFAULT_ON);
  await signIn();
  // Checks for the group as well, since `isNotificationOff` is also false for a group that is not
  // known yet.
  await until(() => expect([groups.value.has(groupId), isNotificationOff(groupId)]).toEqual([true, false]));
});

test('a group that the person has founded on another device is here at once, with its conversation', async () => {
  // Goes past the app's `createGroup`, which would fetch the new group itself, so here it has to
  // arrive from the service unasked.
  const { groupId } = await me.groups.createGroup({ name: 'Readers' });
  await until(() => expect([groups.value.has(groupId), chats.value.has(sessionIdOf(groupPeer(groupId)))]).toEqual([true, true]));
});
