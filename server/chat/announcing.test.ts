import { expect, test, vi } from 'vitest';
import { ALL_MEMBERS_ID, mentionTag } from '#core/mentions';
import { GroupNotificationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { tellDevices } from '#server/devices/news';
import { signedInPerson, useService } from '#server/testing';

vi.mock('#server/devices/news', async (original) => ({ ...(await original<object>()), tellDevices: vi.fn() }));
const service = await useService();

test('who has closed the app hears of a group when they are called there, and only who looks after it calls all', async () => {
  const person = (nickname: string) => signedInPerson(service, { nickname }, { chat: Messenger, groups: Group });
  const [ana, ben, cleo] = [person('Ana'), person('Ben'), person('Cleo')];
  const { groupId } = await ana.groups.createGroup({ name: 'Tea' });
  for (const { groups } of [ben, cleo]) await groups.joinGroupWithValidation({ groupId });
  const say = ({ chat }: typeof ana, content: string) =>
    chat.sendMessage({ receiver: { id: groupId, type: PeerType.GROUP }, payload: { content: { case: 'atMessage', value: { content } } } });
  const told = () =>
    vi
      .mocked(tellDevices)
      .mock.calls.splice(0)
      .map(([, uid, { title, body }]) => [uid, title, body]);
  const all = mentionTag(ALL_MEMBERS_ID, 'All');

  await say(ana, 'How are you?');
  expect(told()).toEqual([]);
  await say(ben, `${mentionTag(cleo.uid, 'Cleo')} are you there?`);
  expect(told()).toEqual([[cleo.uid, 'Tea', 'Ben: @Cleo are you there?']]);
  await cleo.groups.notificationSetting({ groupId, setting: GroupNotificationSetting.NOTIFICATION_OFF });
  await say(ana, `${all} tomorrow at eight!`);
  expect(told()).toEqual([[ben.uid, 'Tea', 'Ana: @All tomorrow at eight!']]);
  await expect(say(ben, `${all} look!`)).rejects.toThrow('owner and administrators');
});
