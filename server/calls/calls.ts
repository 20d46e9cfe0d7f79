import { Code } from '@connectrpc/connect';
import { OneVOneChangeType as Change, OvoRecommendNotifyMessageSchema } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { tellOfPerson } from '#server/chat/announcing';
import { receiverOf } from '#server/chat/sending';
import { named } from '#server/configuration/names';
import { follows, needNoBlock } from '#server/contacts/follows';
import { addToBackpack } from '#server/gifts/backpack';
import { takesVideoCalls } from '#server/profile/privacy';
import { leaveRoom } from '#server/room/presence';
import { needCoins } from '#server/wallet/wallet';
import { type Call, otherThan } from './call';
import { payMinute, settle } from './minutes';
import { hasEarnedGift, PROMISED } from './promise';
import { callInfo, noteInChat } from './records';

/** Whoever has to make themselves seen is waited for a little less. */
const ringMs = (hasPictures: boolean): number => (hasPictures ? 60_000 : 70_000);
/** For so long both wait for a connection that broke. */
const LOST_MS = 30_000;
/** A caller who closes the app doesn't ring on. Loading it anew takes less. */
const GONE_MS = 12_000;

/** The call that somebody is in, or that rings for them or for whom they call. */
export const openCallOf = ({ database }: Service, uid: bigint): Call | undefined =>
  database.get<Call>('SELECT * FROM call WHERE (caller = ?1 OR callee = ?1) AND ended_at IS NULL', [uid]);

