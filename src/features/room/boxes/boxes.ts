/*
 * Keeps the treasure boxes of a room up to date from two sources: a request, which brings the full
 * boxes with their prizes, and messages, which bring newer progress. The last progress is
 * remembered with its time, so an older answer is corrected before it is shown. Openings from
 * either source go through offerOpening, which lets one run at a time.
 */
import { timestampMs } from '@bufbuild/protobuf/wkt';
import { signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { countLoad } from '#core/roomLoad';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout, watch } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import type { Box } from '#proto/channelbox/channelbox_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Ground } from '../ground/ground';

/**
 * beginsAt is in milliseconds of the server's clock, so compare it with correctedNow and not with
 * Date.now.
 */
export interface Opening {
  beginsAt: number;
  uid: bigint;
  nickname: string;
  level: number;
}

/** An opening that began longer ago is over. */
const LATE_MS = 17_000;

export const isFull = ({ progressBarVal, progressBarMax }: Box): boolean => progressBarVal >= progressBarMax;
/** Whoever opened it is known, and who had given most. */
export const isOpened = ({ triggerUid, biggestContribUid }: Box): boolean => triggerUid > 0n && biggestContribUid > 0n;

type Needed = 'id' | 'beat' | 'info' | 'on' | 'scope' | 'whenHeard';

/** The treasure boxes of a room, which gifts fill and open. */
export function createBoxes({ id: channelId, beat, info, on, scope, whenHeard }: Pick<Ground, Needed>) {
  const { tabId } = info;
  const all = signal<readonly Box[]>([]);
  const isEnabled = signal(false);
  /** The one that opens now, until its animation has ended. */
  const opening = signal<Opening | undefined>();
  /** What the service told last of how full they are, by their levels. */
  let told = { at: 0, boxes: new Map<number, Box>() };

  // Takes everything from the news except the prizes, which stay those of the box already held.
  // Levels without news stay as they are.
  function withNews(box: Box): Box {
    const newer = told.boxes.get(box.level);
    return newer ? { ...newer, prizeList: box.prizeList } : box;
  }

  const showNews = () => {
    all.value = all.peek().map(withNews);
  };

  function endOpening() {
    opening.value = undefined;
  }
  function offerOpening(next: Opening) {
    if (opening.peek()) return logInfo('box_animation', `_animInfo not empty => ${opening.peek()!.level}`);
    // One that begins in 3 s may stay for 21 s; one that began 20 s ago comes to -2 s and is
    // dropped.
    const leftMs = next.beginsAt - correctedNow() + LATE_MS + 1000;
    if (leftMs <= 0) return;
    opening.value = next;
    // Compares the object itself, so the timer of an opening that has ended can't end the next
    // one.
    setScopedTimeout(scope, () => opening.peek() === next && endOpening(), leftMs); // nobody was looking
  }

  async function refresh() {
    // Read before the first await, so that the watcher below follows tabId and asks again when it
    // changes.
    if (!tabId.value) return;
    const request = { channelId, tabId: tabId.value };
    const { enableBox, boxList, updateAt } = await unaryCall(TopicChannel.method.getChannelBoxInfo, request, {
      silent: true,
      signal: scope.signal,
    });
    isEnabled.value = enableBox;
    const isLate = updateAt !== undefined && timestampMs(updateAt) < told.at; // gifts have filled them meanwhile
    all.value = isLate ? boxList.map(withNews) : boxList;
    const latest = boxList.findLast(({ animationBeginTime }) => animationBeginTime);
    if (!latest?.animationBeginTime) return;
    const { triggerUid: uid, triggerNickname: nickname, level } = latest;
    offerOpening({ beginsAt: timestampMs(latest.animationBeginTime), uid, nickname, level });
  }
  whenHeard(refresh);
  watch(scope, () => void refresh().catch((error) => scope.ended || logWarn('channel_live_manager', 'no treasure boxes', error)));

  on('channelBoxProgress', ({ channelId: where, tabId: tab, updateAt, boxList }) => {
    countLoad('box');
    if (where !== channelId || tab !== tabId.peek())
      return logInfo('box_progress', 'updateProgress.rejected, inconsistent tabId or channelId');
    // News without a time counts as 0 and is taken only until news with a time has come.
    const at = updateAt ? timestampMs(updateAt) : 0;
    if (at < told.at) return;
    told = { at, boxes: new Map(boxList.map((box) => [box.level, box])) };
    // Changes what is shown through beat, while told is already up to date for an answer that
    // comes in between.
    beat(showNews);
  });
  on('channelBoxReady', ({ animationBeginTime, triggerUid: uid, triggerNickname: nickname, boxLevel: level }) =>
    offerOpening({ beginsAt: animationBeginTime ? timestampMs(animationBeginTime) : correctedNow(), uid, nickname, level }),
  );

  return {
    isEnabled,
    all,
    /** The one that fills now; the last once all are open. */
    current: () => all.value.find(({ inProgress }) => inProgress) ?? all.value.at(-1),
    opening,
    endOpening,
  };
}
