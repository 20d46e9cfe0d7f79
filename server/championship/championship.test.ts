import { expect, test, vi } from 'vitest';
import { ChampionService } from '#proto/champion/champion_pb';
import { Channel } from '#proto/channel/channel_pb';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { gatherTeams } from './meeting';
import { endPastTeams } from './teams';

const service = await useService();

function newPerson(crystals = 0) {
  const { uid, calls, room } = signedInPerson(service, {}, { calls: ChampionService, room: Channel });
  if (crystals) moveCoins(service, { requestId: `pocket ${uid}`, to: uid, amount: crystals, currency: 'amethyst', reason: 'test' });
  return { uid, calls, room, crystals: () => balanceOf(service, uid, 'amethyst') };
}
const gameOf = async ({ calls }: ReturnType<typeof newPerson>, hasFee: boolean) => {
  const modes = (await calls.getScheduleV3({})).season!.mode;
  return modes.find(({ fee }) => fee!.fee > 0 === hasFee)!.game[0]!;
};
const teamOf = async ({ calls }: ReturnType<typeof newPerson>) => (await calls.getScheduleV3({})).team?.team;

test('people form a team for a game, pay its fee, and get it back when nobody plays', async () => {
  const [ana, ben, eve] = [newPerson(30), newPerson(15), newPerson()];
  const { id: gameId } = await gameOf(ana, true);
  await ana.calls.createTeam({ gameId });
  await expect(ana.calls.createTeam({ gameId })).rejects.toThrow('already have a team');
  const { teams } = await ben.calls.getTeamList({ gameId });
  const teamId = teams[0]!.teamInfo!.id;
  await ben.calls.joinTeam({ teamId });
  await expect(eve.calls.joinTeam({ teamId })).rejects.toThrow('enough crystals');
  expect((await teamOf(ben))?.member.map(({ uid }) => uid)).toEqual([ana.uid, ben.uid]);
  expect([ana.crystals(), ben.crystals()]).toEqual([20n, 5n]);

  await expect(ben.calls.kickMember({ uid: ana.uid })).rejects.toThrow('Only the leader');
  await ana.calls.kickMember({ uid: ben.uid });
  expect(ben.crystals()).toBe(15n);
  await ben.calls.joinTeam({ teamId });
  expect(ben.crystals()).toBe(5n);

  endPastTeams({ ...service, now: () => Date.now() + 86_400_000 });
  expect([ana.crystals(), ben.crystals()]).toEqual([30n, 15n]);
  expect(await teamOf(ana)).toBeUndefined();
});

test('a member who quits leaves the team to the others, the leader ends it', async () => {
  const [ana, ben] = [newPerson(10), newPerson(10)];
  const { id: gameId } = await gameOf(ana, true);
  await ana.calls.createTeam({ gameId });
  await ben.calls.joinTeam({ teamId: (await teamOf(ana))!.id });
  await ben.calls.dismissTeam({});
  expect((await teamOf(ana))?.member.map(({ uid }) => uid)).toEqual([ana.uid]);
  expect([ana.crystals(), ben.crystals()]).toEqual([0n, 10n]);
  await ana.calls.dismissTeam({});
  expect(await teamOf(ana)).toBeUndefined();
  expect(ana.crystals()).toBe(10n);
});

test('members hear who comes, who is put out, and that their leader has ended the team', async () => {
  const [ana, ben, eve] = [newPerson(), newPerson(), newPerson()];
  const push = vi.spyOn(service, 'pushToUser');
  const heard = ({ uid }: typeof ana) =>
    push.mock.calls.flatMap(([to, , record]) => (to === uid && record && 'event' in record ? (record.event as { case: string }).case : []));
  const { id: gameId } = await gameOf(ana, false);
  await ana.calls.createTeam({ gameId });
  const teamId = (await teamOf(ana))!.id;
  for (const { calls } of [ben, eve]) await calls.joinTeam({ teamId });
  await ana.calls.kickMember({ uid: ben.uid });
  await ana.calls.dismissTeam({});
  expect(heard(ben)).toEqual(['userTeamUpdate', 'userTeamUpdate', 'userKicked']);
  expect(heard(eve)).toEqual(['userTeamUpdate', 'userTeamUpdate', 'userTeamDismiss']);
  expect(heard(ana).at(-1)).toBe('userTeamDismiss'); // the leader's other devices show the team as well
  push.mockRestore();
});

