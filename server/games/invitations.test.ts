/*
 * Runs the game invitation calls against one shared service and checks what the receivers find
 * when they sync their messages. Each test signs in its own people, so rooms, blocks and messages
 * from one test don't count in the next. The tests follow an invitation from its sending to its
 * stored content, and the last one on to the answer. Order matters within a test: refusals are
 * checked first, then the missing condition is met and the same call is made again.
 */
import type { Client } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GameInvite, ImBaseSource, OpType } from '#proto/game/invite/invite_pb';
import { Group } from '#proto/group/group_pb';
import { GameInviteMessageStatus } from '#proto/messenger/invitations_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { ownRoomOf } from '#server/home/ownRoom';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();
type Games = Client<typeof GameInvite>;

test('somebody, or a group, is called from a conversation into the own room, in the words of who reads it', async () => {
  const [ana, ben] = [signedInPerson(service), signedInPerson(service, { language: 'ar' })];
  const games = callAs(service, GameInvite, ana.token);
  // An arrow function, because `theirs` is declared only on the next line: it is read when
  // `invite` runs, not when it is defined.
  const invite = () => games.createInvite({ place: { case: 'imBase', value: { targetUid: ben.uid, targetChannel: theirs } } });
  // The request names ben's room as the target, yet ana is still told to create one: the handler
  // looks up the caller's own room and doesn't read `targetChannel`.
  const theirs = createRoom(service, { ownerUid: ben.uid, name: 'Not hers', tabId: 301 });
  await expect(invite()).rejects.toThrow('create a room');

  const channelId = createRoom(service, { ownerUid: ana.uid, name: 'Ludo', tabId: 301, password: '4711' });
  // Both tries to enter are identical, so the invitation sent between them is what makes the
  // second one succeed.
  const enter = (as: typeof ana) => callAs(service, Channel, as.token).quickJoinChannel({ channelId, inviterUid: ana.uid });
  await expect(enter(ben)).rejects.toThrow('password');
  await invite();
  await enter(ben); // who is called needs no password
  const { syncMessages } = await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n });
  // Ben signed in with Arabic, so the tab name reaches him in Arabic, while the room's name stays
  // as ana wrote it.
  expect(syncMessages[0]?.message?.payload?.content).toMatchObject({
    case: 'gameInviteMessage',
    value: { channelId, channelName: 'Ludo', tabName: 'لودو' },
  });

  const { groupId } = await callAs(service, Group, ben.token).createGroup({ name: 'Players' });
  // Ana isn't in ben's group yet. The same call goes through once she has joined.
  await expect(games.shareGameInviteToGroup({ targetGroupList: [groupId] })).rejects.toThrow();
  await callAs(service, Group, ana.token).joinGroupWithValidation({ groupId });
  await games.shareGameInviteToGroup({ targetGroupList: [groupId] });
  const { result } = await callAs(service, Messenger, ben.token).syncGroupMessage({ group: { groupId } });
  // A group invitation has a content case of its own. The last message is taken, so it doesn't
  // matter what else the conversation holds before it.
  expect(result?.syncMessages.at(-1)?.message?.payload?.content).toMatchObject({
    case: 'groupGameInviteMessage',
    value: { channelId, tabName: 'لودو' },
  });
});

test('many are called into a room at once, and who has blocked the person stays in peace', async () => {
  const [ana, ben, cem] = [signedInPerson(service), signedInPerson(service), signedInPerson(service, {}, { friends: Friendship })];
  await cem.friends.block({ uid: ana.uid });
  const channelId = createRoom(service, { ownerUid: ana.uid, name: 'Ludo', tabId: 301, password: '4711' });
  const call = (inviteFriendsUidList: bigint[]) =>
    callAs(service, GameInvite, ana.token).createInvite({
      place: { case: 'channelShareBase', value: { channelId, inviteFriendsUidList } },
    });
  // Owning the room isn't enough for this way of calling: ana has to be present in it.
  await expect(call([ben.uid])).rejects.toThrow('enter the room');
  enterRoom(service, roomOf(service, channelId), ana.uid);
  // Cem's refusal is swallowed because ben was reached. With cem alone nobody is reached, so the
  // next call passes the refusal on.
  await call([ben.uid, cem.uid]);
  await expect(call([cem.uid])).rejects.toThrow();
  const received = async ({ token }: { token: string }) =>
    (await callAs(service, Messenger, token).sync({ sequenceId: 0n })).syncMessages.map(({ message }) => message?.payload?.content);
  const [invitation] = await received(ben);
  expect(invitation).toMatchObject({ case: 'channelShareMessage', value: { channelId } });
  // Neither the mixed call nor the one to cem alone has left him a message.
  expect(await received(cem)).toEqual([]);
});

test('the same question within a minute is one message, another game is another', async () => {
  const [ana, ben] = [signedInPerson(service), signedInPerson(service)];
  // Three questions make two messages: both for 301 share receiver, device text and time slot, so
  // the second is a repeat, while 101 changes the device text.
  for (const tabId of [301n, 301n, 101n]) {
    const place = { case: 'imBase', value: { targetUid: ben.uid, tabId, source: ImBaseSource.SOURCE_FROM_IM } } as const;
    await callAs(service, GameInvite, ana.token).createInvite({ place });
  }
  expect((await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n })).syncMessages).toHaveLength(2);
});

test('who is asked to play says yes once, and both are led to one room', async () => {
  const [ana, ben] = [signedInPerson(service), signedInPerson(service)];
  // `map` gives an array of unknown length, so the cast restores the pair.
  const [anas, bens] = [ana, ben].map(({ token }) => callAs(service, GameInvite, token)) as [Games, Games];
  const invitation = async () => {
    const place = { case: 'imBase', value: { targetUid: ben.uid, tabId: 301n, source: ImBaseSource.SOURCE_FROM_IM } } as const;
    await anas.createInvite({ place });
    const { syncMessages } = await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n });
    return syncMessages.at(-1)!.message!;
  };
  const { messageId } = await invitation();
  const accept = { op: OpType.OP_TYPE_ACCEPT, messageId };
  // Ana sent the question, and only its receiver may answer, so for her it counts as not found.
  await expect(anas.disposeInvite(accept)).rejects.toThrow('isn’t there');
  await bens.disposeInvite(accept);
  // The first yes changed the status, and an invitation that no longer has the normal status can't
  // be answered again.
  await expect(bens.disposeInvite(accept)).rejects.toThrow('run out');
  // Must be read after the yes: ana has no room until ben's acceptance creates one.
  const value = { status: GameInviteMessageStatus.STATUS_ACCEPT, channelId: ownRoomOf(service, ana.uid)!.id };
  for (const { token } of [ana, ben]) {
    const { syncMessages } = await callAs(service, Messenger, token).sync({ sequenceId: 0n });
    // The expected array has one element, so this also proves that the answer rewrote the existing
    // message for both sides instead of adding a second one.
    expect(syncMessages.map(({ message }) => message?.payload?.content)).toMatchObject([{ value }]);
  }
});
