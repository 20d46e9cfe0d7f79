/*
 * Keeps the signed-in user's follow relations in step with the service. Following, unfollowing and
 * pushes change the shown contact at once through `turn`, then `refresh` starts a sync and a new
 * count. The sync fetches what changed after a stored sequence number, writes it to the database,
 * shows it and posts `contactsSynced`. `keepContacts` ties all this to a session and clears the
 * shared state when that ends.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { database, runDbSafely, whenCompared } from '#core/database/database';
import { defineEvent, postEvent } from '#core/events';
import { logInfo, logWarn } from '#core/log';
import { currentPageName } from '#core/pages';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval, setScopedTimeout } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import { isForeground } from '#platform/foreground';
import type { FollowUserInfo, GetUserCountsResp } from '#proto/friendship/follows_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { FriendshipMessageAction, ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { showLocalizedToast } from '#ui/overlay';
import { showNewAvatar } from '#ui/pictures/addresses';
import {
  type Contact,
  contactOf,
  forgetContacts,
  insertContact,
  isFollowedBy,
  isReservedUid,
  loadContacts,
  newContact,
  Relation,
  showContacts,
  updateStoredContacts,
} from './contacts';

const tag = 'contacts';
const PERIOD = 180_000;
const COUNTS_EACH = 10_000;
const CHECK_HOLDS = 600_000;
/**
 * The fifth failure in one sync gives up, after waits of 1, 2, 3 and 4 seconds.
 */
const RETRIES = 4;

/** The stored contacts have changed: lists of them read again. */
export const contactsSynced = defineEvent('contactsSynced');

type Counts = Pick<GetUserCountsResp, 'followingCount' | 'followerCount' | 'friendsCount' | 'recentPlayCount'>;
const counts = signal<Counts | undefined>(undefined);
/** How many friends and followers the signed-in user has. */
export const myContactsCount: ReadonlySignal<Counts | undefined> = counts;
let countedAt = 0;

export async function requestMyContactsCount({ force = false } = {}): Promise<void> {
  const uid = currentUserId.peek();
  if (!uid || (!force && Date.now() - countedAt < COUNTS_EACH)) return;
  // Set before the call, so that whoever asks while it runs is held back too.
  countedAt = Date.now();
  try {
    const answer = await unaryCall(Friendship.method.getUserCounts, { uid }, { silent: true });
    // The user may have changed during the call; an answer for the former one is dropped.
    if (uid === currentUserId.peek()) counts.value = answer;
  } catch {
    countedAt = 0; // the next who asks needn't wait
  }
}

/**
 * Each user has a sequence of their own, as the box has one name for all.
 */
const sequenceKey = () => `contact_seq_key${currentUserId.peek()}`;
const openSequences = () => openBox<bigint>('user_seq_box');
let lastSync = Promise.resolve();

/** Brings the people whom the signed-in user follows to this device: what has changed since the last time. */
export function syncContacts(): Promise<void> {
  const session = sessionScope();
  // Syncs run one after another, so each starts from the number the last one stored.
  // `fetchChanges` catches its failures, which keeps the chain going. The session is taken when
  // asked, so a sync still queued after its end does nothing.
  lastSync = lastSync.then(() => fetchChanges(session));
  return lastSync;
}

async function fetchChanges(session: Scope): Promise<void> {
  for (let failures = 0; !session.ended; ) {
    try {
      await whenCompared();
      const sequences = await openSequences();
      const known = sequences.get(sequenceKey()) ?? 0n;
      const answer = await unaryCall(Friendship.method.sync, { sequenceId: known }, { silent: true });
      if (session.ended) return;
      // The changes are taken over before the new number is stored. If the session ends in
      // between, they come again next time instead of being skipped.
      if (answer.followings.length) await takeOver(answer.followings);
      if (session.ended) return;
      const next = answer.serverReload ? 0n : answer.lastSequenceId;
      // A number that doesn't advance ends the loop: with 40 known and 40 answered, the same
      // question would only repeat. A reload goes on, from 0.
      if (!answer.serverReload && next <= known) return;
      await sequences.set(sequenceKey(), next);
      if (!answer.continue && !answer.serverReload) return;
    } catch (error) {
      if (failures++ === RETRIES) return logWarn(tag, 'contacts could not be synced', error);
      await new Promise<void>((resolve) => setScopedTimeout(session, resolve, failures * 1000));
    }
  }
}

