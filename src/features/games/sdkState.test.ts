/*
 * Checks which state and tip gameStatusOf gives to person 1. Each row spells the players as a
 * short string, which setOf turns into a protobuf message, and names the state and tip it expects.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { GameSetInfoSchema, GameSetStatus, PlayerStatus } from '#proto/minigame/minigame_pb';
import { gameStatusOf, SdkState, TipsType } from './sdkState';

const me = 1n;
/** "r" is somebody ready, "j" somebody who has joined; the person is the first, unless there is a dash. */
function setOf(players: string, { leader = 1n, isRunning = false } = {}) {
  // The place in the string gives the uid, so "-rr" holds players 2n and 3n and nobody with 1n.
  return create(GameSetInfoSchema, {
    leader,
    status: isRunning ? GameSetStatus.STARTED : GameSetStatus.NOT_STARTED,
    modeInfo: { playerLimitList: [2, 4] },
    players: [...players].flatMap((state, index) =>
      state === '-' ? [] : { uid: BigInt(index + 1), status: state === 'r' ? PlayerStatus.READY : PlayerStatus.IDLE },
    ),
  });
}

// Exactly 2 or 4 may play, so "rrr" cannot start although 3 lies between them, and "-rrrr" is
// full.
test.each([
  ['rr', { isRunning: true }, true, 'none', 'no'],
  ['-rr', {}, false, 'invalidJoin', 'canNotRestJoin'],
  ['-rrrr', {}, true, 'invalidJoin', 'canNotRestJoin'],
  ['-rr', {}, true, 'unJoin', 'no'],
  ['jr', {}, true, 'unReady', 'no'],
  ['rj', { leader: 2n }, true, 'ready', 'no'],
  ['rr', {}, true, 'validStart', 'no'],
  ['rrr', {}, true, 'invalidStart', 'personNotEnough'],
  ['rj', {}, true, 'invalidStart', 'canNotStart'],
] as const)('%s %o, may join: %s → %s, %s', (players, options, isJoinable, state, tips) => {
  expect(gameStatusOf(setOf(players, options), me, isJoinable)).toMatchObject({ state: SdkState[state], tips: TipsType[tips] });
});
