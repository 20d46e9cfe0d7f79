/*
 * Keeps the conversations between people and customer service. The route finds or creates a
 * conversation and returns a page link with a signed key; talkOf turns such a key back into the
 * conversation's id, for which describeTalk reads the lines and writeToHelp adds one. A text is
 * either answered from the common questions or marked as waiting and logged with an SQL statement
 * for the answer. tellAnswers later finds the answers written that way, ends the waiting and
 * notifies whoever is signed in.
 */
import { randomUUID } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { InAppNotificationSchema, PushType } from '#proto/offline_push/offline_push_pb';
import { GetOnlineCustomerServiceInfoReqInfo, Profile } from '#proto/profile/profile_pb';
import { addressIn, callerOf, deviceOf } from '#server/base/caller';
import { limitPerService } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { tellDevices } from '#server/devices/news';
import { userInfoOf } from '#server/profile/people';
import { wantsNotice } from '#server/profile/wantedNotices';
import { commonAnswer } from './commonAnswer';

/** As long as a description of what doesn't work */
const LONGEST = 1000;
/** Of each conversation, the page shows the latest. */
const SHOWN = 100;

/**
 * The text that gets signed, such as “help talk 12”. Signing and checking both use it, so changing
 * it makes the keys in open pages stop working.
 */
const sealed = (talk: bigint) => `help talk ${talk}`;

/** The conversation that a page's key opens. */
export function talkOf({ seal, database }: Service, key: string): bigint | undefined {
  const [id = '', signature = ''] = key.split('.');
  // The digits are checked first because BigInt throws on other text, and fifteen of them fit an
  // SQLite integer.
  if (!/^\d{1,15}$/.test(id) || !seal.holds(sealed(BigInt(id)), signature)) return;
  // A signature still holds after its conversation was deleted, so the row has to be looked up as
  // well.
  return database.get<{ id: bigint }>('SELECT id FROM help_talk WHERE id = ?', [BigInt(id)])?.id;
}

/**
 * One limit for two things, kept apart by their prefix: texts by “talk”, and new conversations
 * without a sign-in by “address”.
 */
const questions = limitPerService(20, 10);

const textsOfPage = ['Customer service', 'How can we help you?', 'Say something', 'Send', 'Network error'] as const;

/**
 * Reading has an effect here: it marks the lines as seen, which INFO_LATEST_TALK relies on.
 */
export function describeTalk({ database }: Service, talk: bigint, { language }: { language: string }) {
  const lines = database.all<{ id: bigint; text: string; source: string }>(
    'SELECT id, text, source FROM help_line WHERE talk = ? ORDER BY id DESC LIMIT ?',
    [talk, SHOWN],
  );
  // Has to be read before lines.reverse(), which turns the array round in place. An empty
  // conversation gives 0, and the update below then changes nothing.
  const newest = lines[0]?.id ?? 0n;
  // The condition lets seen only grow, even if an older reading finishes later.
  database.run('UPDATE help_talk SET seen = ?2 WHERE id = ?1 AND seen < ?2', [talk, newest]);
  return {
    texts: textsIn(language, textsOfPage),
    lines: lines.reverse().map(({ id, text, source }) => ({ id: Number(id), text, isMine: source === 'person' })),
  };
}

/**
 * What somebody writes first on a day is answered from the common questions, if it is one. All else waits for whoever runs the
 * service, and the log says so.
 */
export function writeToHelp(service: Service, talk: bigint, { text, language }: { language: string; text?: unknown }) {
  const { database, now, log } = service;
  // The text comes unchecked from the page. A missing one becomes empty and is refused, and the
  // length counts without the spaces around it.
  const written = String(text ?? '').trim();
  if (!written || written.length > LONGEST) throw refusal(Code.InvalidArgument, 'TEXT_LENGTH', 'This text is too long');
  questions(service).count(`talk ${talk}`);
  const add = (line: string, source: 'person' | 'service') =>
    database.run('INSERT INTO help_line (talk, text, source, at) VALUES (?, ?, ?, ?)', [talk, line, source, now()]);
  const say = (...lines: string[]) => add(lines.join('\n\n'), 'service');
  // The text, the reply and the waiting mark are stored together or not at all.
  return database.transaction(() => {
    const {
      uid,
      person,
      waits_since: since,
    } = database.get<{ uid: bigint; person: string; waits_since: bigint | null }>('SELECT * FROM help_talk WHERE id = ?', [talk])!;
    // Has to come before the text is added, which would otherwise count as an earlier line itself.
    // The day is the last 24 hours, and a line from any source within it makes this false.
    const isFirst = !database.get('SELECT 1 FROM help_line WHERE talk = ? AND at > ?', [talk, now() - DAY_MS]);
    add(written, 'person');
    // Who can't sign in needs somebody: the common answers are for those who are in the app.
    const answer = isFirst && since === null && person === personOf(uid) && commonAnswer(written, language);
    // Ends here without waiting or a log line. Writing again soon after is no longer first, and so
    // reaches a person.
    if (answer) {
      say(answer, named('If this doesn’t help, write once more, and somebody will answer you.', language));
      return {};
    }
    // Only the first unanswered text sets the time and gets the thanks. Later ones keep that time,
    // so the order in help_waiting stays fair, but they are logged too.
    if (since === null) {
      say(named('Thank you. Somebody will read this and answer you here.', language));
      database.run('UPDATE help_talk SET waits_since = ? WHERE id = ?', [now(), talk]);
    }
    const isSignedIn = person === personOf(uid);
    const writer = isSignedIn ? uid : `Somebody who isn't signed in${uid ? ` and says they are ${uid}` : ''}`;
    // JSON.stringify keeps a text with line breaks on one line of the log. The statement leaves
    // out source, which makes the line an answer by default.
    log(`${writer} waits for help: ${JSON.stringify(written)}. INSERT INTO help_line (talk, text) VALUES (${talk}, 'Your answer')`);
    return {};
  });
}

