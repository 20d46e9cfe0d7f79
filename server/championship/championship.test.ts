/*
 * Plays whole tournament rounds against a running service, mostly through the same calls that a
 * client makes, and checks team states, crystals, points, pushes and messages. Only the date is
 * faked: goTo sets it and runs the area's duties once, so nothing falls due here until a test
 * moves the clock. A round goes through signUp, then meet or getReady, then goTo the beginning, a
 * report some minutes later, and another goTo that judges it. One service and its database are
 * shared by all tests but the one about restarting, so each test makes its own new people and
 * looks at these.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { anyUnpack, timestampMs } from '@bufbuild/protobuf/wkt';
import { afterAll, expect, test, vi } from 'vitest';
import { Auth } from '#proto/auth/auth_pb';
import { ChampionService } from '#proto/champion/champion_pb';
import type { ChampionPushMessage } from '#proto/champion/pushes_pb';
import { ChampionCreditService } from '#proto/championcredit/championcredit_pb';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import type { Service } from '#server/base/service';
import { uploadPlace } from '#server/files/uploads';
import { seatsOf, takeSeat } from '#server/room/seats';
import { drawScreen } from '#server/screenshots/testing';
import { startService } from '#server/start';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { applyFromTheWorld } from './applications';
import { championship } from './area';
import { createTeam } from './membership';
import { Result, teamOf as recordedTeam, State } from './records';
import { gameOf } from './schedule';

// A Wednesday: nothing here lies across the end of a week.
vi.useFakeTimers({ toFake: ['Date'], now: new Date('2031-01-08T09:10:00Z') });
afterAll(() => vi.useRealTimers());
/**
 * Teams, played games and the moment of the clock carry over from one test to the next. Counting
 * rows of a whole table would therefore depend on which tests ran before.
 */
const service = await useService({ world: 'still' });
const MINUTE = 60_000;

/** Lets it be another moment, and the service do what is due then. */
function goTo(moment: number, on: Service = service) {
  // The date has to be set first, as the duties go by it. A jump makes one pass at its end and
  // none on the way: a test that needs the beginning of a game and its end calls this twice.
  vi.setSystemTime(moment);
  for (const duty of championship.everySecond!) duty(on);
}

/**
 * The crystals come through an ordinary coin movement whose request id holds the uid, so each
 * person's pocket money is a request of its own. Pass the service in question as the second
 * argument when it isn't the shared one.
 */
function newPerson(crystals = 0, on: Service = service) {
  const { uid, token, calls, room } = signedInPerson(on, {}, { calls: ChampionService, room: Channel });
  if (crystals) moveCoins(on, { requestId: `pocket ${uid}`, to: uid, amount: crystals, currency: 'amethyst', reason: 'test' });
  return {
    uid,
    token,
    calls,
    room,
    /** Their team and how its game stands */
    state: async () => (await calls.getScheduleV3({})).team,
    crystals: () => Number(balanceOf(on, uid, 'amethyst')),
  };
}
type Person = ReturnType<typeof newPerson>;

/**
 * Asked anew each time, because the answer depends on the asker and the moment: after a won round,
 * game[0] is the winner's second round.
 */
const modeNamed = async ({ calls }: Person, name: string) =>
  (await calls.getScheduleV3({})).season!.mode.find(({ desc }) => desc!.modeName!.value === name)!;
const teamOf = async (person: Person) => (await person.state())?.team;

/** The first signs up for the next game of a mode, the others join. Tells when it begins. */
async function signUp([leader, ...others]: readonly Person[], modeName: string): Promise<number> {
  // The team must exist before its id can be read, and the others join one after another. So the
  // members stand in the order of the array, which later comparisons rely on.
  const { id: gameId, beginTime } = (await modeNamed(leader!, modeName)).game[0]!;
  await leader!.calls.createTeam({ gameId });
  const { id: teamId } = (await teamOf(leader!))!;
  for (const { calls } of others) await calls.joinTeam({ teamId });
  return timestampMs(beginTime!);
}

/** Everybody comes to the room of their team and takes a seat. */
async function meet(team: readonly Person[], begins: number, on: Service = service) {
  // The room of a team doesn't exist yet six minutes before the game, so the clock must move
  // before the channel id is read. For a second team with the same beginning this sets the clock
  // back from one minute before to five.
  goTo(begins - 5 * MINUTE, on);
  const { tempChannelId: channelId } = (await teamOf(team[0]!))!;
  for (const { room, uid } of team) {
    await room.quickJoinChannel({ channelId });
    // Who stayed after the last game sits there still.
    if (!seatsOf(on, channelId).some(({ micUid }) => micUid === uid)) takeSeat(on, channelId, uid);
  }
  // Being ready is refused earlier than two minutes before the game, so this leaves the clock
  // where the leader may say it.
  goTo(begins - MINUTE, on);
}

/** They meet, and the leader says that they are ready. */
async function getReady(team: readonly Person[], begins: number, on: Service = service) {
  await meet(team, begins, on);
  await team[0]!.calls.tryTeamGameReady({});
}

