import type { MessageInitShape } from '@bufbuild/protobuf';
import { twoDigits } from '#core/clock';
import { userSettingGetInt, userSettingSet } from '#core/store/userSettings';
import type { GameInfo, TeamInfo } from '#proto/champion/team_pb';
import type { ChampionGameInviteSchema } from '#proto/messenger/champion_pb';

/** An invitation into a team, as links and shared cards carry it. */
export interface Invitation {
  readonly gameId: string;
  readonly teamId: bigint;
  readonly gameTime: Date;
  readonly gameMode: string;
  readonly teamSize: string;
  /** Crystals */
  readonly fee: number;
}

/** Reads an invitation from outside. One that misses something is none. */
export function readInvitation(text: string): Invitation | undefined {
  let given: unknown;
  try {
    given = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (typeof given !== 'object' || given === null) return undefined;
  const { gameId, teamId, gameTime, gameMode, teamSize, fee } = given as Record<string, unknown>;
  const isWhole = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;
  if (!isWhole(teamId) || !isWhole(gameTime) || !isWhole(fee)) return undefined;
  if (typeof gameId !== 'string' || typeof gameMode !== 'string' || typeof teamSize !== 'string') return undefined;
  return { gameId, teamId: BigInt(teamId), gameTime: new Date(gameTime), gameMode, teamSize, fee };
}

export const writeInvitation = ({ teamId, gameTime, ...rest }: Invitation): string =>
  JSON.stringify({ ...rest, teamId: Number(teamId), gameTime: gameTime.getTime() });

/** "09:05 5V5 Classic" */
export const summaryOf = ({ gameTime, teamSize, gameMode }: Omit<Invitation, 'teamId'>): string =>
  `${twoDigits(gameTime.getHours())}:${twoDigits(gameTime.getMinutes())} ${teamSize} ${gameMode}`;

/** Until when this device knows of free places in a team that the person leads */
const FORMING = 'championship_team_forms_until';
export const noteForming = (until: number): void => userSettingSet(FORMING, until || undefined);
export const isForming = (): boolean => userSettingGetInt(FORMING) > Date.now();

/** What the person's own conversation shows of an invitation at once. All others see what the service knows of the team. */
export function invitationCard(team: TeamInfo, game: GameInfo | undefined): MessageInitShape<typeof ChampionGameInviteSchema> {
  const value = `${game?.teamSize?.value ?? ''} ${game?.mode?.value ?? ''}`;
  return {
    teamId: team.id,
    teamLeaderUid: team.leaderId,
    teamLeaderNickname: team.member.find(({ uid }) => uid === team.leaderId)?.nickname,
    gameId: game?.id,
    gameBeginTime: game?.beginTime,
    modeDesc: { value },
    seasonName: { defaultValue: value },
  };
}
