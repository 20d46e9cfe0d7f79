/*
 * Checks what the service itself puts into conversations: questions, proposals and invitations
 * between confidants, and notes about growing closer, as well as the refusals after a block.
 * People act through the real calls, and the results are read back from their message streams with
 * sync. The tests share one service and one counter of message ids, but each makes people of its
 * own, so their streams do not mix.
 */
import { expect, test } from 'vitest';
import { ChampionService } from '#proto/champion/champion_pb';
import { Channel } from '#proto/channel/channel_pb';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { InviteSource } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { CloseFriendInvitationMessageInvitationStatus as Status } from '#proto/messenger/invitations_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { OfficialChatMessageOfficialType as Official } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { createTeam } from '#server/championship/membership';
import { gamesAhead, modes } from '#server/championship/schedule';
import { bringCloser } from '#server/contacts/intimacy';
import { createRoom } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();
/**
 * The age of an account is set directly in the database, as no call could make it older. Without
 * an argument it is 30 days; person(1) was created 86,400,000 milliseconds ago and so counts as a
 * newcomer.
 */
const person = (days = 30) => {
  const one = signedInPerson(service, {}, { chat: Messenger, confidants: CloseFriend });
  service.database.run('UPDATE account SET created_at = ? WHERE uid = ?', [Date.now() - days * 86_400_000, one.uid]);
  return one;
};
type Person = ReturnType<typeof person>;

/**
 * Counted up before each use and shared by all tests, so no two messages written here carry the
 * same id.
 */
let clientMessageId = 0n;
const write = (from: Person, to: Person) =>
  from.chat.sendMessage({
    receiver: { id: to.uid, type: PeerType.USER },
    payload: { content: { case: 'textMessage', value: { content: 'Hi' } } },
    clientMessageId: ++clientMessageId,
  });
/**
 * Reads the whole stream from sequence 0 and takes its last entry. It needs at least one message
 * there: on an empty stream it throws.
 */
const latestOf = async ({ chat }: Person) => (await chat.sync({ sequenceId: 0n })).syncMessages.at(-1)!.message!;

test('a question comes from the service, and each of the two answers it once', async () => {
  const [ana, ben, eve] = [person(), person(), person()];
  // The sender supplies an option text of their own. The two options expected below show that the
  // service puts its own question in the place of what was sent.
  await ana.chat.sendMessage({
    receiver: { id: ben.uid, type: PeerType.USER },
    payload: { content: { case: 'question', value: { optionList: [{ message: { defaultValue: 'Forged' } }] } } },
    clientMessageId: ++clientMessageId,
  });
  // Read anew for each check, because answers change the message that is already there. Throwing
  // on another kind also narrows the type, so that optionList can be reached.
  const read = async () => {
    const { messageId, payload: shown } = await latestOf(ana);
    const { content } = shown!;
    if (content.case !== 'question') throw new Error('no question');
    return { messageId, ...content.value };
  };
  const { messageId, optionList } = await read();
  expect(optionList).toHaveLength(2);
  const [first, second] = optionList.map(({ message }) => message!.id) as [string, string];
  expect(first).not.toBe('');

  // Eve has no part in this conversation, so knowing both ids does not let her answer.
  await expect(eve.chat.replyQuestion({ messageId, optionId: first })).rejects.toThrow();
  await ben.chat.replyQuestion({ messageId, optionId: first });
  // A second answer is no error but changes nothing: Ben stays under the first option. Ana then
  // chooses the same one, which gives [[ben, ana], []], in the order of answering.
  await ben.chat.replyQuestion({ messageId, optionId: second });
  await ana.chat.replyQuestion({ messageId, optionId: first });
  expect((await read()).optionList.map(({ chooser }) => chooser)).toEqual([[ben.uid, ana.uid], []]);
  // The first column is who blocks, the second who is blocked: here Ana has blocked Ben, and so it
  // is Ben's answer that is refused.
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [ana.uid, ben.uid]);
  await expect(ben.chat.replyQuestion({ messageId, optionId: first })).rejects.toThrow('messages from you');
});

