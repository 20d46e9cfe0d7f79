import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope, type Scope } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { MicSpaceSchema } from '#proto/channel/mic_space_pb';
import { MicMode } from '#proto/core/enums_pb';
import { type CommentInfo, CommentSummerySchema } from '#proto/friendship/comments_pb';
import { createPraise, type Teammate } from './praise';

const outside = vi.hoisted(() => ({ sent: [] as CommentInfo[][], praised: new Set<bigint>(), pick: (_: readonly Teammate[]) => {} }));
vi.mock('#core/rpc', () => ({
  unaryCall: async ({ name }: { name: string }, { uidList = [], comments }: { uidList?: bigint[]; comments?: CommentInfo[] }) => {
    if (comments) outside.sent.push(comments);
    if (name !== 'BatchGetUserCommentSummery') return {};
    const given = (uid: bigint) => (outside.praised.has(uid) ? [{ commentId: 'calm', isCommented: true }] : []);
    return { commentSummeryList: uidList.map((uid) => create(CommentSummerySchema, { userInfo: { uid }, summery: given(uid) })) };
  },
}));
vi.mock('#core/pages', async () => ({ openPages: (await import('@preact/signals')).signal([{ name: 'channel_live' }]) }));
vi.mock('#ui/overlay', () => ({ showRequestError: vi.fn() }));
vi.mock('./PraiseSheet', () => ({ openPraiseSheet: vi.fn(async (teammates: readonly Teammate[]) => outside.pick(teammates)) }));
const { openPraiseSheet } = await import('./PraiseSheet');

const MINUTE = 60_000;
let scope: Scope;
const micMode = signal(MicMode.HIGH_AUDIO_QUALITY_MODE);
const seats = signal([7n, 8n].map((micUid) => create(MicSpaceSchema, { micUid })));
const mySeat = signal(create(MicSpaceSchema, {}));
const chat = { add: vi.fn(), remove: vi.fn() };

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  outside.sent = [];
  outside.praised.clear();
  outside.pick = ([first]) => {
    first!.chosen.value = ['aim'];
  };
  scope = createScope('room');
  createPraise(1n, { scope, seats, mySeat, micMode, chat });
});
afterEach(() => {
  scope.end();
  vi.useRealTimers();
});

/** The person plays elsewhere for so long, comes back and looks at the room for a while. */
async function playFor(time: number) {
  isForeground.value = false;
  await vi.advanceTimersByTimeAsync(time);
  isForeground.value = true;
  await vi.advanceTimersByTimeAsync(15_000);
}

test('who comes back after a quarter of an hour on seats together is asked once, and sends what they picked', async () => {
  await playFor(14 * MINUTE);
  expect(openPraiseSheet).not.toHaveBeenCalled();
  await playFor(MINUTE);
  await playFor(MINUTE);
  expect(openPraiseSheet).toHaveBeenCalledOnce();
  expect(chat.add).toHaveBeenCalledWith({ content: { case: 'praise' } });
  expect(outside.sent).toMatchObject([[{ toUid: 7n, channelId: 1n, commentId: ['aim'] }]]);
});

test('nobody is asked about those they have praised today', async () => {
  outside.praised = new Set([7n, 8n]);
  await playFor(20 * MINUTE);
  expect(openPraiseSheet).not.toHaveBeenCalled();
});

test('a change of the kind of room begins anew', async () => {
  await playFor(14 * MINUTE);
  micMode.value = MicMode.ENTERTAINMENT_MODE;
  micMode.value = MicMode.HIGH_AUDIO_QUALITY_MODE;
  await playFor(5 * MINUTE);
  expect(openPraiseSheet).not.toHaveBeenCalled();
});