async function picture(by: Person, shows: Uint8Array | string = 'a picture'): Promise<string> {
  // The file is written straight to the place where an upload would put it, and the address
  // returned is the one for that place. The default content is plain text, a picture from which no
  // result can be read.
  const { objectKey, downloadUrl } = uploadPlace(service, by.uid, 'image', 'png');
  const file = join(service.filesFolder, objectKey);
  await mkdir(dirname(file), { recursive: true });
  writeFileSync(file, shows);
  return downloadUrl;
}
async function report(leader: Person, gameResult: Result, shows?: Uint8Array) {
  const { lastGameRecord } = (await leader.state())!;
  // The first picture is the one that shows the result, and a test can choose it. The second
  // always has the default content.
  const [imageUrl, gameProfileImageUrl] = [await picture(leader, shows), await picture(leader)];
  await leader.calls.reportGameResult({ gameRecordId: lastGameRecord!.id, gameResult, imageUrl, gameProfileImageUrl });
}

test('ten people play in two teams: who wins goes on to the next round, and gets the prize at the end', async () => {
  // Ten crystals are exactly the fee of this mode, so everybody has 0 after signing up, and
  // whatever they hold later has come from the game.
  const [reds, blues] = [1, 2].map(() => Array.from({ length: 5 }, () => newPerson(10))) as [Person[], Person[]];
  const begins = await signUp(reds, 'Masters');
  await signUp(blues, 'Masters');
  expect(reds.map(({ crystals }) => crystals())).toEqual([0, 0, 0, 0, 0]);
  await getReady(reds, begins);
  await getReady(blues, begins);
  // One member's state is enough to see that the leader's word counts for the whole team.
  // Opponents are found only when the game begins.
  expect((await reds[1]!.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_MATCHING);

  // This one pass pairs the two ready teams. The reds come first in the record as well as in the
  // order of signing up.
  goTo(begins);
  const { lastGameStatus, lastGameRecord } = (await blues[3]!.state())!;
  expect(lastGameStatus).toBe(State.TEAM_GAME_STATUS_PLAYING);
  expect(lastGameRecord!.team.map(({ member }) => member.map(({ uid }) => uid))).toEqual(
    [reds, blues].map((team) => team.map(({ uid }) => uid)),
  );
  // To find each other in the game they need to know how.
  const idOf = async ({ uid }: Person, as: Person) =>
    (await as.state())!.lastGameRecord!.team.flatMap(({ member }) => member).find((member) => member.uid === uid)?.gameProfile?.gameId ??
    '';
  const { id: redTeam } = (await teamOf(reds[0]!))!;
  expect(await idOf(reds[0]!, blues[0]!)).toBe('');
  await blues[0]!.calls.sendGameIDRemindNotify({ teamId: redTeam, uid: reds[0]!.uid });
  const { tempChannelId: channelId } = (await teamOf(reds[0]!))!;
  const { messages } = await reds[2]!.room.pullMessage({ channelId, policy: { policy: { case: 'initial', value: {} } } });
  const said = messages.map(({ message }) => anyUnpack(message!, ChannelNotifyMessageSchema)?.event.case);
  expect(said).toContain('championSendGameIdRemind'); // also for who comes late
  // Their leaders read in their conversation how to find each other.
  const sidesFor = async ({ token }: Person) =>
    (await callAs(service, Messenger, token).sync({})).syncMessages.flatMap(({ message }) =>
      message?.payload?.content.case === 'championMatch' ? [message.payload.content.value.side.map(({ gameId }) => gameId)] : [],
    );
  // Each leader has one card with two sides, both still without an id, and an ordinary member has
  // none.
  expect([await sidesFor(reds[0]!), await sidesFor(blues[0]!), await sidesFor(blues[1]!)]).toEqual([[['', '']], [['', '']], []]);
  await reds[0]!.calls.sendGameID({ gameProfile: { gameId: '104729' } });
  // The card that was sent before now shows the id; a second card would make this list longer.
  expect(await sidesFor(blues[0]!)).toEqual([['104729', '']]);
  expect(await idOf(reds[0]!, blues[0]!)).toBe('104729');
  expect((await teamOf(reds[1]!))!.member[0]!.gameProfile?.gameId).toBe('104729'); // their own team reads it, too
  // The clock still stands at the beginning of the game, and a result is taken only from ten
  // minutes after it.
  await expect(report(reds[0]!, Result.TEAM_GAME_RESULT_WIN)).rejects.toThrow('ten minutes');
  await expect(reds[2]!.calls.dismissTeam({})).rejects.toThrow('during its game');

  goTo(begins + 20 * MINUTE);
  await expect(report(reds[1]!, Result.TEAM_GAME_RESULT_WIN)).rejects.toThrow('Only the leader');
  await report(reds[0]!, Result.TEAM_GAME_RESULT_WIN);
  // One report alone decides nothing between two teams of real people. The other leader's report
  // agrees with it, and the pass a minute later judges the game.
  expect((await reds[0]!.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_WAITING_JUDGE);
  await report(blues[0]!, Result.TEAM_GAME_RESULT_LOSE);
  goTo(begins + 21 * MINUTE);
  expect((await blues[4]!.state())!.lastGameResult).toBe(Result.TEAM_GAME_RESULT_LOSE);
  expect((await reds[4]!.state())!).toMatchObject({
    lastGameResult: Result.TEAM_GAME_RESULT_WIN,
    reward: { item: [{ num: { value: '40' } }] },
  });
  const { total } = (await reds[0]!.calls.getRank({})).seasonRank!;
  // All of them are new here, which brings five points on top.
  const points = ({ uid }: Person) => total!.currentSeason!.currentSeasonRank.find((one) => one.uid === uid)?.point;
  // Without those five points the win is worth 40 and the defeat 15.
  expect([points(reds[1]!), points(blues[1]!)]).toEqual([45, 20]);

  // Only their leader signs them up for the second round, which costs nothing.
  const { game } = await modeNamed(reds[0]!, 'Masters');
  expect(game[0]!.roundIndex).toBe(2);
  await expect(reds[1]!.calls.gameRegister({ gameId: game[0]!.id })).rejects.toThrow('Only the leader');
  await expect(blues[0]!.calls.gameRegister({ gameId: game[0]!.id })).rejects.toThrow('can’t sign up');
  await reds[0]!.calls.gameRegister({ gameId: game[0]!.id });
  expect((await reds[3]!.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_PREPARE);
  await reds[0]!.calls.dismissTeam({});
  // Each red began with 10, paid 10 and won 40. The second round took no fee, so giving it up
  // brings none back: it stays at 40 and doesn't become 50.
  expect([...reds, ...blues].map(({ crystals }) => crystals())).toEqual([40, 40, 40, 40, 40, 0, 0, 0, 0, 0]);
  expect((await reds[2]!.calls.getMyReward({})).rewardList).toMatchObject([{ item: { num: { value: '40' } }, round: 1 }]);
  expect((await blues[2]!.calls.pullEphemeralNotify({})).notifyList!.ephemeralNotify).toMatchObject([
    { content: { notice: { case: 'LoserEncourage', value: { rankPoint: 20 } } } },
  ]);
  expect((await blues[2]!.calls.getGameHistory({})).gameHistory).toMatchObject([{ gameResult: Result.TEAM_GAME_RESULT_LOSE }]);
});

/** Lets the referee look at the pictures. */
async function lookAtPictures(moment: number) {
  // This pass lets the reading of the pictures begin, which is not over when goTo returns. The
  // poll waits until no report of an open match lacks its finding, and only then can another pass,
  // a second later, judge by them.
  goTo(moment);
  const unread = () =>
    service.database.all('SELECT 1 FROM champion_report JOIN champion_match ON id = match_id WHERE NOT ended_at AND proves IS NULL');
  await expect.poll(unread).toEqual([]);
  goTo(moment + 1000);
}

test('where two reports contradict each other the pictures decide; if these don’t tell, nobody wins and the fees come back', async () => {
  const [reds, blues] = [1, 2].map(() => Array.from({ length: 5 }, () => newPerson(10))) as [Person[], Person[]];
  const begins = await signUp(reds, 'Masters');
  await signUp(blues, 'Masters');
  for (const team of [reds, blues]) await getReady(team, begins);
  goTo(begins);
  // The pass before this one has formed the match. A single jump to this moment would make no pass
  // at the beginning itself.
  goTo(begins + 15 * MINUTE);
  for (const team of [reds, blues]) await report(team[0]!, Result.TEAM_GAME_RESULT_WIN);
  await lookAtPictures(begins + 16 * MINUTE);
  // Both claim to have won, with pictures that show nothing. So 10 - 10 + 10 leaves each of the
  // ten with 10 again, and no prize is paid.
  expect([...reds, ...blues].map(({ crystals }) => crystals())).toEqual(Array(10).fill(10));

  // Both may try again, and pay for it.
  const { id: gameId, beginTime } = (await modeNamed(blues[0]!, 'Masters')).game[0]!;
  // The teams still exist after a game that nobody won, so the leader's call signs up the whole
  // team. It takes the fee from all five, not just from the leader.
  for (const [leader] of [reds, blues]) await leader!.calls.gameRegister({ gameId });
  expect(blues.map(({ crystals }) => crystals())).toEqual(Array(5).fill(0));
  const again = timestampMs(beginTime!);
  for (const team of [reds, blues]) await getReady(team, again);
  goTo(again);
  goTo(again + 15 * MINUTE);
  // Both leaders claim the win again, but the reds' own picture says DEFEAT and the blues' says
  // VICTORY. The pictures outweigh the claim, and the blues win.
  await report(reds[0]!, Result.TEAM_GAME_RESULT_WIN, drawScreen([['DEFEAT', 500, 200, 70]]));
  await report(blues[0]!, Result.TEAM_GAME_RESULT_WIN, drawScreen([['VICTORY', 500, 200, 70]]));
  await lookAtPictures(again + 16 * MINUTE);
  expect((await blues[2]!.state())!.lastGameResult).toBe(Result.TEAM_GAME_RESULT_WIN);
  expect((await reds[2]!.state())!.lastGameResult).toBe(Result.TEAM_GAME_RESULT_LOSE);
});

test.for([
  [Result.TEAM_GAME_RESULT_WIN, 50],
  [Result.TEAM_GAME_RESULT_LOSE, 0],
] as const)('somebody alone plays with and against people of the world: result %i brings %i crystals', async ([result, prize]) => {
  const ana = newPerson();
  const begins = await signUp([ana], 'Duel');
  // Players are found for a leader only within the last ten minutes before the game; nine minutes
  // before, the same call fills the team of two.
  await expect(ana.calls.matchGame({})).rejects.toThrow('ten minutes');
  goTo(begins - 9 * MINUTE);
  await ana.calls.matchGame({});
  expect((await teamOf(ana))!.member).toHaveLength(2);
  await getReady([ana], begins);
  goTo(begins);
  expect((await ana.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_MATCHING);
  // At the beginning itself no opponents are there yet, and the team stays in matching. A pass one
  // minute later gives it a team of the world to play against.
  goTo(begins + MINUTE);
  const { lastGameRecord } = (await ana.state())!;
  expect(lastGameRecord!.team.map(({ member }) => member.length)).toEqual([2, 2]);

  goTo(begins + 12 * MINUTE);
  // Nobody can really have played, so there is nothing to photograph.
  await ana.calls.reportGameResult({ gameRecordId: lastGameRecord!.id, gameResult: result });
  // The other side can't report, so this one report is enough to judge by, whichever result it
  // names.
  goTo(begins + 13 * MINUTE);
  expect((await ana.state())!.lastGameResult).toBe(result);
  expect(ana.crystals()).toBe(prize);
  const { total } = (await ana.calls.getRank({})).seasonRank!;
  expect(total!.currentSeason!.currentUserRank!.point).toBe(5);
  await signUp([ana], 'Duel'); // the team that has ended stands in nobody's way
});

test('nobody plays against whom they have blocked, and people of the world are free again after a game that they have won', async () => {
  const ana = newPerson();
  const begins = await signUp([ana], 'Duel');
  const world = service.database.all<{ uid: bigint }>('SELECT uid FROM world_person ORDER BY uid');
  // Three people are left unblocked, just as many as the game needs: one teammate for ana and two
  // opponents. Picking a single blocked person would show in the check below.
  const blocked = world.slice(0, -3);
  for (const { uid } of blocked) service.database.run('INSERT INTO block VALUES (?, ?, ?)', [ana.uid, uid, service.now()]);
  createTeam(service, gameOf((await modeNamed(ana, 'Duel')).game[0]!.id)!, blocked[0]!.uid); // waits for others to play against
  goTo(begins - 9 * MINUTE);
  await ana.calls.matchGame({});
  await getReady([ana], begins);
  goTo(begins);
  goTo(begins + MINUTE);
  const { lastGameRecord } = (await ana.state())!;
  // The record holds both teams; what is left without ana's own is the other side.
  const [opponents] = lastGameRecord!.team.map(({ member }) => member.map(({ uid }) => uid)).filter((team) => !team.includes(ana.uid));
  expect(opponents!.filter((uid) => blocked.some((one) => one.uid === uid))).toEqual([]);
  goTo(begins + 12 * MINUTE);
  // Ana says that she has lost, so the people of the world are the winners. A won round could keep
  // their team together for the next one, and the last check sees that it doesn't.
  await ana.calls.reportGameResult({ gameRecordId: lastGameRecord!.id, gameResult: Result.TEAM_GAME_RESULT_LOSE });
  expect((await callAs(service, Auth, ana.token).getJumpInfo({})).url).toBe(''); // nothing left to do there
  goTo(begins + 13 * MINUTE);
  // The array turns into a list with commas inside the query, which works because the uids are
  // plain numbers. No row means that they belong to no team and can be picked again.
  expect(service.database.all(`SELECT 1 FROM champion_member WHERE uid IN (${opponents})`)).toEqual([]);
});

test('a service that is ended in the middle of a round goes on where it was', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'vemo-'));
  const first = await startService({ dataFolder, world: 'still' });
  const ana = newPerson(0, first);
  const begins = await signUp([ana], 'Duel');
  // The date is one for the whole process, but the duties run only on the service that is passed
  // along. Leaving that argument out would run them on the shared service, which doesn't know this
  // team.
  goTo(begins - 6 * MINUTE, first);
  await ana.calls.matchGame({});
  await getReady([ana], begins, first);
  await first.close();

  const second = await startService({ dataFolder, world: 'still' });
  // Ana's own clients belong to the service that has been closed. Her token is still good, because
  // the second service starts from the same data folder.
  const calls = callAs(second, ChampionService, ana.token);
  // The game began while no service was running. The first pass after it, one minute late, still
  // finds the opponents.
  goTo(begins + MINUTE, second);
  expect((await calls.getUserGameStatus({})).gameStatus).toBe(State.TEAM_GAME_STATUS_PLAYING);
  await second.close();

  // Nobody came back in time: the game doesn't count, and the team can try again.
  const third = await startService({ dataFolder, world: 'still' });
  // No result was reported in the 50 minutes since the beginning, so the round ends without a
  // winner instead of staying open.
  goTo(begins + 50 * MINUTE, third);
  const after = await callAs(third, ChampionService, ana.token).getUserGameStatus({});
  expect(after.gameStatus).toBe(State.TEAM_GAME_STATUS_MATCHING_FAILED);
  await third.close();
  rmSync(dataFolder, { recursive: true });
});

test('a team that isn’t full, or not ready, ends when its game begins, and everybody gets their fee back', async () => {
  const lonely = newPerson(10);
  const begins = await signUp([lonely], 'Masters');
  const lazy = Array.from({ length: 5 }, () => newPerson(10));
  await signUp(lazy, 'Masters');
  // This mode costs nothing, so the message to this person must not speak of a fee.
  const playsForFree = newPerson();
  await signUp([playsForFree], 'Duel');
  goTo(begins - 5 * MINUTE);
  await expect(lazy[0]!.calls.tryTeamGameReady({})).rejects.toThrow('two minutes');
  goTo(begins - MINUTE);
  // Two different refusals in the last minute: one team has a single member, the other has its
  // five, but none of them sits in the room.
  await expect(lonely.calls.tryTeamGameReady({})).rejects.toThrow('isn’t full');
  await expect(lazy[0]!.calls.tryTeamGameReady({})).rejects.toThrow('take a seat');
  goTo(begins);
  // The pass at the beginning ends both teams, and the state says why: too few members for the
  // one, not ready for the other. All six had paid 10 and hold 10 again.
  expect((await lonely.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_NOT_ENOUGH_MEMBER);
  expect((await lazy[1]!.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_NOT_READY);
  expect([lonely, ...lazy].map(({ crystals }) => crystals())).toEqual(Array(6).fill(10));
  // Who wasn't there finds a message, which speaks of a fee only if there was one; having signed up alone doesn't count as a game.
  const messagesTo = ({ uid }: Person) =>
    service.database
      .all<{ speaks: bigint }>(
        "SELECT instr(payload, CAST('fee is back' AS BLOB)) > 0 AS speaks FROM message WHERE sender = 20000 AND receiver = ?",
        [uid],
      )
      .map(({ speaks }) => Boolean(speaks));
  // Each has exactly one message from the sender 20000. The words are looked for as bytes within
  // the stored payload, so a change of the wording there needs one here too.
  expect([lonely, playsForFree].map(messagesTo)).toEqual([[true], [false]]);
  expect((await lonely.calls.getRank({})).seasonRank!.total!.currentSeason!.currentUserRank).toBeUndefined();
});

test('a team that sits there in full plays, also when its leader has said nothing', async () => {
  const team = [newPerson(), newPerson()];
  const begins = await signUp(team, 'Duel');
  // Unlike getReady, this leaves out the leader's call. Both seats being taken is what counts at
  // the beginning.
  await meet(team, begins);
  goTo(begins);
  expect((await team[1]!.state())!.lastGameStatus).toBe(State.TEAM_GAME_STATUS_MATCHING);
});

test('people form a team for a game, pay its fee, and get it back when they leave', async () => {
  const [ana, ben, eve] = [newPerson(30), newPerson(15), newPerson()];
  const { id: gameId } = (await modeNamed(ana, 'Masters')).game[0]!;
  await ana.calls.createTeam({ gameId });
  await expect(ana.calls.createTeam({ gameId })).rejects.toThrow('already have a team');
  const { teams } = await ben.calls.getTeamList({ gameId });
  const teamId = teams[0]!.teamInfo!.id;
  await ben.calls.joinTeam({ teamId });
  await expect(eve.calls.joinTeam({ teamId })).rejects.toThrow('enough crystals');
  expect((await teamOf(ben))?.member.map(({ uid }) => uid)).toEqual([ana.uid, ben.uid]);
  // The fee of 10 is taken from the one who founds the team as well as from the one who joins: 30
  // - 10 and 15 - 10.
  expect([ana.crystals(), ben.crystals()]).toEqual([20, 5]);

  await expect(ben.calls.kickMember({ uid: ana.uid })).rejects.toThrow('Only the leader');
  await ana.calls.kickMember({ uid: ben.uid });
  expect(ben.crystals()).toBe(15);
  // The date stands still between calls. Without this step ben's second joining would fall on the
  // same millisecond as his first, and time couldn't tell the two payments apart.
  vi.advanceTimersByTime(1);
  await ben.calls.joinTeam({ teamId });
  expect(ben.crystals()).toBe(5);
  // The same call does two things: from a member it takes only them out of the team, and from the
  // leader it ends the team for everybody.
  await ben.calls.dismissTeam({});
  expect((await teamOf(ana))?.member.map(({ uid }) => uid)).toEqual([ana.uid]);
  await ana.calls.dismissTeam({});
  expect([ana.crystals(), ben.crystals()]).toEqual([30, 15]);
  expect(await teamOf(ana)).toBeUndefined();
});

test('members hear who comes, who is put out, and that their leader has ended the team', async () => {
  const [ana, ben, eve] = [newPerson(), newPerson(), newPerson()];
  // The spy has to be there before the team is founded, or the first pushes would be missed.
  const push = vi.spyOn(service, 'pushToUser');
  const heard = ({ uid }: Person) =>
    push.mock.calls.flatMap(([to, , record]) => (to === uid && record && 'event' in record ? (record.event as { case: string }).case : []));
  await signUp([ana, ben, eve], 'Classic');
  await ana.calls.kickMember({ uid: ben.uid });
  await ana.calls.dismissTeam({});
  // Ben hears of his own joining and of eve's, then that he is put out, and nothing of what comes
  // later. Eve hears of her own joining and of ben's going, then of the end.
  expect(heard(ben)).toEqual(['userTeamUpdate', 'userTeamUpdate', 'userKicked']);
  expect(heard(eve)).toEqual(['userTeamUpdate', 'userTeamUpdate', 'userTeamDismiss']);
  expect(heard(ana).at(-1)).toBe('userTeamDismiss'); // the leader's other devices show the team as well
  // The service is shared, so a spy that stayed would go on collecting the pushes of later tests.
  push.mockRestore();
});

test('a full team takes nobody more, nor whom its leader has blocked, and a past game nobody at all', async () => {
  const [ana, ben, eve] = [newPerson(), newPerson(), newPerson()];
  await signUp([ana, ben], 'Duel');
  const { id: teamId, gameModeId } = (await teamOf(ana))!;
  await expect(eve.calls.joinTeam({ teamId })).rejects.toThrow('full');
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [ana.uid, eve.uid]);
  // The team is still full, yet the refusal is now about the block: this is looked at before the
  // number of members.
  await expect(eve.calls.joinTeam({ teamId })).rejects.toThrow('from you');
  const { game } = (await eve.calls.getScheduleV3({})).season!.mode.find(({ id }) => id === gameModeId)!;
  const { teams } = await eve.calls.getTeamList({ gameId: game[0]!.id });
  expect(teams.map(({ teamInfo }) => teamInfo!.id)).not.toContain(teamId);
  // A game's id is its mode and the hour since 1970 in which it begins. So this is mode 1 in hour
  // 5, decades before the clock of these tests.
  await expect(eve.calls.createTeam({ gameId: '1-5' })).rejects.toThrow('too late');
  // This runs the area's hooks for two people who are parted, and the one who isn't the leader
  // loses the place in the team.
  service.parted(ana.uid, ben.uid);
  expect(await teamOf(ben)).toBeUndefined();
});

test('who signs up alone can be invited, and else gets teammates in time', async () => {
  const people = [10, 10, 10, 10].map((crystals) => newPerson(crystals));
  const [ana, ben, cleo, dan] = people as [Person, Person, Person, Person];
  const { id: gameId, beginTime } = (await modeNamed(ana, 'Masters')).game[0]!;
  const begins = timestampMs(beginTime!);
  // Without a team the call puts somebody on the list of those who wait alone, and takes the fee
  // at once.
  for (const { calls } of people) await calls.gameRegister({ gameId });
  expect(people.map(({ crystals }) => crystals())).toEqual([0, 0, 0, 0]);
  expect((await ana.calls.getScheduleV3({})).registerInfo?.info?.id).toBe(gameId);
  const waiting = async (asker: Person) => (await asker.calls.getNoTeamUserList({ gameId })).user.map(({ uid }) => uid);
  // The one who asks is left out of the answer, so dan sees three of the four. Sets are compared
  // because the order doesn't matter.
  expect(new Set(await waiting(dan))).toEqual(new Set([ana.uid, ben.uid, cleo.uid]));

  // One thinks better of it, and one founds a team; what they have paid before comes back.
  await ben.calls.dismissTeam({});
  expect(ben.crystals()).toBe(10);
  await dan.calls.createTeam({ gameId });
  // Dan gets 10 back for waiting alone and pays 10 for the new team, so he is at 0 again and no
  // longer registered by himself.
  expect([dan.crystals(), (await dan.calls.getScheduleV3({})).registerInfo]).toEqual([0, undefined]);
  expect(new Set(await waiting(dan))).toEqual(new Set([ana.uid, cleo.uid]));

  // Nobody really holds a connection in this test, so all are made to seem connected for the
  // reminders to go out.
  const here = vi.spyOn(service, 'isConnected').mockReturnValue(true);
  const push = vi.spyOn(service, 'pushToUser').mockClear();
  const offers = () =>
    push.mock.calls.flatMap(([uid, , record]) => ((record as ChampionPushMessage).event?.case === 'notFullRemind' ? uid : []));
  goTo(begins - 11 * MINUTE);
  expect(offers()).toEqual([]);
  for (const minutes of [9, 7]) goTo(begins - minutes * MINUTE);
  // Two passes bring one reminder to each person, not two. Dan comes first because the duty for
  // teams stands before the one for people alone.
  expect(offers().filter((uid) => people.some((person) => person.uid === uid))).toEqual([dan.uid, ana.uid, cleo.uid]); // his team lacks players
  expect(await teamOf(ana)).toBeUndefined();
  goTo(begins - 6 * MINUTE);
  const team = (await teamOf(ana))!;
  // Six minutes before the game the two who still waited are put into one team, and three others
  // fill it up to five. The fee that they have paid stays paid and isn't taken again.
  expect([team.member.length, team.member.filter(({ uid }) => [ana.uid, cleo.uid].includes(uid)).length]).toEqual([5, 2]);
  expect([ana.crystals(), cleo.crystals(), await waiting(dan)]).toEqual([0, 0, []]);
  here.mockRestore();
});

test('newcomers get crystals for their first games, once', async () => {
  const [young, old] = [newPerson(), newPerson()];
  // An account from 1970 is no newcomer's. The other one is new, but its second call brings 0
  // because the crystals are given once.
  service.database.run('UPDATE account SET created_at = 0 WHERE uid = ?', [old.uid]);
  const receive = ({ token }: Person) => callAs(service, ChampionCreditService, token).receiveNewUserBBPoint({});
  expect([(await receive(young)).bbPoint, (await receive(young)).bbPoint, (await receive(old)).bbPoint]).toEqual([20, 0, 0]);
  expect([young.crystals(), old.crystals()]).toEqual([20, 0]);
});

test('a mode for champions opens with the games that one has played', async () => {
  const ana = newPerson(100);
  const locked = await modeNamed(ana, 'Champions');
  expect(locked.unlockStatus).toMatchObject({ isUnlock: false, task: [{ progress: { current: 0, total: 2 } }] });
  await expect(signUp([ana], 'Champions')).rejects.toThrow('other tournament games');
  // The two rows carry the time 0, so games from any time open the mode, not only those of this
  // week. Two are what the task asks for.
  for (const hour of [1, 2]) service.database.run('INSERT INTO champion_played VALUES (?, ?, 0, 0, 0)', [ana.uid, `1-${hour}`]);
  expect((await modeNamed(ana, 'Champions')).unlockStatus!.isUnlock).toBe(true);
  await signUp([ana], 'Champions');
});

test('a few minutes before the game its members are called into a room that is theirs alone', async () => {
  const [ana, ben, cem, eve] = [newPerson(), newPerson(), newPerson(), newPerson()];
  const begins = await signUp([ana, ben, cem], 'Classic');
  // No room exists yet six minutes before the game, which the channel id 0 tells; two minutes
  // later it is there.
  goTo(begins - 6 * MINUTE);
  expect((await teamOf(ben))!.tempChannelId).toBe(0n);

  const push = vi.spyOn(service, 'pushToUser');
  goTo(begins - 4 * MINUTE);
  const { tempChannelId: channelId } = (await teamOf(ben))!;
  const called = push.mock.calls.flatMap(([uid, , record]) =>
    record && 'event' in record && (record.event as { case: string }).case === 'gameBegin' ? uid : [],
  );
  expect(called).toEqual(expect.arrayContaining([ana.uid, ben.uid]));
  expect(called).not.toContain(eve.uid);
  push.mockRestore();
  expect((await ben.room.quickJoinChannel({ channelId })).channelId).toBe(channelId);
  await expect(eve.room.quickJoinChannel({ channelId })).rejects.toThrow('only for its team');
  await cem.room.quickJoinChannel({ channelId });
  await ana.calls.kickMember({ uid: cem.uid });
  // Whoever is put out of the team has to leave its room as well, not only lose the right to come
  // in again.
  expect(service.database.get('SELECT 1 FROM presence WHERE uid = ?', [cem.uid])).toBeUndefined();
  await ana.room.quickJoinChannel({ channelId });
  // This puts ben out of the room, not out of the team, and his membership doesn't let him back
  // in.
  await ana.room.leaveChannel({ channelId, kickOut: { targetUid: ben.uid } });
  await expect(ben.room.quickJoinChannel({ channelId })).rejects.toThrow('put out');

  // The room goes with the last of them.
  goTo(begins);
  // The team is too small to play, but its room stays open as long as ana is in it. The next pass
  // after she has left closes it.
  await ana.room.leaveChannel({ channelId });
  goTo(begins + 1000);
  await expect(ana.room.quickJoinChannel({ channelId })).rejects.toThrow('closed');
});

test('the ranking counts the games of a week, and beginners are those who are new in it', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  const week = 7 * 86_400_000;
  // The id is built as the service builds it, from mode and hour, so that two games of one person
  // in the same hour differ by their mode.
  const play = ({ uid }: Person, mode: number, at: number) =>
    service.database.run('INSERT INTO champion_played VALUES (?, ?, ?, 0, 0)', [uid, `${mode}-${Math.floor(at / 3_600_000)}`, at]);
  play(ana, 1, Date.now());
  play(ana, 2, Date.now());
  play(ben, 1, Date.now());
  play(ben, 3, Date.now() - week);
  const { total, noob } = (await ben.calls.getRank({})).seasonRank!;
  const pointsIn = (rank: typeof total, when: 'currentSeason' | 'prevSeason') =>
    [ana, ben].map(({ uid }) => rank![when]!.currentSeasonRank.find((one) => one.uid === uid)?.point);
  // Ben's game of mode 1 brings 10 and he isn't new any more. Ana has 10 + 5 for being new, so her
  // game of mode 2 adds nothing. A week earlier ben was the new one: 15 + 5 for mode 3.
  expect(pointsIn(total, 'currentSeason')).toEqual([15, 10]);
  expect(pointsIn(total, 'prevSeason')).toEqual([undefined, 20]);
  // Ben has played in the week before, so he is no beginner now and his own place is hidden in
  // that ranking.
  expect(pointsIn(noob, 'currentSeason')).toEqual([15, undefined]);
  expect([total, noob].map((rank) => rank!.currentSeason!.hideCurrentUserRank)).toEqual([false, true]);
  expect(total!.currentSeason!.currentUserRank).toMatchObject({ uid: ben.uid, point: 10 });
});

test('the best players of a week get their prize when it is over, once', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  // The games lie a week ahead, where those of the other tests can't compete with them.
  const next = Date.now() + 7 * 86_400_000;
  // Of the 80 won games ana gets the hours 0 to 44, which are 45, and ben the other 35. So ana is
  // first and ben second.
  for (let hour = 0; hour < 80; hour++)
    service.database.run('INSERT INTO champion_played VALUES (?, ?, ?, 1, 0)', [hour < 45 ? ana.uid : ben.uid, `3-${hour}`, next]);
  goTo(next + 7 * 86_400_000);
  // This second pass lies in the same week as the one before. If the prize were paid again, ana
  // would hold 3000 and not 1500.
  goTo(next + 8 * 86_400_000);
  expect([ana.crystals(), ben.crystals()]).toEqual([1500, 900]);
  const { total } = (await newPerson().calls.getRank({})).seasonRank!;
  // The overall ranking names 600 for the second place, though ben has received 900. Both are also
  // new in that week, so they stand in the beginners' ranking too.
  expect(total!.prevSeason!.currentSeasonRank[1]).toMatchObject({ uid: ben.uid, userSeasonRankReward: [{ num: '600' }] });
});

