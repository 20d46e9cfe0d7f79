import { type ReadonlySignal, signal, untracked } from '@preact/signals';
import { isPushConnected, subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { Messenger } from '#proto/messenger/messenger_pb';
import { ImNotifyMessageSchema, type SyncMessage } from '#proto/messenger/notify_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { resumeSending } from '../sending/sending';
import { chats, forgetChats, loadChats } from '../store/chats';
import { forgetDeletions, loadMarks } from '../store/deletions';
import { messageOfSync } from '../store/message';
import { forgetNewest } from '../store/messageStore';
import { reportReads, takeOverRead } from '../store/reading';
import { storeMessages } from '../store/receive';
import { groupPeer, peerOfSession, sessionIdOf } from '../store/session';
import { keepInStep, type MessageStream, type Synchroniser } from './synchroniser';

const PAGE = { mode: { case: 'limit', value: 100 } } as const;
const store = (messages: readonly SyncMessage[]) => storeMessages(messages.map(messageOfSync));
/** What isn't kept counts as missing: the stream tries again. */
async function keep(messages: readonly SyncMessage[]): Promise<void> {
  if (!(await store(messages))) throw new Error('messages could not be written');
}

const privateStream = (uid: bigint): MessageStream => ({
  name: 'private',
  rangeKey: `single_msg_seq_key_${uid}`,
  fetch: (sequenceId, reverse) => unaryCall(Messenger.method.sync, { sequenceId, reverse, mode: PAGE }, { silent: true }),
  newest: async () => (await maxSequences({ case: 'private', value: {} })).values().next().value ?? 0n,
  store: keep,
  pagesBack: { first: 200, later: 200 },
});

const groupStream = (groupId: bigint, uid: bigint): MessageStream => ({
  name: `group ${groupId}`,
  rangeKey: `${groupId}_group_msg_seq_key_${uid}`,
  async fetch(sequenceId, reverse) {
    const group = { groupId, sequenceId, reverse, mode: PAGE };
    return (await unaryCall(Messenger.method.syncGroupMessage, { group }, { silent: true })).result;
  },
  newest: async () => (await maxSequences({ case: 'groups', value: { ids: [groupId] } })).get(groupId) ?? 0n,
  store: keep,
  pagesBack: { first: 3, later: 20 },
});

type Conversations = { case: 'private'; value: object } | { case: 'groups'; value: { ids: bigint[] } };
async function maxSequences(conversations: Conversations): Promise<Map<bigint, bigint>> {
  const { seqs } = await unaryCall(Messenger.method.getMaxImSequences, { conversations }, { silent: true });
  return new Map(seqs.map(({ peer, sequence }) => [peer?.id ?? 0n, sequence]));
}

const groups = new Map<bigint, { sync: Synchroniser; scope: Scope }>();

/** Keeps the messages of a group that the person is in. Asking twice changes nothing. */
export function keepGroupMessages(groupId: bigint, session: Scope): Synchroniser {
  const known = groups.get(groupId);
  if (known) return known.sync;
  const scope = session.child(`group ${groupId}`);
  const sync = keepInStep(groupStream(groupId, currentUserId.peek()), scope);
  groups.set(groupId, { sync, scope });
  scope.own(() => void groups.delete(groupId));
  return sync;
}

/** The person is no longer in the group. What they have read stays on the device. */
export const leaveGroupMessages = (groupId: bigint): void => groups.get(groupId)?.scope.end();

let personal: Synchroniser | undefined;

/** Fetches more of a conversation's past than this device has. Gives whether there was any. */
export async function fetchPast(sessionId: string): Promise<boolean> {
  const { id, type } = peerOfSession(sessionId);
  return (await (type === PeerType.GROUP ? groups.get(id)?.sync : personal)?.fetchPast()) ?? false;
}

const BUSY_PAUSE = 100;

/** Stores what is pushed. In a busy group, what comes while the last ones are stored is stored together. */
function createInbox(session: Scope) {
  let waiting: { sync: Synchroniser; pushed: SyncMessage }[] = [];
  let isStoring = false;
  async function storeAll() {
    isStoring = true;
    try {
      while (waiting.length && !session.ended) {
        const taken = waiting;
        waiting = [];
        const isKept = await store(taken.map(({ pushed }) => pushed));
        for (const sync of new Set(taken.map((one) => one.sync)))
          void (isKept ? sync.handlePushed(taken.flatMap((one) => (one.sync === sync ? one.pushed.sequenceId : []))) : sync.syncNow());
        // Nobody reads faster, and the list needn't be drawn for each.
        if (taken.length > 1) await new Promise<void>((resolve) => setScopedTimeout(session, resolve, BUSY_PAUSE));
      }
    } finally {
      isStoring = false;
    }
  }
  return (sync: Synchroniser, pushed: SyncMessage) => {
    waiting.push({ sync, pushed });
    if (!isStoring) void storeAll();
  };
}

const SHOWN_AFTER = 15_000;
const caughtUp = signal(false);
/** What happened while the app was closed is here, or takes too long: an empty list of chats really is empty. */
export const isCaughtUp: ReadonlySignal<boolean> = caughtUp;

/** Brings the signed-in user's messages to this device and keeps them in step, until they sign out. */
export async function startMessaging(session: Scope): Promise<void> {
  const tellCaughtUp = () => {
    caughtUp.value = true;
  };
  session.own(() => {
    forgetChats();
    forgetDeletions();
    forgetNewest();
    personal = undefined;
    caughtUp.value = false;
  });
  setScopedTimeout(session, tellCaughtUp, SHOWN_AFTER);
  await Promise.all([loadChats(), loadMarks()]);
  if (session.ended) return;
  const letters = keepInStep(privateStream(currentUserId.peek()), session);
  personal = letters;
  const takePushed = createInbox(session);

  subscribePush(
    ImNotifyMessageSchema,
    async ({ notice }) => {
      // Of a group, it is this person who has read it, on another device.
      const readGroup = notice.case === 'read' ? sessionIdOf(groupPeer(notice.value.target)) : '';
      if (notice.case === 'read' && chats.peek().has(readGroup)) await takeOverRead(readGroup, notice.value.messageId);
      if (notice.case === 'sync') takePushed(letters, notice.value);
      else if (notice.case === 'group') takePushed(keepGroupMessages(notice.value.message?.receiver?.id ?? 0n, session), notice.value);
    },
    session,
  );
  for (const peer of Array.from(chats.peek().keys(), peerOfSession)) if (peer.type === PeerType.GROUP) keepGroupMessages(peer.id, session);

  // What came while nobody could push it
  const catchUp = () => [letters, ...Array.from(groups.values(), ({ sync }) => sync)].forEach((stream) => void stream.syncNow());
  watch(session, () => {
    if (isPushConnected.value) untracked(catchUp);
  });
  await resumeSending();
  await letters.ready;
  if (!session.ended) tellCaughtUp();
  await reportReads();
}