test('a full team takes nobody more, nor whom its leader has blocked, and a past game nobody at all', async () => {
  const [ana, ben, eve] = [newPerson(), newPerson(), newPerson()];
  const duel = (await ana.calls.getScheduleV3({})).season!.mode.flatMap(({ game }) => game).find(({ teamCapacity }) => teamCapacity === 2)!;
  await ana.calls.createTeam({ gameId: duel.id });
  const teamId = (await teamOf(ana))!.id;
  await ben.calls.joinTeam({ teamId });
  await expect(eve.calls.joinTeam({ teamId })).rejects.toThrow('full');
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [ana.uid, eve.uid]);
  await expect(eve.calls.joinTeam({ teamId })).rejects.toThrow('from you');
  expect((await eve.calls.getTeamList({ gameId: duel.id })).teams).toEqual([]);
  await expect(eve.calls.createTeam({ gameId: '1-5' })).rejects.toThrow('too late');
});

test('a mode for champions opens with the games that one has played', async () => {
  const ana = newPerson(100);
  const mode = async () => (await ana.calls.getScheduleV3({})).season!.mode.find(({ unlockStatus }) => unlockStatus!.task.length)!;
  const locked = await mode();
  expect(locked.unlockStatus).toMatchObject({ isUnlock: false, task: [{ progress: { current: 0, total: 2 } }] });
  const signUp = async () => ana.calls.createTeam({ gameId: (await mode()).game[0]!.id });
  await expect(signUp()).rejects.toThrow('other tournament games');
  for (const game of [0, 1]) {
    const { season } = await ana.calls.getScheduleV3({});
    await ana.calls.createTeam({ gameId: season!.mode[0]!.game[game]!.id });
    endPastTeams({ ...service, now: () => Date.now() + 86_400_000 });
  }
  expect((await mode()).unlockStatus!.isUnlock).toBe(true);
  await signUp();
});

test('a few minutes before the game its members are called together, into the leader’s room, locked or not', async () => {
  const [ana, ben, eve] = [newPerson(), newPerson(), newPerson()];
  const { id: gameId, beginTime } = await gameOf(ana, false);
  await ana.calls.createTeam({ gameId });
  await ben.calls.joinTeam({ teamId: (await teamOf(ana))!.id });
  const at = (minutes: number) => ({ ...service, now: () => Number(beginTime!.seconds) * 1000 - minutes * 60_000 });
  gatherTeams(at(6));
  expect((await teamOf(ben))!.tempChannelId).toBe(0n);

  const push = vi.spyOn(service, 'pushToUser');
  gatherTeams({ ...at(4), pushToUser: service.pushToUser });
  const { tempChannelId: channelId } = (await teamOf(ben))!;
  expect(push.mock.calls.map(([uid]) => uid)).toEqual(expect.arrayContaining([ana.uid, ben.uid]));
  expect(push.mock.calls.map(([uid]) => uid)).not.toContain(eve.uid);
  service.database.run("UPDATE room SET password = '4711' WHERE id = ?", [channelId]);
  expect((await ben.room.quickJoinChannel({ channelId })).channelId).toBe(channelId);
  await expect(eve.room.quickJoinChannel({ channelId })).rejects.toThrow('needs a password');
});

test('the ranking counts the games of a week, and beginners are those who are new in it', async () => {
  const [ana, ben] = [newPerson(), newPerson()];
  const week = 7 * 86_400_000;
  const play = ({ uid }: typeof ana, mode: number, at: number) =>
    service.database.run('INSERT INTO champion_played VALUES (?, ?, ?)', [uid, `${mode}-${Math.floor(at / 3_600_000)}`, at]);
  play(ana, 1, Date.now());
  play(ana, 2, Date.now());
  play(ben, 1, Date.now());
  play(ben, 3, Date.now() - week);
  const { total, noob } = (await ben.calls.getRank({})).seasonRank!;
  const pointsIn = (rank: typeof total, when: 'currentSeason' | 'prevSeason') =>
    [ana, ben].map(({ uid }) => rank![when]!.currentSeasonRank.find((one) => one.uid === uid)?.point);
  expect(pointsIn(total, 'currentSeason')).toEqual([15, 10]);
  expect(pointsIn(total, 'prevSeason')).toEqual([undefined, 20]);
  expect(pointsIn(noob, 'currentSeason')).toEqual([15, undefined]);
  expect([total, noob].map((rank) => rank!.currentSeason!.hideCurrentUserRank)).toEqual([false, true]);
  expect(total!.currentSeason!.currentUserRank).toMatchObject({ uid: ben.uid, point: 10 });
});