/** People hear and see each other as soon as a call is answered, and no longer than it lasts. */
export const isRunning = ({ database }: Pick<Service, 'database'>, id: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM call WHERE id = ? AND answered_at IS NOT NULL AND ended_at IS NULL', [id]));

export const callOf = ({ database }: Service, id: bigint): Call => database.get<Call>('SELECT * FROM call WHERE id = ?', [id])!;

/** Who has to be in the call. One that is over says so: the app may have missed it. */
export function needCall(service: Service, uid: bigint, id?: bigint): Call {
  const call = openCallOf(service, uid);
  if (!call || (id && call.id !== id)) throw refusal(Code.NotFound, 'CALL_ENDED', 'This call is over');
  return call;
}

/** What a minute with a companion costs; nothing when they take no such calls. */
const callPriceOf = ({ database }: Service, uid: bigint): number =>
  Number(database.get<{ price: bigint }>('SELECT max(call_price) AS price FROM companion_skill WHERE uid = ?', [uid])?.price ?? 0n);

/** Friends call each other for nothing, and so do customers and the companion who plays with them. */
const isFree = (service: Service, uid: bigint, other: bigint): boolean =>
  (follows(service, uid, other) && follows(service, other, uid)) ||
  Boolean(
    service.database.get(
      `SELECT 1 FROM companion_order WHERE accepted_at IS NOT NULL AND served_at IS NULL AND ended_at IS NULL
         AND ((uid = ?1 AND companion_uid = ?2) OR (uid = ?2 AND companion_uid = ?1))`,
      [uid, other],
    ),
  );

/** What a call between the two costs its caller a minute; refused when they may not call at all. */
export function priceFor(service: Service, caller: bigint, callee: bigint): number {
  needNoBlock(service, caller, callee);
  if (isFree(service, caller, callee)) return 0;
  const price = callPriceOf(service, callee);
  if (!price) throw refusal(Code.PermissionDenied, 'NOT_FRIENDS', 'You can call each other once you follow each other');
  return price;
}

/** Tells both sides how their call stands now. */
export function tellBoth(service: Service, call: Call, changeType: Change): void {
  const value = callInfo(service, call, changeType);
  for (const uid of [call.caller, call.callee])
    service.pushToUser(uid, OvoRecommendNotifyMessageSchema, { event: { case: 'chatInfo', value } });
}

/** Who has closed the app can still come while it rings. What is told later takes the place of what was told before. */
const tellAway = (service: Service, { caller, callee }: Call, text: string, seconds?: number): void =>
  tellOfPerson(service, caller, callee, (language) => named(text, language), seconds);

export interface Invitation {
  caller: bigint;
  callee: bigint;
  hasPictures: boolean;
  /** What the caller agrees to pay a minute */
  price: number;
  /** The service itself has proposed the call. */
  isOffered?: boolean;
}

/** Calls somebody; it has ended already when they talk with somebody else. Two who call each other are connected at once. */
export function invite(service: Service, { caller, callee, hasPictures, price, isOffered }: Invitation): Call {
  const { database, now } = service;
  return database.transaction(() => {
    if (caller === callee) throw refusal(Code.InvalidArgument, 'CALL_YOURSELF', 'You can’t call yourself');
    const own = openCallOf(service, caller);
    if (own?.caller === caller && own.callee === callee) return own; // the answer got lost
    if (own?.caller === callee && !own.answered_at) return answer(service, own);
    if (own) throw refusal(Code.FailedPrecondition, 'IN_A_CALL', 'You are in another call');

    receiverOf(service, caller, { id: callee, type: 1 });
    if (hasPictures && !takesVideoCalls(service, callee))
      throw refusal(Code.PermissionDenied, 'NO_VIDEO_CALLS', 'This person doesn’t take video calls');
    const wanted = isOffered ? 0 : priceFor(service, caller, callee);
    if (wanted > price) throw refusal(Code.FailedPrecondition, 'PRICE_NOT_EQUAL', 'The price has changed. Please look again');
    if (wanted) needCoins(service, caller, wanted);

    const { id } = database.get<{ id: bigint }>(
      'INSERT INTO call (caller, callee, has_pictures, payer, price, invited_at, promised) VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING id',
      [caller, callee, hasPictures, wanted ? caller : null, wanted, now(), isOffered ? PROMISED : null],
    )!;
    const call = callOf(service, id);
    if (database.get('SELECT 1 FROM call WHERE (caller = ?1 OR callee = ?1) AND ended_at IS NULL AND id <> ?2', [callee, id])) {
      // It doesn't disturb the other call. They read that they have missed it.
      end(service, call, Change.TYPE_NO_ANSWER_END);
      return callOf(service, id);
    }
    leaveRoom(service, caller);
    tellBoth(service, call, Change.TYPE_DEFAULT);
    tellAway(service, call, hasPictures ? 'Video call' : 'Invites you to a voice call', ringMs(hasPictures) / 1000);
    return call;
  });
}

/** The one who was called answers. */
export function answer(service: Service, call: Call): Call {
  if (call.answered_at) return call; // an answer that got lost
  const { database, now } = service;
  return database.transaction(() => {
    database.run('UPDATE call SET answered_at = ?1, together_at = ?1 WHERE id = ?2', [now(), call.id]);
    const running = callOf(service, call.id);
    leaveRoom(service, call.callee);
    tellBoth(service, running, Change.TYPE_START);
    return running;
  });
}

/** Ends a call for both at once. `by` is who has hung up, if somebody has. */
export function end(service: Service, call: Call, ending: Change, by?: bigint): void {
  const { database, now } = service;
  database.transaction(() => {
    if (!database.run('UPDATE call SET ended_at = ?, ending = ? WHERE id = ? AND ended_at IS NULL', [now(), ending, call.id])) return;
    const talked = callOf(service, call.id);
    const isPaidHere = talked.payer === null || isThere(service, talked, otherThan(talked, talked.payer));
    settle(service, talked, { by, isPaidHere });
    const ended = callOf(service, call.id);
    if (hasEarnedGift(ended)) addToBackpack(service, ended.caller, Number(ended.promised), 1);
    noteInChat(service, ended);
    tellBoth(service, ended, ending);
    if (!ended.answered_at && by !== ended.callee) tellAway(service, ended, 'Missed call');
    database.afterCommit(() => {
      for (const uid of [call.caller, call.callee]) service.callMedia.end(uid, call.id);
    });
  });
}

/** Ends the call of somebody who hangs up, takes it back, or refuses it. */
export function hangUp(service: Service, uid: bigint, id?: bigint): Call | undefined {
  const call = openCallOf(service, uid);
  if (!call || (id && call.id !== id)) return undefined; // it is over already
  end(service, call, call.answered_at ? Change.TYPE_END : uid === call.caller ? Change.TYPE_CANCEL_END : Change.TYPE_REJECT_END, uid);
  return callOf(service, call.id);
}

export function forgetPerson(service: Service, uid: bigint): void {
  hangUp(service, uid);
  service.database.run('DELETE FROM call_offer WHERE ? IN (uid, target)', [uid]);
  service.database.run('DELETE FROM call_remark WHERE uid = ?', [uid]);
}

/** Who blocks somebody in the middle of a call is rid of them. */
export function endBlockedCall(service: Service, uid: bigint, other: bigint): void {
  const call = openCallOf(service, uid);
  if (call && otherThan(call, uid) === other) hangUp(service, uid, call.id);
}

/** Counts the time that people talk, and ends calls that nobody answers, that are broken, or that can't be paid any more. */
export function followCalls(service: Service): void {
  const open = service.database.all<Call>('SELECT * FROM call WHERE ended_at IS NULL');
  each(service, open, (call) => (call.answered_at ? followTalk(service, call) : followRing(service, call)));
}

function followRing(service: Service, call: Call): void {
  const { database, now } = service;
  const at = now();
  if (at - Number(call.invited_at) >= ringMs(Boolean(call.has_pictures))) end(service, call, Change.TYPE_NO_ANSWER_END);
  else if (service.isConnected(call.caller)) database.run('UPDATE call SET together_at = ? WHERE id = ?', [at, call.id]);
  else if (call.together_at && at - Number(call.together_at) > GONE_MS) end(service, call, Change.TYPE_CANCEL_END);
}

/** The world's own people need no browser. */
export const isOfWorld = ({ database }: Service, uid: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM world_person WHERE uid = ?', [uid]));

const isThere = (service: Service, call: Call, uid: bigint): boolean => isOfWorld(service, uid) || service.callMedia.isHere(uid, call.id);

function followTalk(service: Service, call: Call): void {
  const { database, now } = service;
  const at = now();
  const silence = at - Number(call.together_at);
  if (![call.caller, call.callee].every((uid) => isThere(service, call, uid))) {
    if (silence > LOST_MS) end(service, call, Change.TYPE_HB_LOST_END);
    return;
  }
  // What lies between two looks counts, unless the connection was away.
  const talked = Number(call.talked_ms) + (silence < 2500 ? silence : 0);
  database.run('UPDATE call SET together_at = ?, talked_ms = ? WHERE id = ?', [at, talked, call.id]);
  const counted = callOf(service, call.id);
  if (hasEarnedGift(counted) && !hasEarnedGift(call)) tellBoth(service, counted, Change.TYPE_GET_AWARD);
  if (!call.payer) return;
  const paid = payMinute(service, counted);
  if (paid === 'short') end(service, counted, Change.TYPE_COINS_END);
  if (paid === 'changed') tellBoth(service, callOf(service, call.id), Change.TYPE_ADD_TIME);
}
