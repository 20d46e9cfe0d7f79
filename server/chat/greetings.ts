/*
 * Brings newcomers to the notice of people who have been here longer, and sends the greetings
 * those people have prepared. A round of announcements picks hosts and leaves one call per
 * newcomer and host; the call is answered at once if the host has chosen a greeting to go out by
 * itself, and otherwise waits in their list until they act on it. Prepared greetings are stored
 * per person and slot, and the automatic choice apart from them. A saved greeting is held back for
 * a while, which is worked out from its time of writing whenever it is read, so no job has to
 * release it.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import type { PayloadSchema } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { type SayHiContentConfig, type SayHiContentConfigSchema, SayHiMessagePushSchema } from '#proto/messenger/say_hi_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { follows, isBlockBetween } from '#server/contacts/follows';
import { haveWritten } from '#server/contacts/intimacy';
import { newcomersFor } from '#server/contacts/newcomers';
import { notify } from '#server/devices/notices';
import { downloadUrl, isUploaded } from '#server/files/uploads';
import { isNew, peopleByUid, userInfoOf } from '#server/profile/people';
import { messagePrivacy } from '#server/profile/privacy';
import { tagCollectionsOf } from '#server/profile/tags';
import { announceMessage } from './announcing';
import { sendMessage, user } from './messages';
import { notShown, receiverOf } from './sending';

/** With how many different things somebody can greet: two of words and pictures, and one that they speak */
const SLOTS = 3;
/**
 * A bigint, since slots come from the database and the requests as bigints and are compared with
 * ===.
 */
const VOICE = 3n;
const LONGEST_TEXT = 30;
const MOST_PICTURES = 3;
/** A new greeting is looked at before others get it. */
const REVIEW_MS = 20_000;
/**
 * Caps the list and also the unread total, which is counted from that list: with 25 calls open,
 * both show 20.
 */
const MOST_WAITING = 20;
/**
 * How many hosts one round of announcements calls.
 */
const CALLED = 5;
/**
 * Accounts younger than this are not called as hosts.
 */
const NEW_FOR_MS = 7 * DAY_MS;
/**
 * An account that got no call within this time of its creation is no longer announced.
 */
const FRESH_MS = 3_600_000;

/**
 * A row of the greeting table. Pictures are a JSON array of upload keys, "[]" for none; voice is
 * an upload key, or empty; written_at is in milliseconds, and 0 marks words that nobody saved.
 */
interface Greeting {
  slot: bigint;
  text: string;
  pictures: string;
  voice: string;
  seconds: bigint;
  written_at: bigint;
}

type Content = MessageInitShape<typeof SayHiContentConfigSchema>;

/**
 * Turns a row into what the app shows, with keys made into download addresses. The slot decides
 * the form, so an empty slot 3 is still a voice. A missing row gets written_at 0 and is not under
 * review. Saved at 1,000,000, a greeting is under review up to 1,019,999 and free at 1,020,000,
 * the same moment from which greet accepts it.
 */
function contentOf({ now }: Service, slot: bigint, greeting: Greeting | undefined): Content {
  const { text = '', pictures = '[]', voice = '', seconds = 0n, written_at = 0n } = greeting ?? {};
  const auditing = Number(written_at) + REVIEW_MS > now();
  if (slot === VOICE) {
    // An empty key stays empty and is not made into an address, because isReady takes any address
    // as a recorded voice.
    const value = { voiceUrl: voice && downloadUrl(voice), second: Number(seconds) };
    return { configId: slot, auditing, content: { case: 'sayHiVoice', value } };
  }
  const value = { text, imageList: (JSON.parse(pictures) as string[]).map(downloadUrl) };
  return { configId: slot, auditing, content: { case: 'sayHiImageText', value } };
}

/** What somebody greets with. Who has written nothing yet has a few words all the same, so that one tap is enough. */
function greetingsOf(service: Service, uid: bigint): Greeting[] {
  const rows = service.database.all<Greeting>('SELECT * FROM greeting WHERE uid = ?', [uid]);
  // Once slot 1 has been saved, its row counts even if the text is empty, and the ready-made words
  // don't come back.
  if (rows.some(({ slot }) => slot === 1n)) return rows;
  const text = named('Welcome! 👏', userInfoOf(service, uid).language ?? '');
  return [{ slot: 1n, text, pictures: '[]', voice: '', seconds: 0n, written_at: 0n }, ...rows];
}