async function takeOver(followings: readonly FollowUserInfo[]): Promise<void> {
  const others = followings.filter(({ userInfo }) => userInfo && userInfo.uid > 0n && userInfo.uid !== currentUserId.peek());
  // The stored contacts must be in memory first, for the old relation and picture are compared
  // below.
  await loadContacts(others.map(({ userInfo }) => userInfo!.uid));
  const contacts = others.map(({ userInfo, isFriends, isDropped, avatarKey, createAt }) => {
    // Who was a friend still follows the person who dropped them, unless a push has told of their end meanwhile, as after a block.
    const left =
      isFriends || isFollowedBy(contactOf(userInfo!.uid).peek()?.relation ?? 0) ? Relation.FOLLOWED_BY : Relation.RELATION_UNDEFINED;
    const relation = isDropped ? left : isFriends ? Relation.FRIEND : Relation.FOLLOWING;
    if (avatarKey && avatarKey !== contactOf(userInfo!.uid).peek()?.avatarKey) showNewAvatar('user', userInfo!.uid, avatarKey);
    // The service's time replaces the device's, so the order of the list survives a new sign-in.
    return { ...newContact(userInfo!, relation, avatarKey), createTs: Number(createAt) };
  });
  // `contacts` and `others` run in parallel, so one index serves both.
  const write = contacts.map((contact, index) =>
    others[index]!.isDropped ? { sql: 'DELETE FROM my_contacts WHERE uid = ?1', values: [contact.uid] } : insertContact(contact),
  );
  await runDbSafely(tag, () => database.transaction(write));
  showContacts(contacts);
  // Comes after the write, because lists read the database again on this event.
  postEvent(contactsSynced, undefined);
}

/**
 * Holds promises rather than answers, so those who ask at the same time share one call.
 */
const checks = new Map<bigint, { at: number; answer: Promise<Contact | undefined> }>();

/** Asks the service how the signed-in user and another person stand. An answer holds for ten minutes. */
export function checkRelation(uid: bigint, source: string, { force = false } = {}): Promise<Contact | undefined> {
  const me = currentUserId.peek();
  if (!uid || isReservedUid(uid) || uid === me) return Promise.resolve(undefined);
  const last = checks.get(uid);
  if (last && !force && Date.now() - last.at <= CHECK_HOLDS) return last.answer;
  const answer = unaryCall(Friendship.method.quickCheckFriendRelation, { toUid: uid, source }, { silent: true }).then(
    async ({ friendRelation }) => {
      const found = friendRelation[`${uid}`];
      if (me !== currentUserId.peek()) return undefined;
      if (!found?.userInfo) {
        // Without a person in it the answer isn't held, and the next who asks calls again.
        checks.delete(uid);
        return undefined;
      }
      const contact = newContact(found.userInfo, found.relation);
      await updateStoredContacts([contact]);
      return contact;
    },
    (error) => {
      logWarn(tag, 'a relation could not be checked', error);
      checks.delete(uid);
      return undefined;
    },
  );
  checks.set(uid, { at: Date.now(), answer });
  return answer;
}

function turn(uid: bigint, direction: Relation, on: boolean): void {
  const contact = contactOf(uid).peek();
  // Changes one bit and leaves the other: `FRIEND` without `FOLLOWING` is `FOLLOWED_BY`. This
  // alters only what is shown; rows change with the sync.
  if (contact) showContacts([{ ...contact, relation: on ? contact.relation | direction : contact.relation & ~direction }]);
}

/** Follows somebody. `source` says where in the app it was done. */
export async function followUser(uid: bigint, source: string): Promise<void> {
  await unaryCall(Friendship.method.follow, { toUid: uid, followSource: source || 'undefined' });
  // `turn` does nothing for somebody unknown, so they are fetched first. An answer held from
  // before the follow won't do, hence `force`.
  if (!contactOf(uid).peek()) await checkRelation(uid, source, { force: true });
  turn(uid, Relation.FOLLOWING, true);
  refresh();
  if (currentPageName.peek() !== 'login/registerRecommendUser')
    void import('#features/notices/offerNotices').then(({ offerNotices }) => offerNotices('follow'));
}

/** The same for a button, which says that it is done. */
export async function followAndTell(uid: bigint, source: string): Promise<void> {
  await followUser(uid, source);
  showLocalizedToast('channel_user_follow_success');
}

export async function unfollowUser(uid: bigint): Promise<void> {
  await unaryCall(Friendship.method.unFollow, { toUid: uid });
  turn(uid, Relation.FOLLOWING, false);
  refresh();
}

function refresh() {
  void syncContacts();
  // Forced, since a count from the last ten seconds would lack the change just made.
  void requestMyContactsCount({ force: true });
}

/** Keeps the contacts of whoever is signed in on this device, until they sign out. */
export function keepContacts(session: Scope): void {
  session.own(() => {
    forgetContacts();
    checks.clear();
    counts.value = undefined;
    countedAt = 0;
  });
  whenHeard(() => {
    // Answers held until now may have missed a change, so the next check asks again.
    checks.clear();
    refresh();
  }, session);
  setScopedInterval(session, () => isForeground.peek() && void syncContacts(), PERIOD);

  subscribePush(
    ImNotifyMessageSchema,
    ({ notice }) => {
      if (notice.case !== 'syncContent') return;
      const { fromUid, toUid, action } = notice.value;
      logInfo(tag, `${fromUid} -> ${toUid}: ${action}`);
      // Only a push about somebody following the user turns a bit here, and any action but
      // `FOLLOW` clears it. What the user did on another device comes with the refresh.
      if (toUid === currentUserId.peek()) turn(fromUid, Relation.FOLLOWED_BY, action === FriendshipMessageAction.FOLLOW);
      refresh();
    },
    session,
  );
}
