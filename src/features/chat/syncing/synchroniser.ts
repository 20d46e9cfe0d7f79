import { logError, logInfo } from '#core/log';
import { isOnline, ServiceError, StatusCode } from '#core/rpc';
import { type Scope, setScopedInterval, setScopedTimeout } from '#core/scope';
import type { SyncResponse } from '#proto/messenger/messenger_pb';
import type { SyncMessage } from '#proto/messenger/notify_pb';
import { emptyRange, mergeSyncedRange, readRange, type SyncSeqRange, saveRange } from './ranges';

/** A numbered stream of messages: all private ones of a person, or those of one group. */
export interface MessageStream {
  readonly name: string;
  /** Where the stretch that this device has is kept */
  readonly rangeKey: string;
  /** Up to a hundred messages after a number or, in reverse, from it backwards (from the newest when it is 0). */
  fetch(sequenceId: bigint, reverse: boolean): Promise<SyncResponse | undefined>;
  /** The number of the newest message that the server has */
  newest(): Promise<bigint>;
  store(messages: readonly SyncMessage[]): Promise<void>;
  /** How many pages to go back at once; a new device gets this much of the past. */
  readonly pagesBack: { readonly first: number; readonly later: number };
}

const LARGE_GAP = 100n;
const FAR_PUSH = 50n;
const PERIOD = 180_000;
const REFUSED_FOR_GOOD: readonly number[] = [-4, StatusCode.cancelled, StatusCode.permissionDenied];

/** Keeps this device's copy of a stream complete: at sign-in, with each push, and every three minutes. */
export function keepInStep(stream: MessageStream, scope: Scope) {
  let range: SyncSeqRange = emptyRange;
  let running: Promise<void> | undefined;
  let again = false;
  const log = (text: string) => logInfo('im_sync', `${stream.name}: ${text}`);

  async function setRange(next: SyncSeqRange) {
    if (scope.ended) return; // with the person went what they had here
    range = next;
    await saveRange(stream.rangeKey, next);
  }

  /** Nothing, once the person has signed out: what comes then belongs to nobody here. */
  async function fetch(sequenceId: bigint, reverse: boolean) {
    const answer = await stream.fetch(sequenceId, reverse);
    return scope.ended ? undefined : answer;
  }

  /** Everything after what is here. */
  async function forward() {
    for (;;) {
      const answer = await fetch(range.maxSeq, false);
      if (!answer) return;
      await stream.store(answer.syncMessages);
      if (range.maxSeq > answer.maxSequenceId) {
        // The server has begun to count anew: what this device thinks it has says nothing any more.
        log(`re-sync, ${range.maxSeq} is above ${answer.maxSequenceId}`);
        await setRange(emptyRange);
        return back(answer.maxSequenceId, stream.pagesBack.first);
      }
      await setRange({ ...range, maxSeq: answer.latestSequenceId });
      if (!answer.loadMore || answer.maxSequenceId <= answer.latestSequenceId) return;
    }
  }

  /** From a number backwards, for as many pages, or until it meets what was here before. */
  async function back(start: bigint, pages: number) {
    const before = range;
    let from = start;
    for (let page = 0; page < pages; page++) {
      const answer = await fetch(from, true);
      if (!answer) return;
      await stream.store(answer.syncMessages);
      const { minSequenceInList: minSeq, latestSequenceId: maxSeq } = answer;
      await setRange(mergeSyncedRange(before, mergeSyncedRange(range, { minSeq, maxSeq, complete: !answer.loadMore })));
      const hasMet = range.minSeq < minSeq;
      if (!answer.loadMore || hasMet || (from && minSeq >= from)) return;
      from = minSeq;
    }
  }

  async function catchUp() {
    range = await readRange(stream.rangeKey);
    if (!range.maxSeq) return back(0n, stream.pagesBack.first);
    const newest = await stream.newest();
    if (newest === range.maxSeq && range.complete) return;
    if (newest - range.maxSeq > LARGE_GAP) await back(newest, stream.pagesBack.later);
    else await forward();
    if (range.minSeq && !range.complete) await back(range.minSeq, stream.pagesBack.later);
  }

  /** One step at a time, tried again when it fails. Whoever asks meanwhile gets another step after it. */
  function run(step: () => Promise<void>): Promise<void> {
    if (running) {
      again = true;
      return running;
    }
    running = (async () => {
      for (let retry = 0; !scope.ended; retry++) {
        try {
          again = false;
          await step();
          if (!again) return;
          [step, retry] = [forward, 0];
        } catch (error) {
          const isFinal = error instanceof ServiceError && REFUSED_FOR_GOOD.includes(error.code);
          if (isFinal || retry >= 4) return logError('im_sync', `${stream.name}: gave up`, error);
          await new Promise<void>((resolve) => setScopedTimeout(scope, resolve, (retry + 1) * 1000));
        }
      }
    })().finally(() => {
      running = undefined;
    });
    return running;
  }

  const ready = run(catchUp);
  setScopedInterval(scope, () => void run(forward), PERIOD);

  return {
    /** The first catching up has ended. */
    ready,
    syncNow: () => run(forward),
    /** Fetches a page of what is older than all that is here. Gives whether there was more. */
    async fetchPast(): Promise<boolean> {
      await running;
      if (range.complete || !isOnline.peek()) return false;
      const { minSeq } = range;
      await run(() => back(minSeq, 1));
      return range.minSeq < minSeq;
    },
    /** Messages of these numbers have been pushed, and stored. */
    async handlePushed(pushed: readonly bigint[]) {
      const last = pushed.reduce((highest, one) => (one > highest ? one : highest), 0n);
      if (!last || last === range.maxSeq) return;
      const missing = last - range.maxSeq - BigInt(new Set(pushed.filter((one) => one > range.maxSeq)).size);
      if (!running && !missing && last > range.maxSeq) await setRange({ ...range, maxSeq: last });
      else if (missing < FAR_PUSH) await run(forward);
      else await run(() => back(last, stream.pagesBack.later));
    },
  };
}

export type Synchroniser = ReturnType<typeof keepInStep>;
