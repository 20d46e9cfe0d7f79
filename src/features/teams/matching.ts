import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { RANKED_GAME } from '#features/people/rankedGame';
import { editCardOf } from '#features/profile/gameCards/editGameCard';
import { Friendship } from '#proto/friendship/friendship_pb';
import { type DailyRecommendUser, DailySource } from '#proto/friendship/recommendations_pb';
import { greetPlayer } from './greeting';

/** The players whom the service proposes for today, one after the other. */
export function createMatching(collectionId: string) {
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const players = signal<readonly DailyRecommendUser[]>([]);
  /** Who comes when the person has said how they play */
  const more = signal<readonly DailyRecommendUser[]>([]);
  /** Other players, to fill the row of faces */
  const faces = signal<readonly bigint[]>([]);

  /** Who was seen does not come again today. */
  function markSeen(player: DailyRecommendUser | undefined) {
    const uid = player?.userInfo?.uid;
    if (!uid) return;
    unaryCall(Friendship.method.dailyMarkRead, { uidList: [uid] }, { silent: true }).catch((error) =>
      logWarn('TeammateLog', 'it is not noted who was seen', error),
    );
  }

  async function load() {
    state.value = 'loading';
    try {
      const request = { collectionId, source: DailySource.DAILY_SOURCE_MATCHING_PAGE };
      const answer = await unaryCall(Friendship.method.dailyPlaymateRecommendation, request, { silent: true });
      players.value = answer.recommend;
      more.value = answer.restUser;
      faces.value = answer.displayUidList;
      state.value = 'ready';
      markSeen(players.peek()[0]);
    } catch (error) {
      logWarn('TeammateLog', 'nobody is proposed', error);
      state.value = 'failed';
    }
  }

  /** The top card begins to leave: to the right it greets the player. */
  function answer(greets: boolean) {
    const [top, next] = players.peek();
    markSeen(next);
    if (greets && top?.userInfo) void greetPlayer(top.userInfo, top.tags);
  }
  function removeTop() {
    players.value = players.peek().slice(1);
  }

  /** Who says how they play is shown further players. */
  async function unlock() {
    if (await editCardOf(collectionId || RANKED_GAME)) await load();
  }

  return { state, players, more, faces, load, answer, removeTop, unlock };
}
