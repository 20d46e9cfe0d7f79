import { signal } from '@preact/signals';
import { setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import { isForeground } from '#platform/foreground';
import { type ChannelOnlineEvent_Enter, EnterToast } from '#proto/channel/presence_pb';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';
import type { Ground } from '../ground';

export interface Entrance {
  readonly uid: bigint;
  readonly nickname: string;
  readonly vipLevel: number;
  readonly ride: DecorationInfo;
  /** What the animation of the ride leaves room for, by name: the face and the name of who comes */
  readonly content: Readonly<Record<string, string>>;
}

/** No entrance may hold up the next one for longer. */
const LONGEST_MS = 10_000;
const MOST_WAITING = 5;

function entranceOf({ uid, username, vipLevel, enterItemList }: ChannelOnlineEvent_Enter): Entrance | undefined {
  const item = enterItemList.findLast(({ enterToastType }) => enterToastType === EnterToast.ENTER_TOAST_RIDE)?.item;
  if (item?.case !== 'enterRide' || !item.value.ride?.url) return undefined;
  const parts = Object.entries(item.value.contentJson?.content ?? {}).map(([name, { content }]) => [name, content]);
  return { uid, nickname: username, vipLevel, ride: item.value.ride, content: Object.fromEntries(parts) };
}

/** Those who ride into the room, one after the other. */
export function createEntrances({ isClean, on, scope }: Pick<Ground, 'isClean' | 'on' | 'scope'>) {
  const current = signal<Entrance | undefined>();
  const waiting: Entrance[] = [];
  let watchdog = () => {};

  function next(): void {
    watchdog();
    current.value = waiting.shift();
    if (current.peek()) watchdog = setScopedTimeout(scope, next, LONGEST_MS);
  }

  on('channelOnlineEvent', ({ event }) => {
    if (event.case !== 'enter' || event.value.uid === currentUserId.peek() || isClean.peek() || !isForeground.peek()) return;
    const entrance = entranceOf(event.value);
    if (!entrance || waiting.length >= MOST_WAITING || waiting.some(({ uid }) => uid === entrance.uid)) return;
    waiting.push(entrance);
    if (!current.peek()) next();
  });

  return { current, finish: next };
}
