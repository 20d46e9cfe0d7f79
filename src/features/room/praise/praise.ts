import { type Signal, signal, untracked } from '@preact/signals';
import { logWarn } from '#core/log';
import { openPages } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedInterval, setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { isForeground } from '#platform/foreground';
import { MicMode } from '#proto/core/enums_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { showInTurn, showRequestError } from '#ui/overlay';
import type { Ground } from '../ground';
import { loadPhrases } from './phrases';

const TICK_MS = 10_000;
const LONG_MS = 900_000;
const SETTLED_MS = 15_000;
export const MOST_PHRASES = 3;

export interface Teammate {
  user: UserInfo;
  /** The person has done so today, which stands. */
  isPraised: boolean;
  /** The phrases that the person picks for them, by id. */
  chosen: Signal<readonly string[]>;
}

/** In team rooms, people are asked to say something kind of those with whom they have sat for a quarter of an hour. */
export function createPraise({ id: channelId, chat, info, scope, seats }: Pick<Ground, 'id' | 'chat' | 'info' | 'scope' | 'seats'>) {
  const times = new Map<bigint, number>();
  const asked = new Set<bigint>();
  const longTogether = () => [...times].flatMap(([uid, time]) => (time >= LONG_MS ? uid : []));

  let counted = 0;
  function count() {
    // A hidden page is woken less often.
    const passed = Date.now() - counted;
    counted += passed;
    if (!seats.mine.peek()) return;
    for (const { micUid } of seats.all.peek()) {
      if (micUid && micUid !== currentUserId.peek()) times.set(micUid, (times.get(micUid) ?? 0) + passed);
    }
  }

  async function loadTeammates(): Promise<Teammate[]> {
    const request = { uidList: longTogether() };
    const { commentSummeryList } = await unaryCall(Friendship.method.batchGetUserCommentSummery, request, { silent: true });
    return commentSummeryList.flatMap(({ userInfo: user, summery }) => {
      const chosen = summery.flatMap(({ commentId, isCommented }) => (isCommented ? commentId : []));
      return user ? { user, isPraised: chosen.length > 0, chosen: signal(chosen) } : [];
    });
  }

  async function send(teammates: readonly Teammate[]): Promise<void> {
    const comments = teammates.flatMap(({ user, isPraised, chosen }) =>
      isPraised || !chosen.peek().length
        ? []
        : { fromUid: currentUserId.peek(), toUid: user.uid, isLike: true, channelId, commentId: [...chosen.peek()] },
    );
    if (comments.length) await unaryCall(Friendship.method.batchCommentPlaymate, { comments });
  }

  async function show(teammates: readonly Teammate[]): Promise<void> {
    const [phrases, { openPraiseSheet }] = await Promise.all([loadPhrases(), import('./PraiseSheet')]);
    if (scope.ended) return;
    await openPraiseSheet(teammates, phrases);
    await send(teammates).catch(showRequestError);
  }

  const isRoomOnTop = () => isForeground.value && openPages.value.at(-1)?.name === 'channel_live';

  async function ask() {
    if (longTogether().every((uid) => asked.has(uid))) return;
    const teammates = await loadTeammates();
    if (scope.ended || !isRoomOnTop()) return;
    for (const { user } of teammates) asked.add(user.uid);
    if (teammates.every(({ isPraised }) => isPraised)) return;
    chat.remove('praise');
    chat.add({ content: { case: 'praise' } });
    await showInTurn(() => show(teammates), { when: isRoomOnTop });
  }

  watch(scope, () => {
    const isTeamRoom = info.micMode.value === MicMode.HIGH_AUDIO_QUALITY_MODE;
    times.clear();
    counted = Date.now();
    untracked(() => chat.remove('praise'));
    return isTeamRoom ? setScopedInterval(scope, count, TICK_MS) : undefined;
  });
  // Whoever comes back from a game or another page has a moment for it.
  watch(scope, () => {
    const tryToAsk = () => void ask().catch((error) => logWarn('praise', 'nobody was asked', error));
    return isRoomOnTop() ? setScopedTimeout(scope, tryToAsk, SETTLED_MS) : undefined;
  });

  return {
    /** Lets the person praise their teammates now. */
    open: async () => show(await loadTeammates()),
  };
}
