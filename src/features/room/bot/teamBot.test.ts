/*
 * Plays scenes on a test ground: a test seats people with sit, lets fake time pass and reads from
 * said what the bot wrote in the chat. The mocks answer from the shared outside object, which is
 * emptied before a test runs. beforeEach already starts a bot whose room may be published. The
 * tests about guests start a second one on the same ground, so both bots hear the same seats.
 */
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestGround } from '../testing';
import { createTeamBot } from './teamBot';

/**
 * vi.mock is lifted above the imports, so the state its factories read has to be lifted too.
 */
const outside = vi.hoisted(() => ({
  followed: new Set<bigint>(),
  online: [] as { uid: bigint; nickName: string }[],
  teams: [] as unknown[],
}));
vi.mock('#core/rpc', () => ({ unaryCall: async () => ({ onlineList: outside.online, channelItemList: outside.teams }) }));
vi.mock('#features/contacts', () => ({
  Relation: { RELATION_UNDEFINED: 0 },
  checkRelation: async () => undefined,
  contactOf: (uid: bigint) => ({ value: { relation: Number(outside.followed.has(uid)) } }),
  isFollowing: Boolean,
}));

const ME = 1n;
// Writes 1n out, because this factory runs before ME has its value.
vi.mock('#core/session', async () => ({ currentUserId: (await import('@preact/signals')).signal(1n) }));
const MINUTE = 60_000;
let now = 0;
let room: ReturnType<typeof createTestGround>;
/**
 * Lines without a value, such as the proposal to publish, are named by their case.
 */
const said = () => room.chat.add.mock.calls.map(([{ content }]) => content.value?.about ?? content.case);
const sit = (...uids: bigint[]) => {
  room.seated.value = uids;
};

beforeEach(() => {
  // The time of the last invitation outlives a test, as it is kept in the module. Starting an hour
  // later keeps the ten-minute pause from reaching into the next test.
  now += 3600_000;
  vi.useFakeTimers({ now });
  outside.followed.clear();
  outside.online = [];
  outside.teams = [];
  room = createTestGround();
  createTeamBot({ ...room.ground, publishing: { mayPublish: signal(true), shownFor: signal(0), pausedFor: signal(0) } });
});
afterEach(() => {
  room.scope.end();
  vi.useRealTimers();
});

test('who sits alone for half a minute is told once that the room can be published', async () => {
  sit(ME);
  await vi.advanceTimersByTimeAsync(29_000);
  // Company, however short, starts the wait anew: 29 s before it and 29 s after it don't add up to
  // 58.
  sit(ME, 2n);
  sit(ME);
  await vi.advanceTimersByTimeAsync(29_000);
  expect(said()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1_000);
  sit();
  sit(ME);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(said()).toEqual(['publish']);
});

test.each([
  ['a guest', false, [2n, 0n], ['join']],
  ['a guest of a full team', false, [2n, 3n], []],
  ['who sits already', false, [2n, ME, 0n], []],
  ['the owner', true, [0n], []],
])('%s is told or not that there is a place in the team', async (_, isOwner, seated, expected) => {
  const roles = { isOwner: signal(isOwner) } as unknown as typeof room.ground.roles;
  createTeamBot({ ...room.ground, roles, publishing: { mayPublish: signal(false), shownFor: signal(0), pausedFor: signal(0) } });
  sit(...seated);
  // Past the 20 s for a free place, but short of the 30 s after which other teams would be
  // proposed.
  await vi.advanceTimersByTimeAsync(25_000);
  expect(said()).toEqual(expected);
});

test.each([
  ['alone on a seat', [ME, 0n], ['teams']],
  ['before a full team', [2n, 3n], ['teams']],
  ['beside a team mate', [ME, 2n], []],
])('a guest %s learns of other teams, or not, once', async (_, seated, expected) => {
  const team = (channelId: bigint, onMicCount: number) => ({ channelInfo: { channelId, micCount: 5, onMicCount, activeStateList: [] } });
  // The first is this very room and 7n has 5 of 5 seats taken, so only 8n, with 3 of 5, may be
  // proposed.
  outside.teams = [team(room.ground.id, 1), team(7n, 5), team(8n, 3)];
  const roles = { isOwner: signal(false) } as unknown as typeof room.ground.roles;
  createTeamBot({ ...room.ground, roles, publishing: { mayPublish: signal(false), shownFor: signal(0), pausedFor: signal(0) } });
  sit(...seated);
  await vi.advanceTimersByTimeAsync(MINUTE);
  sit();
  sit(...seated);
  await vi.advanceTimersByTimeAsync(MINUTE);
  // The bot from beforeEach proposes to publish when ME sits alone, so only lines about teams
  // count here.
  const advice = room.chat.add.mock.calls.flatMap(([{ content }]) => (content.value?.about === 'teams' ? [content.value] : []));
  expect(advice.map(({ about }) => about)).toEqual(expected);
  for (const { teams } of advice) expect(teams).toEqual([outside.teams[2]]);
});

test('after a quarter of an hour together, those who are not followed yet are named', async () => {
  outside.followed.add(2n);
  sit(ME, 2n, 3n);
  await vi.advanceTimersByTimeAsync(35 * MINUTE);
  expect(said()).toEqual(['follow']);
  expect(room.chat.add.mock.calls[0]![0].content.value.people).toEqual([{ uid: 3n, nickname: '' }]);
  // Leaving the seat makes the bot ready to name people again.
  sit(2n, 3n);
  sit(ME, 2n, 3n);
  await vi.advanceTimersByTimeAsync(20 * MINUTE);
  expect(said()).toEqual(['follow', 'follow']);
});

test('an owner who sits down hears which friends are online, at most every ten minutes', async () => {
  outside.online = [2n, 3n, 4n, 5n, 6n].map((uid) => ({ uid, nickName: 'Ben' }));
  // Sits down at 0, 1 and 11 minutes: the second time is too soon, the third is not.
  for (const pause of [MINUTE, 10 * MINUTE, 0]) {
    sit(ME, 7n);
    await vi.advanceTimersByTimeAsync(0);
    sit();
    await vi.advanceTimersByTimeAsync(pause);
  }
  expect(said()).toEqual(['invite', 'invite']);
  expect(room.chat.add.mock.calls[0]![0].content.value.people).toHaveLength(4);
});
