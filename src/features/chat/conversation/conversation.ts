import { batch, computed, type ReadonlySignal, signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { type ChatMessage, compareMessages } from '../store/message';
import {
  loadFirstUnread,
  loadLocalMessages,
  loadNewerThan,
  loadOlderThan,
  type MessageChange,
  messagesChanged,
} from '../store/messageStore';
import { type ChatPeer, sessionIdOf } from '../store/session';
import { isShown } from './visibility';

const FIRST_PAGE = 20;
const PAGE = 50;
const END = 2n ** 63n - 1n;

/**
 * The messages of one conversation, kept up to date until the scope ends: `conversation(userPeer(7n), scope).messages`.
 * It holds a stretch of what is stored, which grows at both ends on demand. `at` opens it at a certain message instead
 * of the first unread one.
 */
export function conversation(peer: ChatPeer, scope: Scope, { at }: { at?: bigint } = {}) {
  const sessionId = sessionIdOf(peer);
  const stretch = signal<readonly ChatMessage[]>([]);
  const hasOlder = signal(true);
  const hasNewer = signal(false);
  const isLoaded = signal(false);
  /** Where the unread messages began when the conversation was opened */
  const firstUnread = signal<bigint | undefined>(undefined);
  /** The server ids between which everything stored is here */
  const loaded = { from: END, to: 0n };
  const early: MessageChange[] = [];

  function add(messages: readonly ChatMessage[]) {
    const changed = new Map(messages.map((message) => [message.key, message]));
    const kept = stretch.peek().map((message) => {
      const next = changed.get(message.key);
      changed.delete(message.key);
      return next && next.seqId >= message.seqId ? next : message;
    });
    const next = [...kept, ...changed.values()].filter(isShown);
    stretch.value = next.sort(compareMessages);
  }

  async function firstLoad() {
    const unread = await loadFirstUnread(sessionId);
    const start = at ?? unread?.serverId;
    const newer = start === undefined ? [] : await loadNewerThan(sessionId, start - 1n, FIRST_PAGE);
    const older = await loadOlderThan(sessionId, start, FIRST_PAGE);
    const from = older.length < FIRST_PAGE ? -1n : older[0]!.serverId;
    const reachesEnd = newer.length < FIRST_PAGE;
    const local = await loadLocalMessages(sessionId, from, reachesEnd ? END : newer.at(-1)!.serverId);
    batch(() => {
      firstUnread.value = unread?.serverId;
      hasOlder.value = older.length === FIRST_PAGE;
      hasNewer.value = !reachesEnd;
      widen([...older, ...newer]);
      add([...older, ...newer, ...local]);
      isLoaded.value = true;
      early.forEach(follow);
    });
  }

  function widen(page: readonly ChatMessage[]) {
    for (const { serverId } of page) {
      if (serverId < loaded.from) loaded.from = serverId;
      if (serverId > loaded.to) loaded.to = serverId;
    }
  }

  let loading: Promise<void> | undefined;
  const once = (load: () => Promise<void>) => () => {
    loading ??= load().finally(() => {
      loading = undefined;
    });
    return loading;
  };

  const loadOlder = once(async () => {
    if (!hasOlder.peek()) return;
    const before = loaded.from;
    const page = await loadOlderThan(sessionId, before, PAGE);
    const isLast = page.length < PAGE;
    const local = await loadLocalMessages(sessionId, isLast ? -1n : page[0]!.serverId, before - 1n);
    batch(() => {
      hasOlder.value = !isLast;
      widen(page);
      add([...page, ...local]);
    });
  });

  const loadNewer = once(async () => {
    if (!hasNewer.peek()) return;
    const after = loaded.to;
    const page = await loadNewerThan(sessionId, after, PAGE);
    const isLast = page.length < PAGE;
    const local = await loadLocalMessages(sessionId, after + 1n, isLast ? END : page.at(-1)!.serverId);
    batch(() => {
      hasNewer.value = !isLast;
      widen(page);
      add([...page, ...local]);
    });
  });

  /** Takes in what changed elsewhere, unless it belongs to a part that isn't loaded. */
  function follow(change: MessageChange) {
    if (change.sessionId !== sessionId) return;
    if (!isLoaded.peek()) return void early.push(change);
    const { saved = [], removed = [] } = change;
    const isNear = ({ serverId, isLocal }: ChatMessage) =>
      isLocal || ((serverId >= loaded.from || !hasOlder.peek()) && (serverId <= loaded.to || !hasNewer.peek()));
    const near = saved.filter(isNear);
    if (removed.length) stretch.value = stretch.peek().filter(({ key }) => !removed.includes(key));
    if (!near.length) return;
    widen(near.filter(({ isLocal }) => !isLocal));
    add(near);
  }

  subscribeEvent(messagesChanged, follow, scope);
  void firstLoad();

  return {
    sessionId,
    /** Oldest first */
    messages: stretch as ReadonlySignal<readonly ChatMessage[]>,
    isEmpty: computed(() => isLoaded.value && !stretch.value.length),
    isLoaded: isLoaded as ReadonlySignal<boolean>,
    hasOlder: hasOlder as ReadonlySignal<boolean>,
    hasNewer: hasNewer as ReadonlySignal<boolean>,
    firstUnread: firstUnread as ReadonlySignal<bigint | undefined>,
    loadOlder,
    loadNewer,
  };
}

export type Conversation = ReturnType<typeof conversation>;