test('whoever applies to a team is taken in or refused by its leader, and a leader of the world agrees', async () => {
  const [ana, ben, eve, tom] = [newPerson(), newPerson(), newPerson(), newPerson()];
  await signUp([ana], 'Classic');
  const { id: teamId } = (await teamOf(ana))!;
  const { applyId } = await ben.calls.createTeamApply({ teamId });
  const { apply } = await ben.calls.sendTeamApplyOperateMsg({ applyId });
  expect((await ben.calls.sendTeamApplyOperateMsg({ applyId })).apply).toEqual(apply); // one card is enough
  const refused = await eve.calls.createTeamApply({ teamId });
  expect((await ana.calls.getJoinTeamApplyList({})).list.map(({ memberInfo }) => memberInfo!.uid)).toEqual([ben.uid, eve.uid]);
  // Tom doesn't lead the team that ben has applied to, so for him the application counts as not
  // valid.
  await expect(tom.calls.approveTeamApply({ applyId })).rejects.toThrow('valid');
  expect((await ana.calls.approveTeamApply({ applyId })).applyMsg!.applyStatus).toBe(200);
  await ana.calls.rejectTeamApply({ applyId: refused.applyId });
  expect((await teamOf(ben))!.member).toHaveLength(2);
  const own = await eve.calls.getTeamList({ listType: 2 });
  expect(own.teams.map(({ applyStatus }) => applyStatus)).toEqual([2]);

  // Who leads a team of one can give it up for another.
  await signUp([tom], 'Classic');
  const { gameModeId } = (await teamOf(tom))!;
  const { id: gameId } = (await tom.calls.getScheduleV3({})).season!.mode.find(({ id }) => id === gameModeId)!.game[0]!;
  expect((await tom.calls.getTeamInviteInfoV2({ teamId, gameId })).status).toBe(406);
  // Tom goes into ana's team without her approval, and his own team of one ends with it. He could
  // not do so as the leader of other members, which is why ana is refused below.
  await tom.calls.transferTeamLeader({ teamId, skipApply: true });
  expect((await teamOf(ana))!.member.map(({ uid }) => uid)).toEqual([ana.uid, ben.uid, tom.uid]);
  await expect(ana.calls.transferTeamLeader({ teamId: 1n })).rejects.toThrow('other members');

  // Somebody who is in a team already can't lead a new one, so the query leaves out the people
  // whom other tests have put into teams.
  const { uid: leader } = service.database.get<{ uid: bigint }>(
    'SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM champion_member)',
  )!;
  const team = createTeam(service, gameOf(gameId)!, leader);
  await eve.calls.createTeamApply({ teamId: team.id });
  // Nobody calls anything for this leader: the duty that answers for the world takes eve in, at
  // the latest five seconds after she applied.
  goTo(Date.now() + 5000);
  expect((await teamOf(eve))!.id).toBe(team.id);

  // What nobody can answer any more says so where it was asked.
  const late = newPerson();
  const { applyId: unanswered } = await late.calls.createTeamApply({ teamId });
  await late.calls.sendTeamApplyOperateMsg({ applyId: unanswered });
  await ana.calls.dismissTeam({});
  // The clock stays where it is; this only lets the duties run. One of them changes the card that
  // was sent before, as the team it speaks of is gone.
  goTo(Date.now());
  const { syncMessages } = await callAs(service, Messenger, late.token).sync({});
  expect(syncMessages.at(-1)!.message!.payload!.content).toMatchObject({
    value: { applyStatus: 402, gameInfo: { gameDesc: { defaultValue: '5V5 Classic' } } },
  });
});

