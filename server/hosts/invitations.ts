/*
 * Decides who is asked to become a host and carries them through joining and leaving an agency. A
 * host_invitation row is written with the letter and outlives the answer, so nobody is asked twice
 * and a change of mind stays possible; membership itself is a row in agency_member. Visits to the
 * host center are noted apart, so that the red dot can tell new coins from seen ones.
 */
import { DAY_MS } from '#core/clock';
import { PeerType } from '#proto/messenger/peer_pb';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { AnchorWorkerActionAction as Action } from '#proto/vemo/hostmanager/hostmanager_pb';
import { callerOf } from '#server/base/caller';
import type { Random } from '#server/base/random';
import type { Router, Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { agencies } from '#server/home/agencies';
import { userInfoOf } from '#server/profile/people';
import { webLink } from '#server/web/webLink';
import { earnedSince, hostCentre, isHost, MISSIONS, tellHost } from './missions';

const WEEK = 7 * DAY_MS;
/** Who has written so much in a week, to so many who answered, talks much and well. */
const MESSAGES = 15;
const PEOPLE = 3;
/**
 * talkOf runs for each candidate, so a round looks at no more than this many, drawn at random.
 */
const LOOKED_AT = 10;

/** How much somebody has talked lately with those who answer them */
export function talkOf({ database, now }: Service, uid: bigint) {
  // The week limits the messages sent, not the answers: one answer at any time makes a receiver
  // count. Somebody with 15 messages to three people who answered and 10 to one who didn't gets 15
  // and 3. An aggregate without GROUP BY gives a row even when nothing matches, hence the
  // assertion at the end.
  const { messages, people } = database.get<{ messages: bigint; people: bigint }>(
    `SELECT count(*) AS messages, count(DISTINCT receiver) AS people FROM message
     WHERE sender = ?1 AND sent_at > ?2 AND sender_kind = ?3 AND receiver_kind = ?3 AND said
       AND EXISTS (SELECT 1 FROM message AS answer
         WHERE answer.receiver = ?1 AND answer.sender = message.receiver AND answer.receiver_kind = ?3 AND answer.said)`,
    [uid, now() - WEEK, PeerType.USER],
  )!;
  return { messages: Number(messages), people: Number(people) };
}

/** An agency of the world asks one of those who talk much and well whether they want to be a host. */
export function inviteHost(service: Service, random: Random): void {
  const { database, now } = service;
  const strangers = database.all<{ uid: bigint }>(
    `SELECT value AS uid FROM json_each(?) WHERE value NOT IN (SELECT uid FROM agency_member) AND value NOT IN (SELECT uid FROM host_invitation)
     ORDER BY random() LIMIT ?`,
    [`[${service.connected()}]`, LOOKED_AT],
  );
  // Both thresholds must be met, and the search stops at the first who does, so a call invites one
  // person at most.
  const found = strangers.find(({ uid }) => {
    const { messages, people } = talkOf(service, uid);
    return messages >= MESSAGES && people >= PEOPLE;
  });
  if (!found) return;
  const { uid } = found;
  const { language = '' } = userInfoOf(service, uid);
  const agency = random.pick(agencies);
  // The agency's name goes in after the lookup, so that the text to be looked up is the same for
  // each agency.
  const value = {
    title: named('{agency} would like you as a host', language).replace('{agency}', agency.name),
    localizableContent: { defaultValue: named(whatHostsDo, language) },
    url: webLink(hostCentre),
  };
  // The row is what keeps this person out of later rounds, so it must not be missing when the
  // letter is sent, nor stand there without one.
  database.transaction(() => {
    database.run('INSERT INTO host_invitation (uid, agency, at) VALUES (?, ?, ?)', [uid, agency.id, now()]);
    sendMessage(service, { sender: MISSIONS, receiver: user(uid), payload: { content: { case: 'imageText', value } } });
  });
}

export const whatHostsDo =
  'You talk with many people, and they like to answer. Hosts meet people who are new to them, and get coins for it.';

/** The agency that has invited somebody. Who said no, or has left, may still change their mind. */
export function invitationOf({ database }: Service, uid: bigint) {
  // Without a row, Number(undefined) is NaN, which equals no id, so the result is undefined. The
  // same happens for an agency that is no longer in the list.
  const row = database.get<{ agency: bigint }>('SELECT agency FROM host_invitation WHERE uid = ?', [uid]);
  return agencies.find(({ id }) => id === Number(row?.agency));
}

export function answerAgency(service: Service, uid: bigint, isAccepted: boolean): void {
  const { database } = service;
  const agency = invitationOf(service, uid);
  if (!agency) return;
  database.transaction(() => {
    database.run('UPDATE host_invitation SET answered = 1 WHERE uid = ?', [uid]);
    // A refusal ends here before the insert is tried. OR IGNORE leaves an existing membership as
    // it is, and a second yes then doesn't tell the host again.
    if (!isAccepted || !database.run('INSERT OR IGNORE INTO agency_member VALUES (?, ?)', [uid, agency.id])) return;
    tellHost(service, uid, Action.Action_ValidAnchorWorker);
  });
}

/** Missions that still run end with it; what was earned stays. */
export function leaveAgency(service: Service, uid: bigint): void {
  const { database, now } = service;
  database.transaction(() => {
    // Deleting with RETURNING checks the membership and fetches its agency in one step. Whoever is
    // no member leaves everything untouched.
    const member = database.get<{ agency: bigint }>('DELETE FROM agency_member WHERE uid = ? RETURNING agency', [uid]);
    if (!member) return;
    // Somebody may be a member without an invitation. They get one that counts as answered, so
    // that inviteHost passes them over and answerAgency can take them back; an existing one is
    // kept.
    database.run('INSERT OR IGNORE INTO host_invitation VALUES (?, ?, ?, 1)', [uid, member.agency, now()]);
    database.run('DELETE FROM host_visit WHERE uid = ?', [uid]);
    tellHost(service, uid, Action.Action_InvalidAnchorWorker);
  });
}

/**
 * There is one row for each person, and a later visit overwrites its time.
 */
export const noteVisit = ({ database, now }: Service, uid: bigint): unknown =>
  database.run('INSERT INTO host_visit VALUES (?1, ?2) ON CONFLICT DO UPDATE SET at = ?2', [uid, now()]);

export function forgetHost({ database }: Service, uid: bigint): void {
  for (const table of ['host_invitation', 'host_visit']) database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

export function routes(router: Router, service: Service) {
  // Whether something waits in the host center: an invitation, or coins since the last look
  router.rpc(Anchor.method.getClanCenterRedDot, (_request, context) => {
    const uid = callerOf(context);
    const seen = service.database.get<{ at: bigint }>('SELECT at FROM host_visit WHERE uid = ?', [uid]);
    // Counting starts one past the last look, or at 1 for somebody who has never looked. People
    // who aren't hosts have no new award, whatever they earned before.
    const newAward = isHost(service, uid) && earnedSince(service, uid, Number(seen?.at ?? 0n) + 1) > 0;
    const isAsked = service.database.get('SELECT 1 FROM host_invitation WHERE uid = ? AND NOT answered', [uid]) !== undefined;
    return { newAward, redDot: newAward || isAsked };
  });
}
