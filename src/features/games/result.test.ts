/*
 * Checks how a finished match is told to one person: the outcome by type of match, and which side
 * is put first.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { type ChannelGameResult, ChannelGameResultSchema, GameResultType } from '#proto/minigame/minigame_pb';
import { outcomeOf, sidesOf } from './result';

const { GAME_RESULT_WIN: WIN, GAME_RESULT_TIE: TIE, GAME_RESULT_RANK: RANK } = GameResultType;
const player = (uid: bigint, win: boolean) => ({ player: { uid }, data: { win } });
const uids = (result: ChannelGameResult, me: bigint) => sidesOf(result, me)?.map(({ players }) => players.map((one) => one.player?.uid));

// Each row gives the type of match, who is looking and the expected outcome. Player 1 has lost and
// player 2 has won; 9 did not play.
test.each([
  [WIN, 1n, 'fail'],
  [WIN, 2n, 'win'],
  [TIE, 1n, 'draw'],
  [RANK, 1n, 'scoreFail'],
  [RANK, 9n, 'win'], // looked on
])('a match of type %i has ended for %i with a "%s"', (gameResultType, me, outcome) => {
  const result = create(ChannelGameResultSchema, { gameResultType, gamePlayerResults: [player(1n, false), player(2n, true)] });
  expect(outcomeOf(result, me)).toBe(outcome);
});

test("one's own side comes first, otherwise the winner's", () => {
  // The winner is second in the data, so the onlooker 9 sees the order turned round, while player
  // 1 still comes first for themselves.
  const duel = create(ChannelGameResultSchema, { gameResultType: WIN, gamePlayerResults: [player(1n, false), player(2n, true)] });
  expect([uids(duel, 1n), uids(duel, 9n)]).toEqual([
    [[1n], [2n]],
    [[2n], [1n]],
  ]);
  // Member 8 has no player result and must drop out of the side. Players 3 and 4 are the winners.
  const teams = create(ChannelGameResultSchema, {
    gameResultType: WIN,
    gameOpt: { withTeam: true },
    gamePlayerResults: [1n, 2n, 3n, 4n].map((uid) => player(uid, uid > 2n)),
    gameTeamResults: [
      { team: { teamMembers: [1n, 2n, 8n] }, data: { win: false } },
      { team: { teamMembers: [3n, 4n] }, data: { win: true } },
    ],
  });
  expect([uids(teams, 4n), uids(teams, 2n)]).toEqual([
    [
      [3n, 4n],
      [1n, 2n],
    ],
    [
      [1n, 2n],
      [3n, 4n],
    ],
  ]);
});
