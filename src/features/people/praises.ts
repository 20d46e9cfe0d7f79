import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import type { CommentSummery } from '#proto/friendship/comments_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { loadPhrases, type Phrase } from './phrases';

export interface Praise {
  readonly text: string;
  /** How many have said so */
  readonly count: number;
}

export interface Praised {
  /** How many have praised somebody, whatever they said */
  readonly times: number;
  /** What they said, the most frequent first */
  readonly said: readonly Praise[];
}

function inWords(summery: CommentSummery['summery'], phrases: readonly Phrase[]): Praise[] {
  return summery.flatMap(({ commentId, counter }) => {
    const text = phrases.find(({ id }) => id === commentId)?.text;
    return text ? { text, count: Number(counter) } : [];
  });
}

const praises = aboutPeople<Praised>('praises', {
  async load(uids) {
    const [{ commentSummeryList }, phrases] = await Promise.all([
      unaryCall(Friendship.method.batchGetUserCommentSummery, { uidList: [...uids] }, { silent: true }),
      loadPhrases(),
    ]);
    return new Map(
      commentSummeryList.map(({ userInfo, summery, commentCount }) => [
        userInfo?.uid ?? 0n,
        { times: Number(commentCount), said: inWords(summery, phrases) },
      ]),
    );
  },
  freshMs: 600_000,
});
export const keepPraises = praises.keep;
/** Somebody has just been praised. */
export const refreshPraises = praises.refresh;

/** What somebody's teammates have said of them after a game */
export const praisesOf = praises.of;

/** The same for one game alone */
export async function praisesIn(gameId: string, uid: bigint): Promise<readonly Praise[]> {
  const request = { uid, collectionId: gameId };
  const [{ commentSummery }, phrases] = await Promise.all([
    unaryCall(Friendship.method.getUserCommentSummery, request, { silent: true }),
    loadPhrases(),
  ]);
  return inWords(commentSummery?.summery ?? [], phrases);
}