test('a newcomer is taken along by one, and what others have asked is over then', async () => {
  const [ana, eve, zoe, ben] = [person(), person(), person(), person(1)];
  await expect(ana.confidants.sendInvitation({ receiverUid: ben.uid })).rejects.toThrow('three messages');
  // Exactly the three messages that the refusal above asks for, with both sides having written at
  // least once.
  const talk = async (mentor: Person) => {
    await write(mentor, ben);
    await write(ben, mentor);
    await write(mentor, ben);
  };
  // Messages with a status other than zero are left out, so a proposal that has been taken back no
  // longer counts, though its entry is still in the stream.
  const proposalsFor = async ({ chat }: Person) => {
    const { syncMessages } = await chat.sync({ sequenceId: 0n });
    const there = syncMessages.filter(({ message }) => !message!.messageStatus).map(({ message }) => message!.payload!.content);
    return there.filter(
      ({ case: kind, value }) => kind === 'officialChatMessage' && value.officialType === Official.TYPE_SEND_CLOSE_FRIEND_INVITATION,
    ).length;
  };
  // Zoe gets the proposal but does not act on it. This leaves three cases for the end: an
  // invitation that is accepted, one that loses to it, and a proposal that was not followed.
  for (const mentor of [ana, eve, zoe]) {
    await talk(mentor);
    expect(await proposalsFor(mentor)).toBe(1);
    if (mentor !== zoe) await mentor.confidants.sendInvitation({ receiverUid: ben.uid });
  }
  // Gives the status of the first invitation in the stream, or undefined if there is none.
  const statusFor = async ({ chat }: Person) => {
    const { syncMessages } = await chat.sync({ sequenceId: 0n });
    const contents = syncMessages.map(({ message }) => message!.payload!.content);
    return contents.find((content) => content.case === 'closeFriendInvitationMessage')?.value.invitationStatus;
  };
  // This has to be Ana's invitation itself. It is the last entry in her stream because the talks
  // of Eve and Zoe with Ben since then do not touch it; anything written to Ana in between would
  // break the reply below.
  const { messageId } = await latestOf(ana);
  await ben.confidants.replyInvitation({ senderUid: ana.uid, isAccepted: true, messageId });
  expect([await statusFor(ana), await statusFor(eve)]).toEqual([Status.ACCEPT, Status.INVALID]);
  await expect(eve.confidants.sendInvitation({ receiverUid: ben.uid })).rejects.toThrow('confidant already');
  // Three more messages would have brought a proposal before; now that Ben has a confidant they
  // bring none, and the older ones are gone too.
  await talk(zoe);
  for (const mentor of [ana, eve, zoe]) expect(await proposalsFor(mentor)).toBe(0);
});

test('nobody follows the invitation of somebody whom they have blocked', async () => {
  const [ana, ben] = [
    signedInPerson(service, {}, { groups: Group, rooms: Channel, relations: Friendship, teams: ChampionService }),
    signedInPerson(service, {}, { groups: Group, rooms: Channel, relations: Friendship, teams: ChampionService }),
  ];
  const { groupId } = await ana.groups.createGroup({ name: 'Tea' });
  const roomId = createRoom(service, { ownerUid: ana.uid, name: 'Tea', tabId: 101 });
  const { inviteId } = await ana.relations.inviteRelation({ targetUid: ben.uid, type: RelationShipType.RelationType_FRIEND });
  const team = createTeam(service, gamesAhead(modes[0]!, service.now())[0]!, ana.uid);
  // Ben blocks Ana only after the group, the room, the relation invitation and the team exist. The
  // calls below therefore fail because of the block and not because there is nothing to join.
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [ben.uid, ana.uid]);
  // Four different areas have to refuse with the same words. For the team, even looking at the
  // invitation is refused.
  const answers = [
    ben.groups.joinGroupWithValidation({ groupId, joinSource: { inviteSource: InviteSource.INVITE_SOURCE_IM, inviteId: ana.uid } }),
    ben.rooms.quickJoinChannel({ channelId: roomId, inviterUid: ana.uid }),
    ben.relations.respondRelationInvite({ inviteId, accept: true }),
    ben.teams.getTeamInviteInfoV2({ teamId: team.id, gameId: team.game_id }),
  ];
  for (const answer of answers) await expect(answer).rejects.toThrow('blocked this person');
});

test('who comes closer reads of it where they have written to each other, and nowhere else', async () => {
  const [ana, ben] = [person(), person()];
  // The same step is taken twice with the same amount. Before any message it leaves the stream
  // empty; after a single one from Ana, both of them find the note as their latest message.
  bringCloser(service, ana.uid, ben.uid, 100);
  expect((await ana.chat.sync({ sequenceId: 0n })).syncMessages).toEqual([]);
  await write(ana, ben);
  bringCloser(service, ana.uid, ben.uid, 100);
  for (const one of [ana, ben]) expect((await latestOf(one)).payload?.content.case).toBe('officialChatMessage');
});