/** Tells people of the answers that whoever runs the service has written into the table. */
export function tellAnswers(service: Service): void {
  const { database } = service;
  const answers = database.all<{ id: bigint; talk: bigint; uid: bigint; person: string }>(
    `SELECT line.id, talk, uid, person FROM help_line AS line JOIN help_talk ON help_talk.id = talk
     WHERE source = 'answer' AND NOT is_told`,
  );
  for (const { id, talk, uid, person } of answers) {
    // Both updates come before the check of person, so an answer to a device is also marked and
    // isn't found again each second. Without waits_since the conversation leaves help_waiting, and
    // the next text that waits starts a new wait.
    database.run('UPDATE help_line SET is_told = 1 WHERE id = ?', [id]);
    database.run('UPDATE help_talk SET waits_since = NULL WHERE id = ?', [talk]);
    if (person !== personOf(uid)) continue; // somebody who isn't signed in, whoever they say they are
    const { language = '' } = userInfoOf(service, uid);
    const title = named('Customer service', language);
    const content = named('Customer service has answered you', language);
    const link = 'ombrel://mySettingHelpAndFeedback';
    service.pushToUser(uid, InAppNotificationSchema, {
      id: randomUUID(),
      title,
      content,
      actionUrl: link,
      pushType: PushType.PUSH_TYPE_SYSTEM,
    });
    // Most have closed the app by then.
    if (wantsNotice(service, uid, PushType.PUSH_TYPE_SYSTEM))
      tellDevices(service, uid, { title, body: content, icon: '/icon-192.png', tag: link, link });
  }
}

/**
 * The view help_waiting builds the same text in SQL to see who is signed in, so the two must
 * change together.
 */
const personOf = (uid: bigint) => `person ${uid}`;

export function routes(router: Router, service: Service) {
  const { database, seal } = service;
  const find = (person: string) => database.get<{ id: bigint }>('SELECT id FROM help_talk WHERE person = ?', [person])?.id;

  router.rpc(Profile.method.getOnlineCustomerServiceInfo, ({ info, anonymousUid }, context) => {
    const uid = callerOf(context);
    // The claimed uid is part of a device's key, so another claim from that device opens another
    // conversation. Without a device id, a random one makes each call a new conversation.
    const person = uid ? personOf(uid) : `device ${deviceOf(context) || randomUUID()} ${anonymousUid}`;
    // Only what they haven't read: then each of their devices knows what is new.
    if (info === GetOnlineCustomerServiceInfoReqInfo.INFO_LATEST_TALK) {
      // max over no rows still gives one row, with NULL, which becomes 0. This branch returns
      // before the insert below, so asking for news creates no conversation.
      const latest = database.get<{ at: bigint | null }>(
        `SELECT max(at) AS at FROM help_line JOIN help_talk ON help_talk.id = talk
         WHERE person = ? AND source = 'answer' AND help_line.id > seen`,
        [person],
      );
      return { entrance: { case: 'latestTalk', value: { talkTime: latest?.at ?? 0n } } };
    }
    let talk = find(person);
    if (!talk) {
      if (!uid) questions(service).count(`address ${addressIn(context)}`);
      // For a device, uid holds only what was claimed. That is why the other methods compare
      // person with personOf(uid) before they rely on it.
      talk = database.get<{ id: bigint }>('INSERT INTO help_talk (person, uid) VALUES (?, ?) RETURNING id', [
        person,
        uid || anonymousUid,
      ])!.id;
    }
    // Conversation 12 gives talk=12, a dot and the signature, which talkOf splits at the dot.
    const url = `/omcCommonality/help/?talk=${talk}.${seal.sign(sealed(talk))}`;
    return { entrance: { case: 'client', value: { url } } };
  });
}
