import { aboutPeople } from '#core/aboutPeople';
import { unaryCall } from '#core/rpc';
import { Friendship } from '#proto/friendship/friendship_pb';
import { loadPhrases } from './phrases';

interface Praise {
  readonly text: string;
  /** How many have said so */
  readonly count: number;
}

const praises = aboutPeople<readonly Praise[]>('praises', {
  async load(uids) {
    const [{ commentSummeryList }, phrases] = await Promise.all([
      unaryCall(Friendship.method.batchGetUserCommentSummery, { uidList: [...uids] }, { silent: true }),
      loadPhrases(),
    ]);
    const texts = new Map(phrases.map(({ id, text }) => [id, text]));
    const told = commentSummeryList.map(({ userInfo, summery }) => {
      const known = summery.flatMap(({ commentId, counter }) => {
        const text = texts.get(commentId);
        return text ? { text, count: Number(counter) } : [];
      });
      return [userInfo?.uid ?? 0n, known] as const;
    });
    return new Map(told);
  },
  freshMs: 600_000,
});
export const keepPraises = praises.keep;

/** What somebody's teammates have said of them after a game, the most frequent first */
export const praisesOf = praises.of;
