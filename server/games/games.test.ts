/*
 * Tests matches through a running service: people sign in, take seats, join over the API, and play
 * through `play` with the code that they get for a game. The first half is about the course of a
 * match and those who leave it, by will or by a lost line; the second half is about people of the
 * world who join as company when `playAlong` is called. Where time matters, a copy of the service
 * with another clock is handed in, so no test has to wait for minutes to pass.
 */
import { expect, test, vi } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { MinigameStatus } from '#proto/channel/seats_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { GameSetStatus, MiniGame } from '#proto/minigame/minigame_pb';
import { Profile } from '#proto/profile/profile_pb';
import { createRandom } from '#server/base/random';
import { setFollow } from '#server/contacts/follows';
import { sweepRooms } from '#server/room/heartbeat';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { leaveSeat, takeSeat } from '#server/room/seats';
import { startService } from '#server/start';
import { callAs, signedInPerson, useService } from '#server/testing';
import { until } from '#testing';
import { matchOf } from './gameSets';
import { playAlong, promiseToPlay } from './life';
import { play } from './play';
import { describeSeason } from './seasons';

const service = await useService({ world: 'still' });

/**
 * Gives a new Ludo room, with Ana as its owner, in which both sit but neither has joined the game.
 * Each test that calls it gets people and a room of its own, though the service is shared.
 */
async function seatedPeople() {
  const people = ['Ana', 'Ben'].map((nickname) => signedInPerson(service, { nickname }));
  const channelId = createRoom(service, { ownerUid: people[0]!.uid, name: 'Ludo', tabId: 301 });
  const players = people.map(({ uid, token }) => {
    enterRoom(service, roomOf(service, channelId), uid);
    takeSeat(service, channelId, uid);
    return {
      uid,
      api: callAs(service, MiniGame, token),
      profiles: callAs(service, Profile, token),
      people: callAs(service, Friendship, token),
      heart: callAs(service, Heartbeat, token),
    };
  });
  // A room without a stored match already answers with a number for its set, which the calls to
  // join and start then name.
  const { currentGameSet } = await players[0]!.api.getChannelCurrentGameSet({ channelId });
  return { channelId, ana: players[0]!, ben: players[1]!, gameSetId: currentGameSet!.setId };
}

test('two people join, one starts when both are ready, and they throw in turn until somebody wins', async () => {
  const { channelId, ana, ben, gameSetId } = await seatedPeople();
  const set = { channelId, gameSetId };
  await ana.api.joinAndSetReady(set);
  await ben.api.join(set);
  // Ben has joined but isn't ready, so not even the leader can start.
  await expect(ana.api.start(set)).rejects.toThrow('ready');
  await ben.api.setReady(set);
  // Ana joined before him, and the start belongs to the first in the list.
  await expect(ben.api.start(set)).rejects.toThrow('first');
  await ana.api.start(set);
  // The start alone makes them recent players of each other; nobody has thrown yet.
  const { players, loadMore } = await ben.profiles.getRecentPlayersV2({});
  expect([players.map(({ userInfo }) => userInfo?.uid), loadMore.length]).toEqual([[ana.uid], 0]);
  expect((await ben.profiles.getRecentPlayersV2({ excludeChannel: [channelId] })).players).toEqual([]);
  expect(await ben.people.getUserCounts({ uid: ben.uid })).toMatchObject({ recentPlayCount: 1 });

  const codes = await Promise.all([ana, ben].map(async ({ api }) => (await api.getIdToken({ cpId: 1, gameId: 301 })).idToken));
  const before = play(service, { code: codes[0] });
  // A throw out of turn is ignored without an error: apart from the time left, Ben sees what Ana
  // saw before.
  expect(play(service, { code: codes[1], wants: 'throw' })).toEqual({ ...before, leftMs: expect.any(Number) }); // not Ben's turn
  // Chance decides how long a match takes. The bound lets the test fail at the checks below,
  // rather than run forever, if a match didn't end.
  for (let throws = 0; throws < 2000 && !('isOver' in play(service, { code: codes[0] })!); throws++) {
    for (const code of codes) {
      // Both try each time, and whoever isn't on turn gets no choices and walks nowhere.
      const { choices = [] } = play(service, { code, wants: 'throw' }) as { choices?: number[] };
      if (choices.length) play(service, { code, wants: 'walk', piece: choices[0] });
    }
  }
  const { currentGameSet: next } = await ana.api.getChannelCurrentGameSet({ channelId });
  // The end of the match has already opened the next set, one number higher.
  expect(next).toMatchObject({ setId: gameSetId + 1n, status: GameSetStatus.NOT_STARTED });
  // One character more spoils the code, and the answer is nothing at all instead of an error.
  expect(play(service, { code: `${codes[0]}x` })).toBeUndefined();
  const { players: season } = describeSeason(service, ana.uid, { language: 'en', game: '301' });
  // Either of them may have won, so the rows are compared without names: first the winner, then
  // the loser.
  expect(season.map(({ points, exp }) => [points, exp])).toEqual([
    [12, 15],
    [0, 10], // nobody falls below nothing
  ]);
});

