import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { askTogether } from '#core/askTogether';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval } from '#core/scope';
import { isForeground } from '#platform/foreground';
import { Online, type OnlineInfo } from '#proto/friendship/online_pb';

const EACH = 30_000;

const known = new Map<bigint, Signal<OnlineInfo | undefined>>();
/** The people whose presence is on the screen now */
const shown = new Set<bigint>();

/**
 * Whether a person is there now, and in which room. It is asked for and kept fresh as long as something shows it; all
 * who appear together are asked for together.
 */
export function presenceOf(uid: bigint): ReadonlySignal<OnlineInfo | undefined> {
  let holder = known.get(uid);
  if (!holder) {
    holder = signal<OnlineInfo | undefined>(undefined, {
      watched() {
        shown.add(uid);
        ask(uid);
      },
      unwatched: () => void shown.delete(uid),
    });
    known.set(uid, holder);
  }
  return holder;
}

/** The open room that the person is in; 0n for none. */
export const roomIdOf = (info: OnlineInfo | undefined): bigint => info?.channelOnline?.channel?.channelId ?? 0n;

const ask = askTogether(async (uidList) => {
  try {
    const { onlineList } = await unaryCall(Online.method.batchGetOnlineInfo, { uidList: [...uidList] }, { silent: true });
    onlineList.forEach(takeOver);
  } catch (error) {
    logWarn('presence', 'who is online is not known', error);
  }
});

function takeOver(info: OnlineInfo) {
  const holder = known.get(info.uid);
  const before = holder?.peek();
  const isSame = before && before.isOnline === info.isOnline && before.nickName === info.nickName && roomIdOf(before) === roomIdOf(info);
  if (holder && !isSame) holder.value = info;
}

export function keepPresence(session: Scope): void {
  session.own(() => {
    for (const holder of known.values()) holder.value = undefined;
  });
  setScopedInterval(session, () => isForeground.peek() && shown.forEach(ask), EACH);
}
