/*
 * Plays a room through the test service: two people tell team codes while a third joins as the
 * client under test. It checks `teamCode` both as messages arrive live and as it is rebuilt from
 * the history on joining. The steps build on each other, since each expected code depends on who
 * sits and what was told before.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { TeamCodeMessageSchema } from '#proto/channel/chat_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { createRoom } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../../entry/joining';

const service = await connectToService();
const newPerson = () => signedInPerson(service, {}, { room: Channel, rooms: TopicChannel });

const PUBG = 203;
const FREE_FIRE = 202;

test('the code to a team is the latest of those who still sit, and goes with the game', async () => {
  const [me, first, second] = [newPerson(), newPerson(), newPerson()];
  const channelId = createRoom(service, { ownerUid: first.uid, name: 'Squad', tabId: PUBG });
  // Joining comes first, then the request for a seat.
  const sit = async ({ room }: typeof me) => {
    await room.quickJoinChannel({ channelId });
    await room.operateMic({ channelId, operation: { case: 'holdMicReq', value: {} } });
  };
  const tell = ({ room }: typeof me, copyString: string) =>
    room.sendImMessage({ channelId, message: { content: { case: 'teamCode', value: create(TeamCodeMessageSchema, { copyString }) } } });
  const standUp = ({ room }: typeof me) => room.operateMic({ channelId, operation: { case: 'releaseMicReq', value: {} } });
  await sit(first);
  await sit(second);
  await tell(first, '1111');
  await tell(second, '2222');
  // This happens before the client joins, so it meets '2222' only in the history, from somebody
  // without a seat, and has to pass over it.
  await standUp(second);

  startSession(me.uid, me.token);
  const room = await joinChannel({ channelId });
  const code = (expected: string) => until(() => expect(room.gameIds.teamCode.value).toBe(expected));
  await code('1111');
  await sit(second);
  await tell(second, '3333');
  await code('3333');
  await standUp(second);
  // The code of the first person was kept beside the newer one, so it comes back without being
  // told again.
  await code('1111');

  await first.rooms.switchTab({ channelId, tabId: FREE_FIRE });
  // The first person still sits here: it is the change of game that drops the code.
  await code('');
  await tell(first, '4444');
  await code('4444');
  // Ending the scope and joining anew leaves the history as the only source of '4444', which was
  // told after the change of game.
  room.scope.end();
  const again = await joinChannel({ channelId });
  await until(() => expect(again.gameIds.teamCode.value).toBe('4444'));
  await first.rooms.switchTab({ channelId, tabId: PUBG });
  again.scope.end();
  const last = await joinChannel({ channelId });
  // No code is known before the history is read either, so checking at once would prove nothing.
  // The lines of the chat show that it has arrived.
  await until(() => expect(last.chat.lines.value.length).toBeGreaterThan(3));
  expect(last.gameIds.teamCode.value).toBe('');
});
