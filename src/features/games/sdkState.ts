import { type GameSetInfo, GameSetStatus, PlayerStatus } from '#proto/minigame/minigame_pb';

/** What a game is told about the person, by numbers that games know. */
export const SdkState = { none: 0, invalidJoin: 1, unJoin: 2, unReady: 3, ready: 4, validStart: 5, invalidStart: 6 } as const;
export const TipsType = { no: 0, canNotRestJoin: 1, personNotEnough: 2, canNotStart: 3 } as const;

type Numbers<Names> = Names[keyof Names];
export interface GameStatus {
  state: Numbers<typeof SdkState>;
  tips: Numbers<typeof TipsType>;
  /** Whether the person may choose another mode of the game. */
  maySwitch: boolean;
}

/** What the person can do next: join, get ready, start, or only look on. */
export function gameStatusOf({ players, status, leader, modeInfo }: GameSetInfo, uid: bigint, isJoinable: boolean): GameStatus {
  const limits = modeInfo?.playerLimitList ?? [];
  const most = Math.max(0, ...limits);
  const me = players.find((player) => player.uid === uid);
  const is = (state: GameStatus['state'], tips: GameStatus['tips'] = TipsType.no, maySwitch = false) => ({ state, tips, maySwitch });
  if (status === GameSetStatus.STARTED) return is(SdkState.none);
  if (!me) {
    const isFull = most > 0 && players.length >= most;
    return !isJoinable || isFull ? is(SdkState.invalidJoin, TipsType.canNotRestJoin) : is(SdkState.unJoin);
  }
  if (me.status !== PlayerStatus.READY) return is(SdkState.unReady, TipsType.no, uid === leader);
  if (uid !== leader) return is(SdkState.ready);
  if (players.some((player) => player.status !== PlayerStatus.READY)) return is(SdkState.invalidStart, TipsType.canNotStart, true);
  return !limits.length || limits.includes(players.length)
    ? is(SdkState.validStart, TipsType.no, true)
    : is(SdkState.invalidStart, TipsType.personNotEnough, true);
}
