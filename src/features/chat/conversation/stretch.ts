import { batch, type ReadonlySignal, signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { isCleared } from '../store/deletions';
import { type ChatMessage, compareMessages } from '../store/message';
import { loadLocalMessages, loadNewerThan, loadOlderThan, type MessageChange, messagesChanged } from '../store/messageStore';
import { isShown } from '../store/visibility';
import { fetchPast } from '../syncing/messaging';

/** No more than fill a phone: the others come while these are read. */
export const FIRST_PAGE = 12;
const PAGE = 50;
/** With fewer, nobody could scroll to ask for more. */
const FEWEST = 10;
/** The server may have to go far back for one more message of a quiet conversation. */
const MOST_FETCHED = 30;
const END = 2n ** 63n - 1n;

/** A page of older messages, from the server when this device has no more. */
async function loadPast(sessionId: string, before: bigint): Promise<ChatMessage[]> {
  let page = await loadOlderThan(sessionId, before, PAGE);
  for (let fetched = 0; page.length < PAGE && fetched < MOST_FETCHED && (await fetchPast(sessionId)); fetched++)
    page = await loadOlderThan(sessionId, before, PAGE);
  return page;
}

/** A stretch of a conversation's stored messages, which follows what changes and grows at both ends on demand. */
export function createStretch(sessionId: string, scope: Scope) {
  const messages = signal<readonly ChatMessage[]>([]);
  const hasOlder = signal(false);
  const hasNewer = signal(false);
  const isLoaded = signal(false);
  /** The server ids between which everything stored is here */
  const bounds = { from: END, to: 0n };
  /** What happens while the stretch is being loaded */
  let waiting: MessageChange[] | undefined = [];

  function add(added: readonly ChatMessage[]) {
    for (const { serverId, isLocal } of added) {
      if (isLocal) continue;
      if (serverId < bounds.from) bounds.from = serverId;
      if (serverId > bounds.to) bounds.to = serverId;
    }
    const changed = new Map(added.map((message) => [message.key, message]));
    const kept = messages.peek().map((message) => {
      const next = changed.get(message.key);
      changed.delete(message.key);
      return next && next.seqId >= message.seqId ? next : message;
    });
    messages.value = [...kept, ...changed.values()].filter((message) => isShown(message) && !isCleared(message)).sort(compareMessages);
  }

  /** Begins anew around a message, or at the newest one. */
  async function load(start?: bigint) {
    waiting ??= [];
    // All at once: each answer would wait for the page that is being drawn.
    const [newer, older, allLocal] = await Promise.all([
      start === undefined ? [] : loadNewerThan(sessionId, start - 1n, FIRST_PAGE),
      loadOlderThan(sessionId, start, FIRST_PAGE),
      loadLocalMessages(sessionId, 0n, END),
    ]);
    const reachesEnd = newer.length < FIRST_PAGE;
    const from = older.length < FIRST_PAGE ? 0n : older[0]!.serverId;
    const to = reachesEnd ? END : newer.at(-1)!.serverId;
    const local = allLocal.filter(({ serverId }) => serverId >= from && serverId <= to);
    batch(() => {
      messages.value = [];
      Object.assign(bounds, { from: END, to: 0n });
      // Perhaps the server has more, even when this device hasn't, as before all that is unread.
      hasOlder.value = older.length > 0 || start !== undefined;
      hasNewer.value = !reachesEnd;
      isLoaded.value = true;
      add([...older, ...newer, ...local]);
      const changes = waiting ?? [];
      waiting = undefined;
      changes.forEach(follow);
    });
    void fill();
  }

  /** Some messages aren't shown, and whole pages may consist of them. */
  async function fill() {
    while (!scope.ended && hasOlder.peek() && messages.peek().length < FEWEST) await loadOlder();
  }

  /** Each end grows by itself: a page asks for both in one moment. */
  function oneAtATime(grow: () => Promise<void>) {
    let growing: Promise<void> | undefined;
    return () => {
      growing ??= grow().finally(() => {
        growing = undefined;
      });
      return growing;
    };
  }

  const loadOlder = oneAtATime(async () => {
    if (!hasOlder.peek()) return;
    const before = bounds.from;
    const page = await loadPast(sessionId, before);
    const isLast = page.length < PAGE;
    const local = await loadLocalMessages(sessionId, isLast ? 0n : page[0]!.serverId, before - 1n);
    if (before !== bounds.from) return; // it has begun anew meanwhile
    batch(() => {
      hasOlder.value = !isLast;
      add([...page, ...local]);
    });
  });

  const loadNewer = oneAtATime(async () => {
    if (!hasNewer.peek()) return;
    const after = bounds.to;
    const page = await loadNewerThan(sessionId, after, PAGE);
    const isLast = page.length < PAGE;
    const local = await loadLocalMessages(sessionId, after + 1n, isLast ? END : page.at(-1)!.serverId);
    if (after !== bounds.to) return;
    batch(() => {
      hasNewer.value = !isLast;
      add([...page, ...local]);
    });
  });

  /** Takes in what changed elsewhere, unless it belongs to a part that isn't loaded. */
  function follow(change: MessageChange) {
    if (change.sessionId !== sessionId) return;
    if (waiting) {
      waiting.push(change);
      return;
    }
    const { saved = [], removed = [] } = change;
    const isNear = ({ serverId, isLocal }: ChatMessage) =>
      isLocal || ((serverId >= bounds.from || !hasOlder.peek()) && (serverId <= bounds.to || !hasNewer.peek()));
    if (removed.length) messages.value = messages.peek().filter(({ key }) => !removed.includes(key));
    const near = saved.filter(isNear);
    if (near.length) add(near);
  }
  subscribeEvent(messagesChanged, follow, scope);

  return {
    /** Oldest first */
    messages: messages as ReadonlySignal<readonly ChatMessage[]>,
    isLoaded: isLoaded as ReadonlySignal<boolean>,
    hasOlder: hasOlder as ReadonlySignal<boolean>,
    hasNewer: hasNewer as ReadonlySignal<boolean>,
    load,
    loadOlder,
    loadNewer,
  };
}