/** Always all three, also those that say nothing yet. */
function contentsOf(service: Service, uid: bigint): Content[] {
  const rows = greetingsOf(service, uid);
  // Places 0, 1 and 2 become slots 1n, 2n and 3n; 0n is left free to mean "no greeting" in the
  // requests.
  return Array.from({ length: SLOTS }, (_, place) => BigInt(place + 1)).map((slot) =>
    contentOf(
      service,
      slot,
      rows.find((row) => row.slot === slot),
    ),
  );
}

/** Whether it says something and has been looked at. */
const isReady = ({ auditing, content }: Content): boolean =>
  !auditing && Boolean(content?.case === 'sayHiVoice' ? content.value.voiceUrl : content?.value?.text);

/** Sends what somebody has prepared, as if they had written it now. Newcomers are greeted once with pictures or a voice. */
function greet(service: Service, uid: bigint, slot: bigint, to: bigint): void {
  // The result is dropped: this call is here for what it refuses, and stands before anything is
  // sent.
  receiverOf(service, uid, user(to));
  // Pictures and voice need either the follow that is asked for here or a new recipient to whom
  // the sender has not written. The greeting itself counts as writing, so the second way works
  // once.
  const mayShow = follows(service, to, uid) || (isNew(service, to) && !haveWritten(service, uid, to));
  // A slot still under review gives no row and ends in the same refusal as an empty one.
  const row = greetingsOf(service, uid).find((one) => one.slot === slot && Number(one.written_at) <= service.now() - REVIEW_MS);
  const say = (content: MessageInitShape<typeof PayloadSchema>['content']) =>
    sendMessage(service, { sender: user(uid), receiver: user(to), payload: { content } });
  // Only the last message is announced. Three pictures and a text are four messages but one
  // announcement.
  const sayAll = (last: MessageInitShape<typeof PayloadSchema>['content']) => {
    say(last);
    announceMessage(service, uid, to, { content: last });
  };
  // Checked before the first message goes out, so that a refused greeting doesn't arrive in part.
  // Plain words pass without it.
  if (row && !mayShow && (row.voice || row.pictures !== '[]')) throw notShown();
  if (row?.voice) {
    const url = downloadUrl(row.voice);
    sayAll({ case: 'audioMessage', value: { objectId: row.voice, url, duration: Number(row.seconds) } });
  } else if (row?.text) {
    // Pictures go first and the words close the greeting. Pictures without words end in the
    // refusal below, which matches isReady asking for text.
    for (const objectId of JSON.parse(row.pictures) as string[]) {
      const url = downloadUrl(objectId);
      say({ case: 'imageMessage', value: { objectId, thumbnailUrl: url, bigImageUrl: url, originalImageUrl: url } });
    }
    sayAll({ case: 'textMessage', value: { content: row.text } });
  } else throw refusal(Code.FailedPrecondition, 'NO_GREETING', 'Please set your greeting first');
}

/**
 * Open calls of one host, newest first. Calls from cancelled accounts drop out, and so do
 * newcomers the host has already written to, even though their call was not marked done.
 */
const waitingFor = ({ database }: Service, uid: bigint) =>
  database.all<{ id: bigint; newcomer: bigint; at: bigint }>(
    `SELECT id, newcomer, at FROM newcomer_call JOIN account ON account.uid = newcomer WHERE newcomer_call.uid = ?1 AND NOT done AND cancelled_at IS NULL
       AND NOT EXISTS (SELECT 1 FROM message WHERE sender = ?1 AND receiver = newcomer AND receiver_kind = 1) ORDER BY id DESC LIMIT ?2`,
    [uid, MOST_WAITING],
  );

/**
 * Undefined while nothing goes out by itself. Stored slots start at 1, so callers may test the
 * result for truth.
 */
const choiceOf = ({ database }: Service, uid: bigint) =>
  database.get<{ slot: bigint }>('SELECT slot FROM greeting_choice WHERE uid = ?', [uid])?.slot;

/**
 * The summary at the entrance to the list, shared by the push and the request so that both agree.
 * Times are stored in milliseconds and sent in whole seconds: 5,999 becomes 5. With nobody waiting
 * the time is 0.
 */
