/*
 * Asks the person to praise those they sat with for long, and sends the phrases they pick. A timer
 * starts once the room is on top; ask then loads the teammates, leaves a line in the chat and
 * queues the sheet, and send passes on what was chosen. Each teammate carries a signal that the
 * sheet fills and send reads afterwards. When the scope ends, the same company is proposed for
 * following.
 */
import { type Signal, signal, untracked } from '@preact/signals';
import { logWarn } from '#core/log';
import { openPages } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { loadPhrases } from '#features/people/phrases';
import { isForeground } from '#platform/foreground';
import type { UserInfo } from '#proto/core/user_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { showInTurn, showRequestError } from '#ui/overlay';
import type { Ground } from '../ground/ground';
import { createCompany } from './company';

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
  const company = createCompany({ info, scope, seats });
  // Kept as long as the room's scope, so a change of mic mode doesn't clear it.
  const asked = new Set<bigint>();

  async function loadTeammates(): Promise<Teammate[]> {
    const request = { uidList: company.longTogether().map(({ uid }) => uid) };
    const { commentSummeryList } = await unaryCall(Friendship.method.batchGetUserCommentSummery, request, { silent: true });
    // An entry without user info is dropped. Phrases given earlier become the initial choice, and
    // one of them suffices for isPraised.
    return commentSummeryList.flatMap(({ userInfo: user, summery }) => {
      const chosen = summery.flatMap(({ commentId, isCommented }) => (isCommented ? commentId : []));
      return user ? { user, isPraised: chosen.length > 0, chosen: signal(chosen) } : [];
    });
  }

  async function send(teammates: readonly Teammate[]): Promise<void> {
    // Those praised before are left out, or their old phrases, which fill `chosen`, would be sent
    // again.
    const comments = teammates.flatMap(({ user, isPraised, chosen }) =>
      isPraised || !chosen.peek().length
        ? []
        : { fromUid: currentUserId.peek(), toUid: user.uid, isLike: true, channelId, commentId: [...chosen.peek()] },
    );
    if (comments.length) await unaryCall(Friendship.method.batchCommentPlaymate, { comments });
  }

  async function show(teammates: readonly Teammate[]): Promise<void> {
    const [phrases, { openPraiseSheet }] = await Promise.all([loadPhrases(), import('./PraiseSheet')]);
    // The room may have ended while phrases and sheet were loading.
    if (scope.ended) return;
    await openPraiseSheet(teammates, phrases);
    await send(teammates).catch(showRequestError);
  }

  // Reads with .value, so the watch below runs again when the app comes to the front or the top
  // page changes.
  const isRoomOnTop = () => isForeground.value && openPages.value.at(-1)?.name === 'channel_live';

  async function ask() {
    // `every` is true for an empty list, so this also returns when nobody has sat long enough.
    if (company.longTogether().every(({ uid }) => asked.has(uid))) return;
    const teammates = await loadTeammates();
    // Checked again after the wait for the service. Returning before anyone is marked leaves them
    // to be asked about next time.
    if (scope.ended || !isRoomOnTop()) return;
    // Marked before the sheet opens, so closing it without a choice counts as asked.
    for (const { user } of teammates) asked.add(user.uid);
    if (teammates.every(({ isPraised }) => isPraised)) return;
    chat.remove('praise');
    chat.add({ content: { case: 'praise' } });
    await showInTurn(() => show(teammates), { as: 'praise', when: isRoomOnTop });
  }

  watch(scope, () => {
    // Reading the value is what subscribes to it; `untracked` keeps the chat's own signals from
    // running this again.
    void info.micMode.value;
    untracked(() => chat.remove('praise'));
  });
  // Whoever comes back from a game or another page has a moment for it.
  watch(scope, () => {
    const tryToAsk = () => void ask().catch((error) => logWarn('praise', 'nobody was asked', error));
    return isRoomOnTop() ? setScopedTimeout(scope, tryToAsk, SETTLED_MS) : undefined;
  });

  scope.own(() => {
    // The company is read at once, before the import gives control away.
    const teammates = company.longTogether();
    if (teammates.length) void import('./playAgain').then(({ proposeToFollow }) => proposeToFollow(teammates));
  });

  return {
    /** Lets the person praise their teammates now. */
    open: async () => show(await loadTeammates()),
  };
}