test('who has found a team waits for no other, and the other leaders see it', async () => {
  const [ana, ben, eve] = [newPerson(), newPerson(), newPerson()];
  await signUp([ana], 'Classic');
  await signUp([ben], 'Classic');
  const [first, second] = [(await teamOf(ana))!.id, (await teamOf(ben))!.id];
  const { applyId } = await eve.calls.createTeamApply({ teamId: first });
  const { applyId: other } = await eve.calls.createTeamApply({ teamId: second });
  // Only the second application gets a card, so that the card's change can be told from the
  // approval of the first.
  await eve.calls.sendTeamApplyOperateMsg({ applyId: other });
  await ana.calls.approveTeamApply({ applyId });
  expect((await ben.calls.getJoinTeamApplyList({})).list).toEqual([]);
  // The application has left ben's list at once, with the approval by the other leader. The card
  // in his conversation follows only with the next pass, here with 401, where a dismissed team
  // gave 402.
  goTo(Date.now());
  const { syncMessages } = await callAs(service, Messenger, ben.token).sync({});
  expect(syncMessages.at(-1)!.message!.payload!.content).toMatchObject({ value: { applyId: other, applyStatus: 401 } });
});

test('who is blocked while they wait for an answer can’t be taken in any more', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  await signUp([ana], 'Classic');
  const { applyId } = await ben.calls.createTeamApply({ teamId: (await teamOf(ana))!.id });
  // Ben isn't a member yet, so what has to go here is his application: it leaves the list, and its
  // id can't be approved any more.
  service.parted(ana.uid, ben.uid);
  expect((await ana.calls.getJoinTeamApplyList({})).list).toEqual([]);
  await expect(ana.calls.approveTeamApply({ applyId })).rejects.toThrow('valid');
});

test('whoever has asked for a place in a team comes before strangers when its leader has players found', async () => {
  const ana = newPerson();
  const begins = await signUp([ana], 'Duel');
  // This makes somebody of the world apply right away, without waiting for a duty to do it. It
  // needs the stored team, not the one that a client is shown.
  applyFromTheWorld(service, recordedTeam(service, ana.uid)!);
  const [asked] = (await ana.calls.getJoinTeamApplyList({})).list;
  goTo(begins - 9 * MINUTE);
  await ana.calls.matchGame({});
  // A team for this mode has two places, so only one is free. It goes to the one who asked, and a
  // stranger in it would fail the test.
  expect((await teamOf(ana))!.member.map(({ uid }) => uid)).toEqual([ana.uid, asked!.memberInfo!.uid]);
});
