/*
 * Drives createPraise on a fake clock, with the service, session, pages and sheet replaced. The
 * mocks share one `outside` object: it says who was praised already and what gets picked, and
 * collects what was sent. Each test lets time pass with playFor and then looks at whether the
 * sheet was opened.
 */
import { create } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { isForeground } from '#platform/foreground';
import { MicMode } from '#proto/core/enums_pb';
import { type CommentInfo, CommentSummerySchema } from '#proto/friendship/comments_pb';
import { createTestGround } from '../testing';
import { createPraise, type Teammate } from './praise';

/**
 * Hoisted because vi.mock factories are moved above the imports and could not reach an ordinary
 * constant.
 */
const outside = vi.hoisted(() => ({ sent: [] as CommentInfo[][], praised: new Set<bigint>(), pick: (_: readonly Teammate[]) => {} }));
vi.mock('#core/rpc', () => ({
  unaryCall: async ({ name }: { name: string }, { uidList = [], comments }: { uidList?: bigint[]; comments?: CommentInfo[] }) => {
    if (comments) outside.sent.push(comments);
    if (name !== 'BatchGetUserCommentSummery') return {};
    // One phrase marked isCommented is enough for praise.ts to treat that teammate as praised.
    const given = (uid: bigint) => (outside.praised.has(uid) ? [{ commentId: 'calm', isCommented: true }] : []);
    return { commentSummeryList: uidList.map((uid) => create(CommentSummerySchema, { userInfo: { uid }, summery: given(uid) })) };
  },
}));
vi.mock('#core/session', async () => ({ currentUserId: (await import('@preact/signals')).signal(9n) }));
vi.mock('#core/pages', async () => ({ openPages: (await import('@preact/signals')).signal([{ name: 'channel_live' }]) }));
// The real showInTurn is kept, so the queue takes part in the tests.
vi.mock('#ui/overlay', async () => ({ ...(await import('#ui/overlay/showInTurn')), showRequestError: vi.fn() }));
vi.mock('./PraiseSheet', () => ({ openPraiseSheet: vi.fn(async (teammates: readonly Teammate[]) => outside.pick(teammates)) }));
vi.mock('./playAgain', () => ({ proposeToFollow: vi.fn() }));
const { openPraiseSheet } = await import('./PraiseSheet');

const MINUTE = 60_000;
let room: ReturnType<typeof createTestGround>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  outside.sent = [];
  outside.praised.clear();
  // Picks a phrase for the first teammate alone. Another one keeps an empty choice and is left out
  // of what is sent.
  outside.pick = ([first]) => {
    first!.chosen.value = ['aim'];
  };
  room = createTestGround();
  room.seated.value = [7n, 8n, 9n];
  createPraise(room.ground);
});
afterEach(() => {
  // Ended while the fake clock is still in place, so its timers don't outlive the test.
  room.scope.end();
  vi.useRealTimers();
});

/** The person plays elsewhere for so long, comes back and looks at the room for a while. */
async function playFor(time: number) {
  isForeground.value = false;
  await vi.advanceTimersByTimeAsync(time);
  // Coming back starts the wait of 15 s, and the next line advances by just that much.
  isForeground.value = true;
  await vi.advanceTimersByTimeAsync(15_000);
}

test('who comes back after a quarter of an hour on seats together is asked once, and sends what they picked', async () => {
  await playFor(14 * MINUTE);
  expect(openPraiseSheet).not.toHaveBeenCalled();
  // Adds up to 15 min 30 s, past the quarter of an hour. The third round finds the same teammates
  // already asked about.
  await playFor(MINUTE);
  await playFor(MINUTE);
  expect(openPraiseSheet).toHaveBeenCalledOnce();
  expect(room.chat.add).toHaveBeenCalledWith({ content: { case: 'praise' } });
  expect(outside.sent).toMatchObject([[{ toUid: 7n, channelId: 1n, commentId: ['aim'] }]]);
});

test('nobody is asked about those they have praised today', async () => {
  outside.praised = new Set([7n, 8n]);
  await playFor(20 * MINUTE);
  expect(openPraiseSheet).not.toHaveBeenCalled();
});

test('a change of the kind of room begins anew', async () => {
  // Both stretches together exceed 19 minutes, but the second alone is just over 5.
  await playFor(14 * MINUTE);
  room.micMode.value = MicMode.ENTERTAINMENT_MODE;
  room.micMode.value = MicMode.HIGH_AUDIO_QUALITY_MODE;
  await playFor(5 * MINUTE);
  expect(openPraiseSheet).not.toHaveBeenCalled();
});
