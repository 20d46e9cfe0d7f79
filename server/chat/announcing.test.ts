/*
 * Checks what reaches tellDevices when people talk in a group, give a gift or ask somebody to
 * play. The real calls go through the service, while tellDevices is a mock whose calls are the
 * only thing compared. Both tests share one service and one mock, so told() has to empty the list
 * of calls as it reads it.
 */
import { expect, test, vi } from 'vitest';
import { ALL_MEMBERS_ID, mentionTag } from '#core/mentions';
import { GameInvite, ImBaseSource } from '#proto/game/invite/invite_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GroupNotificationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { setFollow } from '#server/contacts/follows';
import { tellDevices } from '#server/devices/news';
import { signedInPerson, useService } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';

// Only tellDevices is replaced; whatever else the module exports stays real, since other code of
// the service may need it.
vi.mock('#server/devices/news', async (original) => ({ ...(await original<object>()), tellDevices: vi.fn() }));
const service = await useService();
/**
 * splice(0) takes the calls out of the mock while reading them, so a second told() shows only what
 * has come since the first. The service argument is dropped, and of the news only title and body
 * are kept.
 */
const told = () =>
  vi
    .mocked(tellDevices)
    .mock.calls.splice(0)
    .map(([, uid, { title, body }]) => [uid, title, body]);

test('who has closed the app hears of a group when they are called there, and only who looks after it calls all', async () => {
  const person = (nickname: string) => signedInPerson(service, { nickname }, { chat: Messenger, groups: Group });
  const [ana, ben, cleo] = [person('Ana'), person('Ben'), person('Cleo')];
  const { groupId } = await ana.groups.createGroup({ name: 'Tea' });
  for (const { groups } of [ben, cleo]) await groups.joinGroupWithValidation({ groupId });
  // Even words without a mention go out as an atMessage, so it is the tags inside the text, not
  // the kind of message, that decide who is called.
  const say = ({ chat }: typeof ana, content: string) =>
    chat.sendMessage({ receiver: { id: groupId, type: PeerType.GROUP }, payload: { content: { case: 'atMessage', value: { content } } } });
  const all = mentionTag(ALL_MEMBERS_ID, 'All');

  await say(ana, 'How are you?');
  expect(told()).toEqual([]);
  await say(ben, `${mentionTag(cleo.uid, 'Cleo')} are you there?`);
  expect(told()).toEqual([[cleo.uid, 'Tea', 'Ben: @Cleo are you there?']]);
  // Cleo is silenced before everybody is called, and Ana is left out as the sender, so that of the
  // three only Ben remains.
  await cleo.groups.notificationSetting({ groupId, setting: GroupNotificationSetting.NOTIFICATION_OFF });
  await say(ana, `${all} tomorrow at eight!`);
  expect(told()).toEqual([[ben.uid, 'Tea', 'Ana: @All tomorrow at eight!']]);
  await expect(say(ben, `${all} look!`)).rejects.toThrow('owner and administrators');
});

test('who has closed the app hears of a gift as well, and of who would like to play, unless they don’t want to', async () => {
  const ana = signedInPerson(service, { nickname: 'Ana' }, { games: GameInvite, gifts: GiftSrv });
  const ben = signedInPerson(service, { nickname: 'Ben' }, { games: GameInvite });
  const ask = (tabId: bigint) =>
    ana.games.createInvite({ place: { case: 'imBase', value: { targetUid: ben.uid, tabId, source: ImBaseSource.SOURCE_FROM_IM } } });
  moveCoins(service, { requestId: 'for a gift', to: ana.uid, amount: 5000, reason: 'test' });
  await ana.gifts.givingImGift({ receiver: ben.uid, giftId: 11n, amount: 1 });
  setFollow(service, ben.uid, ana.uid);
  await ask(301n);
  await ask(301n); // is still the same question
  // The next question is for another tab than 301, so that its silence comes from this setting and
  // not from its being a repeated question.
  await ben.games.inviteSetting({ setting: { disable: true } });
  await ask(101n);
  expect(told()).toEqual([
    [ben.uid, 'Ana', 'Gift'],
    [ben.uid, 'Ana', 'Shall we play?'],
  ]);
});