// Runs twice, as getting up from the seat and leaving the room altogether must have the same
// effect on the game.
test.each([leaveRoom, leaveSeat])('only who sits joins, and whoever gets up leaves the game: %o', async (getUp) => {
  const { channelId, ana, ben, gameSetId } = await seatedPeople();
  // In the room but on no seat, which is not enough to join.
  const guest = signedInPerson(service);
  enterRoom(service, roomOf(service, channelId), guest.uid);
  await expect(callAs(service, MiniGame, guest.token).join({ channelId, gameSetId })).rejects.toThrow('seat');
  for (const { api } of [ana, ben]) await api.joinAndSetReady({ channelId, gameSetId });
  const howFull = await callAs(service, Channel, guest.token).checkAutoInviteMic({ channelId });
  expect(howFull).toMatchObject({ joinCount: 2, maxGamerCount: 4, minigameStatus: MinigameStatus.READY });
  getUp(service, ana.uid);
  // Reads the table directly: a request for the current set would itself take Ana out, and the
  // test would no longer show that the service does so unasked.
  const playersOf = () => service.database.get<{ players: string }>('SELECT players FROM game_set WHERE room_id = ?', [channelId])!.players;
  await until(() => expect(playersOf()).not.toContain(`${ana.uid}`));
  const { currentGameSet } = await ben.api.getChannelCurrentGameSet({ channelId });
  // Ana was the leader; with her gone, Ben moves up to the first place and leads.
  expect(currentGameSet).toMatchObject({ leader: ben.uid, players: [{ uid: ben.uid }] });
});

test('whoever leaves a match before its end has lost it', async () => {
  const { channelId, ana, ben, gameSetId } = await seatedPeople();
  for (const { api } of [ana, ben]) await api.joinAndSetReady({ channelId, gameSetId });
  await ana.api.start({ channelId, gameSetId });
  // Only the seat is given up here. The request that follows finds her missing, and with one
  // player left the match is over.
  leaveSeat(service, ana.uid);
  expect((await ben.api.getChannelCurrentGameSet({ channelId })).currentGameSet?.status).toBe(GameSetStatus.NOT_STARTED);
  const { players } = describeSeason(service, ben.uid, { language: 'en', game: '301' });
  const expOf = (uid: bigint) => players.find(({ link }) => link.endsWith(`${uid}`))?.exp;
  // Ben has the 15 of a winner. Ana gets the same 10 as somebody who played to the end and lost.
  expect([ben, ana].map(({ uid }) => expOf(uid))).toEqual([15, 10]);
});

test('who loses the network in a match has a minute to come back', async () => {
  const { channelId, ana, ben, gameSetId } = await seatedPeople();
  for (const { api } of [ana, ben]) await api.joinAndSetReady({ channelId, gameSetId });
  await ana.api.start({ channelId, gameSetId });
  // Sends one beat and ends, so the connection closes right after the service has learned that the
  // person is there.
  async function* beat() {
    yield { heartbeat: { case: 'channelOnline', value: { channelId } } } as const;
  }
  for (const { heart } of [ana, ben]) for await (const _ of heart.streamAggregatedHeartbeat(beat())); // their connections end
  // Moves the clock for the sweep only. The shorter time must come first, because a sweep that
  // ends the match can't be taken back.
  const statusAfter = (seconds: number) => {
    sweepRooms({ ...service, now: () => Date.now() + seconds * 1000 });
    return matchOf(service, channelId)?.state ? 'goes on' : 'over';
  };
  expect([statusAfter(60), statusAfter(80)]).toEqual(['goes on', 'over']);
});

