import { create } from '@bufbuild/protobuf';
import { ListTopicChannelRespSchema } from '#proto/topic_channel/room_lists_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { createPagedList, type Page } from '#ui/lists/pagedList';
import { keepForNextVisit, lastVisit, showKept } from '../lastVisit';
import { idOf } from './roomFacts';

export interface RoomPage {
  readonly rooms: readonly TopicChannelItem[];
  readonly loadMore: Uint8Array;
}

const PAGE_SIZE = 20;
const MOST_AT_ONCE = 100;

/**
 * Fresh news of what is on the screen already: each stays where it is, and who left makes room for who came.
 * Under the finger of a reader nothing moves.
 */
export function settle<T>(shown: readonly T[], fresh: readonly T[], keyOf: (one: T) => bigint): T[] {
  const news = new Map(fresh.map((one) => [keyOf(one), one]));
  const kept = shown.map((one) => {
    const now = news.get(keyOf(one));
    news.delete(keyOf(one));
    return now;
  });
  const newcomers = news.values();
  const places = kept.map((one) => one ?? newcomers.next().value);
  return [...places, ...newcomers].filter((one) => one !== undefined);
}

/** A list of rooms that shows what it held at the last visit until the service has answered. */
export function createRoomList(
  name: () => string,
  ask: (count: number, loadMore?: Uint8Array) => Promise<RoomPage>,
  /** "steady" rooms keep their places when there is news of them; a list "in order" always has the service's order. */
  places: 'steady' | 'in order' = 'steady',
) {
  const arrange = (shown: readonly TopicChannelItem[], fresh: readonly TopicChannelItem[]) =>
    places === 'steady' ? settle(shown, fresh, idOf) : [...fresh];
  /** The person asked for the list anew, so its order may change. */
  let inNewOrder = false;

  const list = createPagedList<TopicChannelItem, Uint8Array>({
    keyOf: idOf,
    async load(cursor): Promise<Page<TopicChannelItem, Uint8Array>> {
      const { rooms, loadMore } = await ask(PAGE_SIZE, cursor);
      const next = loadMore.length ? loadMore : undefined;
      if (cursor) return { items: rooms, next };
      remember(rooms);
      return { items: inNewOrder ? rooms : arrange(list.items.peek().slice(0, rooms.length), rooms), next };
    },
  });

  const remember = (rooms: readonly TopicChannelItem[]) =>
    keepForNextVisit(`rooms/${name()}`, ListTopicChannelRespSchema, create(ListTopicChannelRespSchema, { channelItemList: [...rooms] }));

  let round = 0;
  /** Begins with what the last visit saw. Also when it is another list from now on. */
  async function start(): Promise<boolean> {
    const mine = ++round;
    list.items.value = [];
    list.state.value = 'loading';
    await showKept(() => {
      const known = mine === round && list.state.peek() !== 'ready' && lastVisit(`rooms/${name()}`, ListTopicChannelRespSchema);
      if (known) list.items.value = known.channelItemList;
      return Boolean(known);
    });
    return mine === round && list.refresh();
  }

  async function refresh(): Promise<boolean> {
    inNewOrder = true;
    try {
      return await list.refresh();
    } finally {
      inNewOrder = false;
    }
  }

  /** Brings what is shown up to date and leaves all in its place. Silent when it fails: there will be a next time. */
  async function update(): Promise<void> {
    const shown = list.items.peek();
    if (list.state.peek() !== 'ready') return;
    const answer = await ask(Math.min(Math.max(shown.length, PAGE_SIZE), MOST_AT_ONCE)).catch(() => undefined);
    if (!answer || list.items.peek() !== shown || list.state.peek() !== 'ready') return;
    const part = shown.slice(0, answer.rooms.length);
    const settled = arrange(part, answer.rooms);
    const known = new Set(settled.map(idOf));
    list.items.value = [...settled, ...shown.slice(part.length).filter((room) => !known.has(idOf(room)))];
  }

  return { ...list, refresh, update, start };
}
