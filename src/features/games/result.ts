import {
  type ChannelGamePlayerResult,
  type ChannelGameResult,
  type ChannelGameTeamResult,
  GameResultType,
} from '#proto/minigame/minigame_pb';
import type { PictureName } from '#ui/pictures/names';

const { GAME_RESULT_WIN: WIN, GAME_RESULT_TIE: TIE, GAME_RESULT_RANK: RANK } = GameResultType;

export type Outcome = 'win' | 'fail' | 'scoreFail' | 'draw';

/** How it ended for this person; who only looked on shares the joy of the winner. */
export function outcomeOf({ gameResultType: type, gamePlayerResults }: ChannelGameResult, uid: bigint): Outcome {
  if (type === TIE) return 'draw';
  const mine = gamePlayerResults.findLast(({ player }) => player?.uid === uid);
  if (!mine || mine.data?.win || (type !== WIN && type !== RANK)) return 'win';
  return type === RANK ? 'scoreFail' : 'fail';
}

/** What is said of a player who won, lost or drew. */
export function badgeOf(type: GameResultType, { data }: ChannelGamePlayerResult): PictureName | undefined {
  if (type === TIE) return 'assets/game/ic_game_result_me_draw.webp';
  if (type !== WIN) return undefined;
  return data?.win ? 'assets/game/ic_game_result_me_win.webp' : 'assets/game/ic_game_result_me_fail.webp';
}

export interface Side {
  players: readonly ChannelGamePlayerResult[];
  team?: ChannelGameTeamResult;
  /** Has won; in a draw the one that is named first */
  isFirst: boolean;
}

/** Two players or two teams against each other, one's own side first. Nothing when more than two sides played. */
export function sidesOf(result: ChannelGameResult, uid: bigint): readonly [Side, Side] | undefined {
  const { gameResultType: type, gamePlayerResults: players, gameTeamResults: teams, gameOpt } = result;
  if (type !== WIN && type !== TIE) return undefined;
  const isSwapped = type === WIN && !(gameOpt?.withTeam ? teams : players)[0]?.data?.win;
  const order = isSwapped ? [1, 0] : [0, 1];
  const sideAt = (place: number, index: number): Side => {
    const team = gameOpt?.withTeam ? teams[place] : undefined;
    const members = team?.team?.teamMembers.flatMap((member) => players.find(({ player }) => player?.uid === member) ?? []);
    return { players: members ?? players.slice(place, place + 1), team, isFirst: index === 0 };
  };
  if (!gameOpt?.withTeam && players.length !== 2) return undefined;
  const [first, second] = order.map(sideAt) as [Side, Side];
  return second.players.some(({ player }) => player?.uid === uid) ? [second, first] : [first, second];
}

export const ranked = ({ gamePlayerResults }: ChannelGameResult): readonly ChannelGamePlayerResult[] =>
  [...gamePlayerResults].sort((one, other) => (one.data?.order ?? 0) - (other.data?.order ?? 0));
