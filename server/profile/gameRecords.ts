import type { MessageInitShape } from '@bufbuild/protobuf';
import { type BattleType, type MlbbRecordV2Schema, type MlbbSeason, MlbbRecordV2IdentifyStatus as Status } from '#proto/core/tags/mlbb_pb';
import type { SectionSchema } from '#proto/core/tags/tags_pb';
import type { Service } from '#server/base/service';

/** How much somebody has played, and their best moments. */
export interface Played {
  matches: number;
  /** In percent */
  winRate: number;
  mvp: number;
  legendary: number;
  savage: number;
  maniac: number;
  tripleKill: number;
  highestKill: number;
  highestAssist: number;
  longestWinStreak: number;
}

/** What somebody has reached in a game. */
export interface GameRecord extends Played {
  power: number;
  /** From which games the figures are, where the screenshot has told it */
  season?: MlbbSeason | undefined;
  battleType?: BattleType | undefined;
  /** The rank was changed by hand since it was read from the game. */
  isUnproven?: boolean;
}

const MOST_MATCHES = 2000;
const WEAKEST_WIN_RATE = 30;

/** How strong somebody is, from some hundreds to some 9,000: who has played much, wins often and is the best of their team. */
export const powerOf = ({ matches, winRate, mvp }: Pick<Played, 'matches' | 'winRate' | 'mvp'>): number =>
  Math.round(2 * Math.min(matches, MOST_MATCHES) + 60 * Math.max(winRate - WEAKEST_WIN_RATE, 0) + 2000 * (matches ? mvp / matches : 0));

export const saveRecord = ({ database }: Service, uid: bigint, collection: string, record: GameRecord): void =>
  void database.run('UPDATE person_tags SET record = ? WHERE uid = ? AND collection = ?', [JSON.stringify(record), uid, collection]);

/** What somebody has shown to have reached, in the one game that is read. */
export function provenRecordOf({ database }: Service, uid: bigint): GameRecord | undefined {
  const row = database.get<{ record: string }>('SELECT record FROM person_tags WHERE uid = ? AND record IS NOT NULL', [uid]);
  const record: GameRecord | undefined = row && JSON.parse(row.record);
  return record?.isUnproven ? undefined : record;
}

/** The record as a part of the card for the game; `powerRank` says how many in a hundred are weaker. */
export function recordSection(
  { power, winRate, isUnproven, season, battleType, ...counts }: GameRecord,
  powerRank = '',
): MessageInitShape<typeof SectionSchema> {
  const texts = Object.fromEntries(Object.entries(counts).map(([name, count]) => [name, count ? `${count}` : '']));
  const mlbbRecordV2: MessageInitShape<typeof MlbbRecordV2Schema> = {
    ...texts,
    power,
    season,
    battleType,
    powerRank,
    winRate: `${winRate}%`,
    identifyStatus: isUnproven ? Status.IDENTIFY_UNDEFINED : Status.OCR_IDENTIFIED,
  };
  return { id: 'record', mlbbRecordV2 };
}
