import type { MessageInitShape } from '@bufbuild/protobuf';
import { type MlbbRecordV2Schema, MlbbRecordV2IdentifyStatus as Status } from '#proto/core/tags/mlbb_pb';
import type { SectionSchema } from '#proto/core/tags/tags_pb';
import type { Service } from '#server/service';

/** What somebody has reached in a game: how strong they are, how much they have played, and their best moments. */
export interface GameRecord {
  power: number;
  matches: number;
  winRate: number;
  mvp: number;
  legendary: number;
  savage: number;
  maniac: number;
  highestKill: number;
  highestAssist: number;
  longestWinStreak: number;
}

export const saveRecord = ({ database }: Service, uid: bigint, collection: string, record: GameRecord): void =>
  void database.run('UPDATE person_tags SET record = ? WHERE uid = ? AND collection = ?', [JSON.stringify(record), uid, collection]);

/** The record as a part of the card for the game. */
export function recordSection(json: string): MessageInitShape<typeof SectionSchema> {
  const { power, winRate, ...counts }: GameRecord = JSON.parse(json);
  const texts = Object.fromEntries(Object.entries(counts).map(([name, count]) => [name, count ? `${count}` : '']));
  const mlbbRecordV2: MessageInitShape<typeof MlbbRecordV2Schema> = {
    ...texts,
    power,
    winRate: `${winRate}%`,
    identifyStatus: Status.OCR_IDENTIFIED,
  };
  return { id: 'record', mlbbRecordV2 };
}