test('all who run away from a match are last, and lose points for it', async () => {
  const { channelId, ana, ben, gameSetId } = await seatedPeople();
  const cleo = signedInPerson(service, { nickname: 'Cleo' }, { games: MiniGame });
  enterRoom(service, roomOf(service, channelId), cleo.uid);
  takeSeat(service, channelId, cleo.uid);
  for (const api of [ana.api, ben.api, cleo.games]) await api.joinAndSetReady({ channelId, gameSetId });
  await ana.api.start({ channelId, gameSetId });
  const pushes = vi.spyOn(service, 'pushToRoom');
  // Both go before anything is awaited, so one reading of the match finds them gone together.
  for (const { uid } of [ben, cleo]) leaveSeat(service, uid);
  await ana.api.getChannelCurrentGameSet({ channelId });
  // The room also gets updates of the set, which count as nothing here. A result that was pushed
  // twice would show up as six places instead of three.
  const results = pushes.mock.calls.flatMap(([, , push]) => {
    const { event } = push as { event: { case: string; value: { gamePlayerResults: { data: { order: number } }[] } } };
    return event?.case === 'settleGameResult' ? event.value.gamePlayerResults.map(({ data }) => data.order) : [];
  });
  // Ana is first. The two who ran share the last of three places, not the second and the third.
  expect(results).toEqual([1, 3, 3]);
});

test('nobody of the world takes the place of a friend who sits there too', async () => {
  const { channelId, ana, ben, gameSetId } = await seatedPeople();
  // Ana is always among the players in this test, so one less gives the company that she has.
  const others = async () => (await ana.api.getChannelCurrentGameSet({ channelId })).currentGameSet!.players.length - 1;
  await ana.api.joinAndSetReady({ channelId, gameSetId });
  // The inner condition matters: an empty seat has no uid, and NOT IN finds no row at all when its
  // list holds a NULL.
  const { uid: known } = service.database.get<{ uid: bigint }>(
    'SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM seat WHERE uid NOT NULL)',
  )!;
  enterRoom(service, roomOf(service, channelId), known);
  takeSeat(service, channelId, known);
  // From here on she is somebody whom Ana follows, and she sits at the table just as Ben does.
  setFollow(service, ana.uid, known);
  // Ben sits there without having joined, so the place is kept for him.
  playAlong(service, createRandom(1));
  expect(await others()).toBe(0);
  await ben.api.joinAndSetReady({ channelId, gameSetId });
  playAlong(service, createRandom(1)); // all friends play: now she takes a place
  expect(await others()).toBe(2);
  leaveSeat(service, known);
  leaveSeat(service, ben.uid);
  playAlong(service, createRandom(1)); // he looks on, and may want to play again
  expect(await others()).toBe(0);
  // Once he is out of the room as well, nobody is waited for and company may come.
  leaveRoom(service, ben.uid);
  playAlong(service, createRandom(1));
  expect(await others()).toBe(1);
});