function entranceOf(service: Service, uid: bigint) {
  const waiting = waitingFor(service, uid);
  return {
    newestUserAvatar: waiting.slice(0, 3).map(({ newcomer }) => `/avatar/user/${newcomer}`),
    unreadTotal: BigInt(waiting.length),
    newestTime: (waiting[0]?.at ?? 0n) / 1000n,
  };
}

/** Somebody new would like to be greeted by a person, who may have a greeting go out by itself. */
export function callFor(service: Service, newcomer: bigint, uid: bigint): void {
  const { database, now } = service;
  // Ends without a row, so the same pair can be tried again once the block or the privacy setting
  // is gone.
  if (isBlockBetween(service, uid, newcomer) || messagePrivacy(service, newcomer, uid)) return;
  // One call per newcomer and host: if the pair is already there, nothing is inserted and the host
  // is not told again.
  if (!database.run('INSERT OR IGNORE INTO newcomer_call (newcomer, uid, at) VALUES (?, ?, ?)', [newcomer, uid, now()])) return;
  const choice = choiceOf(service, uid);
  // A chosen slot may have been edited since, so it is checked again here. While it is under
  // review the call waits in the list like any other.
  if (choice && contentsOf(service, uid).some((content) => content.configId === choice && isReady(content))) {
    // Greeting comes before the mark: if greet throws, the update is skipped and the call is not
    // recorded as done.
    greet(service, uid, choice, newcomer);
    database.run('UPDATE newcomer_call SET done = 1 WHERE newcomer = ? AND uid = ?', [newcomer, uid]);
    return;
  }
  // The row is already in, so the total that is pushed can include this newcomer.
  service.pushToUser(uid, SayHiMessagePushSchema, entranceOf(service, uid));
  notify(service, uid, {
    type: PushType.PUSH_TYPE_CLOSE_FRIEND_NEW_USER_COMING,
    by: newcomer,
    text: (language) => named('A new friend is here, go and say hi.', language),
    link: `ombrel://chat?uid=${newcomer}`,
  });
}

/** Tells some of those who are here, and aren't new themselves, about who has just come. */
export function announceNewcomers(service: Service): void {
  const { database, now } = service;
  // People without a nickname are left out until they have one. Having any call at all ends the
  // search for somebody, so each newcomer is handed out in one round only.
  const newcomers = database.all<{ uid: bigint }>(
    `SELECT uid FROM account JOIN profile USING (uid) WHERE created_at > ? AND cancelled_at IS NULL AND nickname <> ''
       AND NOT EXISTS (SELECT 1 FROM newcomer_call WHERE newcomer = account.uid)`,
    [now() - FRESH_MS],
  );
  if (!newcomers.length) return;
  // The connected uids are joined by commas into a JSON array for json_each. SQLite sorts NULL
  // first, so hosts without any call come before those called longest ago. The hosts are chosen
  // once per round: two newcomers in the same round go to the same hosts.
  const hosts = database.all<{ uid: bigint }>(
    `SELECT uid FROM account JOIN json_each(?) ON value = uid WHERE created_at < ? AND cancelled_at IS NULL
     ORDER BY (SELECT max(id) FROM newcomer_call WHERE newcomer_call.uid = account.uid) LIMIT ?`, // whoever was called longest ago
    [`[${service.connected()}]`, now() - NEW_FOR_MS, CALLED],
  );
  each(service, newcomers, ({ uid }) => {
    // A newcomer who is away gets no call, and so is found again by later rounds while the account
    // is fresh.
    if (service.isConnected(uid)) for (const host of hosts) callFor(service, uid, host.uid);
  });
}

