import { whenCompared } from '#core/database/database';
import { openBox } from '#core/store/box';

/** The stretch of numbered messages that this device has of one stream. */
export interface SyncSeqRange {
  readonly minSeq: bigint;
  readonly maxSeq: bigint;
  /** Nothing older remains on the server. */
  readonly complete: boolean;
}
export const emptyRange: SyncSeqRange = { minSeq: 0n, maxSeq: 0n, complete: false };

/** Joins what has just been fetched to what was there. A stretch that lies apart above the known one takes its place. */
export function mergeSyncedRange(known: SyncSeqRange, fetched: SyncSeqRange): SyncSeqRange {
  if (!known.maxSeq) return fetched;
  if (fetched.minSeq > known.maxSeq + 1n) return fetched;
  if (fetched.maxSeq + 1n < known.minSeq) return known;
  return {
    minSeq: fetched.minSeq < known.minSeq ? fetched.minSeq : known.minSeq,
    maxSeq: fetched.maxSeq > known.maxSeq ? fetched.maxSeq : known.maxSeq,
    complete: known.complete || fetched.complete,
  };
}

interface StoredRange {
  startSeq: bigint;
  endSeq: bigint;
  startSeqIsMin: boolean;
}
const openRanges = () => openBox<StoredRange>('user_sync_seq_box');

export async function readRange(key: string): Promise<SyncSeqRange> {
  await whenCompared();
  const stored = (await openRanges()).get(key);
  return stored ? { minSeq: stored.startSeq, maxSeq: stored.endSeq, complete: stored.startSeqIsMin } : emptyRange;
}

export async function saveRange(key: string, { minSeq, maxSeq, complete }: SyncSeqRange): Promise<void> {
  await (await openRanges()).set(key, { startSeq: minSeq, endSeq: maxSeq, startSeqIsMin: complete });
}
