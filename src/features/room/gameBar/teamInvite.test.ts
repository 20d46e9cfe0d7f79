/*
 * Follows one team invite through the test service, from the message that starts it to its end.
 * Three people share a room, and the client under test enters last, so the invite has to reach it
 * although it was sent before.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { endTeamInvite, joinTeam } from '#server/room/outsideGame/teamInvites';
import { createRoom } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';

const service = await connectToService();

test('a link into somebody’s team stands there for all, also for who comes later, until they have enough players', async () => {
  const newPerson = () => signedInPerson(service, {}, { room: Channel });
  const [me, host, friend] = [newPerson(), newPerson(), newPerson()];
  const channelId = createRoom(service, { ownerUid: host.uid, name: 'Squad', tabId: 202 });
  for (const { room } of [host, friend]) await room.quickJoinChannel({ channelId });
  const teamLink = 'https://ff.garena.com/team/1';
  // Sending a message with a team link is all it takes to start the invite; no separate call
  // creates it.
  await host.room.sendImMessage({ channelId, message: { content: { case: 'teamLink', value: { teamLink } } } });

  startSession(me.uid, me.token);
  const { teamInvite } = await joinChannel({ channelId });
  const players = () => teamInvite.current.value?.players.map(({ uid }) => uid);
  // The host counts as a player from the start, before anybody joins.
  await until(() => expect(players()).toEqual([host.uid]));
  expect(teamInvite.current.value?.inviteInfo?.gameLink).toBe(teamLink);
  await teamInvite.join();
  // The friend joins straight on the server, without a client of their own: host, me and friend
  // make three.
  joinTeam(service, channelId, friend.uid);
  await until(() => expect(players()).toHaveLength(3));

  // Somebody other than the initiator can't end the invite, so the three players remain.
  endTeamInvite(service, channelId, me.uid); // not theirs
  expect(players()).toHaveLength(3);
  endTeamInvite(service, channelId, host.uid);
  // Undefined, not an empty list: the whole invite is gone.
  await until(() => expect(players()).toBeUndefined());
});