/** Takes over what somebody wants to greet with. */
function keep(service: Service, uid: bigint, { configId: slot, content }: SayHiContentConfig): void {
  if (slot < 1n || slot > SLOTS) throw refusal(Code.InvalidArgument, 'NO_GREETING', 'Please set your greeting first');
  const voice = content.case === 'sayHiVoice' ? content.value.voiceUrl : '';
  const { text = '', imageList = [] } = content.case === 'sayHiImageText' ? content.value : {};
  // All pictures sent are checked, also those past the third that are cut off below: one missing
  // file refuses the whole greeting, and the old one stays.
  const files = [...imageList.map((key) => isUploaded(service, 'image', key)), ...(voice ? [isUploaded(service, 'audio', voice)] : [])];
  if (!files.every(Boolean)) throw refusal(Code.InvalidArgument, 'NO_FILE', 'A file did not arrive');
  const seconds = content.case === 'sayHiVoice' ? content.value.second : 0;
  // Saving stamps the current time, so even an unchanged text is held back anew. The text is
  // trimmed first and then cut by code points, so an emoji made of two UTF-16 units isn't split at
  // the limit. The values follow the column order of the table.
  service.database.run('INSERT OR REPLACE INTO greeting VALUES (?, ?, ?, ?, ?, ?, ?)', [
    uid,
    slot,
    Array.from(text.trim()).slice(0, LONGEST_TEXT).join(''),
    JSON.stringify(imageList.slice(0, MOST_PICTURES)),
    voice,
    seconds,
    service.now(),
  ]);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Messenger.method.getSayHiEnterInfo, (_request, context) => {
    const uid = callerOf(context);
    const entrance = entranceOf(service, uid);
    // 0n tells the app that no greeting is chosen.
    const configId = choiceOf(service, uid) ?? 0n;
    return {
      ...entrance,
      showEnter: entrance.unreadTotal > 0n,
      newerListEnter: newcomersFor(service, uid, 1).length > 0,
      autoSend: configId > 0n,
      configId,
    };
  });

  router.rpc(Messenger.method.getSayHiMessages, (_request, context) => {
    const uid = callerOf(context);
    const waiting = waitingFor(service, uid);
    const people = peopleByUid(service, waiting, ({ newcomer }) => newcomer);
    const list = waiting.map(({ id, newcomer, at }) => {
      const userInfo = people.get(newcomer)!;
      const games = tagCollectionsOf(service, newcomer).gameTags.map(({ localizedName }) => localizedName);
      const userDesc = [userInfo.signature, ...games].filter((text) => text) as string[];
      return { messageId: id, userInfo, userDesc, createAt: at / 1000n };
    });
    // Greetings under review are sent along too, marked as such, so their writer sees what is
    // pending.
    return { list, contentConfig: contentsOf(service, uid) };
  });

  // Answers or dismisses a call. The update matches only an open call of the caller, so a second
  // tap does nothing. A configId of 0 closes the call without a greeting. If greet refuses, the
  // transaction takes back the mark and the call can be answered again.
  router.rpc(Messenger.method.actionSayHiMessage, ({ messageId, configId }, context) => {
    const uid = callerOf(context);
    database.transaction(() => {
      const call = database.get<{ newcomer: bigint }>(
        'UPDATE newcomer_call SET done = 1 WHERE id = ? AND uid = ? AND NOT done RETURNING newcomer',
        [messageId, uid],
      );
      if (call && configId) greet(service, uid, configId, call.newcomer);
    });
    return {};
  });
  // Greets without a call being named. An open call for that person isn't marked, but waitingFor
  // leaves it out once the message is stored.
  router.rpc(Messenger.method.sendSayHiContent, ({ configId, toUid }, context) => {
    greet(service, callerOf(context), configId, toUid);
    return {};
  });

  router.rpc(Messenger.method.getSayHiContentConfig, ({ onlyPass }, context) => {
    const all = contentsOf(service, callerOf(context));
    return { contentConfig: onlyPass ? all.filter(isReady) : all };
  });
  router.rpc(Messenger.method.editSayHiContentConfig, ({ config }, context) => {
    if (config) keep(service, callerOf(context), config);
    return {};
  });
  router.rpc(Messenger.method.autoSayHiContentConfig, ({ autoSend, configId }, context) => {
    const uid = callerOf(context);
    // Removing the old choice first serves both ways: switching off is then finished, and
    // switching on leaves one row per person.
    database.run('DELETE FROM greeting_choice WHERE uid = ?', [uid]);
    if (!autoSend) return {};
    if (!contentsOf(service, uid).some((content) => content.configId === configId && isReady(content)))
      throw refusal(Code.FailedPrecondition, 'NO_GREETING', 'Please set your greeting first');
    database.run('INSERT INTO greeting_choice VALUES (?, ?)', [uid, configId]);
    return {};
  });
}