test.each([301, 302])('somebody alone in a room for game %i finds company, and plays one match after the other', async (tabId) => {
  // Has a service of its own, closed at the end, as company moves about in it and plays to the end
  // of a match.
  const living = await startService({ world: 'still' });
  const ana = signedInPerson(living);
  const channelId = createRoom(living, { ownerUid: ana.uid, name: 'Alone', tabId });
  enterRoom(living, roomOf(living, channelId), ana.uid);
  takeSeat(living, channelId, ana.uid);
  const api = callAs(living, MiniGame, ana.token);
  await api.joinAndSetReady({ channelId });
  const random = createRandom(7);
  // Must come before the start: it brings somebody into the room who joins and gets ready.
  playAlong(living, random);
  await api.start({ channelId });
  const { idToken: code } = await api.getIdToken({ cpId: 1, gameId: tabId });
  let now = Date.now();
  // The clock is read anew at each call, so raising `now` below moves the time for `play` and
  // `playAlong` alike.
  const later = { ...living, now: () => now };
  for (let moments = 0; !('isOver' in play(later, { code })!) && moments < 2000; moments++) {
    // Steps of 2.5 seconds: a round of drawing lasts 75, so after some 30 steps "next" is
    // accepted, unless the round has ended before.
    now += 2500;
    // Ana never draws or guesses in game 302; asking for the next round is enough to bring that
    // match to its end.
    const { choices = [] } = play(later, { code, wants: tabId === 301 ? 'throw' : 'next' }) as { choices?: number[] };
    if (choices.length) play(later, { code, wants: 'walk', piece: choices[0] });
    playAlong(later, random);
  }
  expect(play(later, { code })).toEqual({ isOver: true });
  await api.joinAndSetReady({ channelId });
  playAlong(later, random);
  // Needs the company to have stayed and got ready again, since the end of a match takes that from
  // everybody.
  await api.start({ channelId }); // and once more
  await living.close();
});

test('who of the world says that they play takes a place at the table, and waits there for a while', async () => {
  const ana = signedInPerson(service, { nickname: 'Ana' }, { games: MiniGame });
  const channelId = createRoom(service, { ownerUid: ana.uid, name: 'Ludo', tabId: 301 });
  // Somebody who owns no room.
  const { uid } = service.database.get<{ uid: bigint }>('SELECT uid FROM world_person WHERE uid NOT IN (SELECT owner_uid FROM room)')!;
  for (const one of [ana.uid, uid]) enterRoom(service, roomOf(service, channelId), one);
  promiseToPlay(service, channelId, uid);
  // The minutes count from the present, not from the call before, so the calls must go upwards.
  const later = (minutes: number) => {
    playAlong({ ...service, now: () => Date.now() + minutes * 60_000 }, createRandom(1));
    return matchOf(service, channelId)!.players.map((player) => player.uid);
  };
  // She sits down at the table alone, before Ana has even taken a seat.
  expect(later(1)).toEqual([`${uid}`]);
  takeSeat(service, channelId, ana.uid);
  await ana.games.joinAndSetReady({ channelId });
  // Ana joined later but stands first, and so she is the one who can start.
  expect(later(2)).toEqual([`${ana.uid}`, `${uid}`]); // who was waited for begins
  await ana.games.cancelJoin({ channelId });
  // Ana has withdrawn, and after four minutes the promise no longer holds the other one at the
  // table.
  expect(later(4)).toEqual([]);
});

test('company that was put out, or is blocked, stays away, and somebody else comes', async () => {
  const living = await startService({ world: 'still' });
  const ana = signedInPerson(living);
  const channelId = createRoom(living, { ownerUid: ana.uid, name: 'Alone', tabId: 301 });
  enterRoom(living, roomOf(living, channelId), ana.uid);
  takeSeat(living, channelId, ana.uid);
  await callAs(living, MiniGame, ana.token).joinAndSetReady({ channelId });
  // Lets the world act once and tells who is in the room besides Ana. The one before must have
  // left by then, or the query could find them again.
  const nextCompany = () => {
    playAlong(living, createRandom(1));
    return living.database.get<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ? AND uid != ?', [channelId, ana.uid])!.uid;
  };
  const first = nextCompany();
  // The first is put out by the owner. The second goes by themselves below and is blocked after
  // that, so the two reasons to stay away are tested apart.
  await callAs(living, Channel, ana.token).leaveChannel({ channelId, kickOut: { targetUid: first } });
  const second = nextCompany();
  leaveRoom(living, second);
  living.database.run('INSERT INTO block VALUES (?, ?, 0)', [ana.uid, second]);
  // Three different people: the third is neither the one who was put out nor the one who is
  // blocked.
  expect(new Set([first, second, nextCompany()]).size).toBe(3);
  await living.close();
});
