/*
 * Finds people whose accounts are younger than `NEW_FOR_MS` and brings them together with those
 * who have been here longer. `newcomersFor` is the common source for the lists and for sending: it
 * leaves out anybody with whom there is already a message, so a greeting takes its receiver off
 * the list by itself. The `hello` table keeps when and with which words somebody last greeted from
 * the list, which serves both the daily limit and the suggested text. `tellNewcomer` works the
 * other way round and pushes a new arrival to companions who are connected.
 */
import { Code, type HandlerContext } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { flagOf } from '#l10n/countries';
import { CloseFriend, CloseFriendPushMessageSchema, ListScene, NewUserType } from '#proto/closefriend/closefriend_pb';
import { DecorationType } from '#proto/core/enums_pb';
import { DecorationAttachmentType } from '#proto/decoration/decoration_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { limitPerService } from '#server/base/limits';
import { pageOfOthers, shownIn } from '#server/base/paging';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { announceMessage } from '#server/chat/announcing';
import { type NewMessage, sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { NEW_FOR_MS, userInfosOf } from '#server/profile/people';
import { takesVideoCalls } from '#server/profile/privacy';
import { standingsOf } from '#server/profile/standing';
import { tagCollectionsOf } from '#server/profile/tags';
import { peopleToMeet } from './closeFriends';
import { hasWay } from './gate';
import { greetings, spokenGreetings } from './hello';
import { onlineInfosOf } from './online';

/**
 * Bounds the uids looked up in one request, the size of a page, and the newcomers considered when
 * greetings are sent.
 */
const MOST = 100;
const PER_PAGE = 20;
/**
 * Both how many are offered by default and how many uids of one request are greeted.
 */
const MOST_TO_GREET = 6;
/** Of so many greetings a day somebody hears who has closed the app; the others wait in their conversations. */
const greetingsTold = limitPerService(5, 24 * 60);
const MOST_IN_ROOMS = 30;
const LONGEST_GREETING = 200;

const newcomersFrame = {
  decorationType: DecorationType.HEADWEAR,
  decorationAttachmentType: DecorationAttachmentType.PICTURE,
  url: pictureUrl('frame-spring'),
};

/** Who has come lately and hasn't heard from this person yet. Only who isn't new any more greets them. */
export const newcomersFor = ({ database, now }: Service, uid: bigint, most = MOST_TO_GREET): bigint[] =>
  database
    .all<{ uid: bigint }>(
      `SELECT account.uid FROM account JOIN profile USING (uid)
       WHERE created_at > ?2 AND cancelled_at IS NULL AND ban_reason IS NULL AND account.uid <> ?1
         AND EXISTS (SELECT 1 FROM account WHERE uid = ?1 AND created_at <= ?2)
         AND NOT EXISTS (SELECT 1 FROM message WHERE (sender = ?1 AND receiver = account.uid) OR (sender = account.uid AND receiver = ?1))
         AND account.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
       ORDER BY created_at DESC LIMIT ?3`,
      [uid, now() - NEW_FOR_MS, most],
    )
    .map((person) => person.uid);

/** Companions who are about see at once that somebody new has come. */
export function tellNewcomer({ database, now, connected, pushToUsers }: Service, uid: bigint, nickname: string): void {
  // The list of connected uids becomes JSON text for SQLite. The limit on age keeps out companions
  // who are new themselves, and with them the newcomer.
  const companions = database.all<{ uid: bigint }>(
    `SELECT uid FROM account JOIN json_each(?) ON value = uid WHERE created_at <= ? AND uid IN (SELECT uid FROM companion_skill)`,
    [`[${connected()}]`, now() - NEW_FOR_MS],
  );
  const event = { case: 'newUserComing', value: { uid, nickname, pushAt: BigInt(Math.floor(now() / 1000)) } } as const;
  const readers = companions.map((companion) => companion.uid);
  // With no companion about, nothing is pushed.
  if (readers.length) pushToUsers(readers, CloseFriendPushMessageSchema, { event });
}

/** With which words somebody last greeted all newcomers, and when */
const lastGreeting = ({ database }: Service, uid: bigint) =>
  database.get<{ at: bigint; text: string }>('SELECT at, text FROM hello WHERE uid = ?', [uid]);

/**
 * Compares whole days since the epoch, so the limit ends at midnight UTC and not after 24 hours:
 * who greets at 23:59 can greet again a minute later. Without a row the time is 0, a day in 1970,
 * which is never today.
 */
const hasGreetedToday = (service: Service, uid: bigint): boolean =>
  Math.floor(Number(lastGreeting(service, uid)?.at ?? 0n) / DAY_MS) === Math.floor(service.now() / DAY_MS);

const TEAM_COLOUR = '#E5641A';
const NEAR_COLOUR = '#3351D8';

/** What may make somebody who greets newcomers begin with one of them */
function tagsOfNewcomers({ database }: Service, people: readonly { userInfo: { uid: bigint } }[], asker: bigint, language: string) {
  // Two people who have both left their country empty are not near each other, hence the second
  // condition. Any post in `wanted_post` counts as looking for a team.
  const facts = database.all<{ uid: bigint; is_near: bigint; wants_team: bigint }>(
    `SELECT uid, country = (SELECT country FROM profile WHERE uid = ?2) AND country <> '' AS is_near,
       EXISTS (SELECT 1 FROM wanted_post WHERE wanted_post.uid = profile.uid) AS wants_team
     FROM json_each(?1) AS wanted JOIN profile ON profile.uid = wanted.value`,
    [`[${people.map(({ userInfo }) => userInfo.uid).join()}]`, asker],
  );
  const tag = (text: string, icon: string, color: string) => ({
    content: { value: named(text, language) },
    iconUrl: pictureUrl(icon),
    color,
  });
  // SQLite answers both questions with 0 or 1, which arrive as bigints and work as conditions.
  // Somebody can have both tags, the team first. Who has no profile is missing from the map.
  return new Map(
    facts.map(({ uid, is_near, wants_team }) => [
      uid,
      {
        newUserType: wants_team ? NewUserType.NEW_USER_TYPE_POTENTIAL : NewUserType.NEW_USER_TYPE_NORMAL,
        newUserTags: [
          ...(wants_team ? [tag('Looks for a team', 'video-game', TEAM_COLOUR)] : []),
          ...(is_near ? [tag('Lives in your country', 'round-pushpin', NEAR_COLOUR)] : []),
        ],
      },
    ]),
  );
}

/** How many of the calls to this person were answered, in per cent */
function answerRateOf({ database }: Service, uid: bigint): number {
  // Calls that still go on are left out. `count(answered_at)` skips empty values and so counts the
  // answered ones alone.
  const { calls, answered } = database.get<{ calls: bigint; answered: bigint }>(
    'SELECT count(*) AS calls, count(answered_at) AS answered FROM call WHERE callee = ? AND ended_at NOT NULL',
    [uid],
  )!;
  // Two of three calls answered give 67. Who was never called gets 0, which also avoids a division
  // by zero.
  return calls ? Math.round((Number(answered) / Number(calls)) * 100) : 0;
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // Picks from the given uids those that are still new. Only the first 100 are looked at, and the
  // rest are treated like people who aren't new.
  const newAmong = (uids: readonly bigint[]) =>
    database.all<{ uid: bigint; created_at: bigint }>(
      'SELECT uid, created_at FROM account WHERE uid IN (SELECT value FROM json_each(?)) AND created_at > ?',
      [`[${uids.slice(0, MOST).join()}]`, now() - NEW_FOR_MS],
    );

  // For how many more seconds people count as new
  router.rpc(CloseFriend.method.checkNewUserExpireTime, ({ uidList }) => {
    const people = newAmong(uidList);
    // Rounded up to full seconds, so 1500 ms left are told as 2 and nobody's time ends early.
    const leftFor = (since: bigint) => BigInt(Math.ceil((Number(since) + NEW_FOR_MS - now()) / 1000));
    return {
      expiredAfter: Object.fromEntries(people.map(({ uid, created_at }) => [`${uid}`, leftFor(created_at)])),
      newUserDuration: BigInt(NEW_FOR_MS / 1000),
      newUserTags: [{ iconUrl: pictureUrl('seedling') }],
    };
  });

  // What they wear wherever somebody may greet them
  router.rpc(Friendship.method.batchGetFreshManList, ({ uidList }) => ({
    freshManMap: Object.fromEntries(newAmong(uidList).map(({ uid }) => [`${uid}`, { decorationInfo: newcomersFrame }])),
  }));

  // The latest first, those who are about before others. The cursor counts how many have been told.
  router.rpc(Friendship.method.getFreshManRecommendList, ({ limit, loadMore }, context) => {
    const uid = callerOf(context);
    // A limit of 0, which is also what an unset field gives, means 20. Anything above 100 is cut
    // to 100.
    const size = Math.min(limit || PER_PAGE, MOST);
    const shown = shownIn(loadMore);
    // Those already shown are left out by their uid, so nobody comes twice when people go online
    // or offline between two pages. `presence.uid IS NULL` is 0 for those with a row there, which
    // puts them first, and the uid settles equal times. One row more than the page holds is read,
    // which shows whether there is a next page.
    const found = database.all<{ uid: bigint }>(
      `SELECT account.uid FROM account JOIN profile USING (uid) LEFT JOIN presence USING (uid)
       WHERE created_at > ?2 AND cancelled_at IS NULL AND ban_reason IS NULL AND account.uid <> ?1
         AND account.uid NOT IN (SELECT other FROM apart WHERE uid = ?1)
         AND account.uid NOT IN (SELECT value FROM json_each(?4))
       ORDER BY presence.uid IS NULL, created_at DESC, account.uid LIMIT ?3`,
      [uid, now() - NEW_FOR_MS, size + 1, shown],
    );
    const { rows, loadMore: next } = pageOfOthers(found, size, shown, (person) => person.uid);
    const uids = rows.map((person) => person.uid);
    // Asks on behalf of the caller, whose uid goes along, and takes who is missing in the answer
    // as offline.
    const online = new Map(onlineInfosOf(service, uids, uid).map((info) => [info.uid, Boolean(info.isOnline)]));
    return {
      userList: userInfosOf(service, uids).map((userInfo) => ({
        userInfo,
        isOnline: online.get(userInfo.uid) ?? false,
        tags: tagCollectionsOf(service, userInfo.uid, languageOf(context)).gameTags[0],
      })),
      loadMore: next,
    };
  });

  /** Who can be greeted, and with what: the words of last time, or a spoken line. */
  function toGreet(context: HandlerContext) {
    const [uid, language] = [callerOf(context), languageOf(context)];
    // The newcomers pass through `peopleToMeet` before the tags are looked up, so tags are fetched
    // only for people who are really in the list.
    const people = peopleToMeet(service, newcomersFor(service, uid), uid);
    const tags = tagsOfNewcomers(service, people, uid, language);
    // The tags are spread last and win over fields of the same name. For somebody without an entry
    // in the map, spreading undefined adds nothing.
    return {
      userInfoList: people.map((person) => ({ ...person, isNewUser: true, ...tags.get(person.userInfo.uid) })),
      defaultHelloMsg: lastGreeting(service, uid)?.text ?? '',
      defaultIsSendVoice: true,
      canSayHello: !hasGreetedToday(service, uid),
      voiceList: spokenGreetings(service, uid, language),
    };
  }
  router.rpc(CloseFriend.method.getRecommendUserList, (_request, context) => toGreet(context));
  router.rpc(CloseFriend.method.getNewUserList, (_request, context) => toGreet(context));
  router.rpc(Messenger.method.getSayHiNewerList, (_request, context) => {
    // Asks for up to 30 in place of the usual 6.
    const people = userInfosOf(service, newcomersFor(service, callerOf(context), MOST_IN_ROOMS));
    const standings = standingsOf(
      service,
      people.map(({ uid }) => uid),
    );
    const list = people.map((userInfo) => {
      const { uid, country = '', signature } = userInfo;
      const games = tagCollectionsOf(service, uid).gameTags.map(({ localizedName }) => localizedName);
      // `flatMap` drops an empty signature and games without a name, since an empty list adds
      // nothing. The flag stays an empty string without a country, and the level is 0 without a
      // standing.
      return {
        userInfo,
        userDesc: [signature, ...games].flatMap((text) => text || []),
        online: service.isConnected(uid),
        canOvoChat: takesVideoCalls(service, uid),
        acceptRate: answerRateOf(service, uid),
        countryFlag: country && flagOf(country),
        levelId: standings.get(uid)?.wealthLevel ?? 0,
      };
    });
    // Puts those who are connected first. The sort is stable, so within each of the two groups the
    // order stays as it was.
    return { list: list.sort((one, other) => Number(other.online) - Number(one.online)) };
  });
  // Without a limit all greetings are listed.
  router.rpc(CloseFriend.method.getDefaultHelloMessages, ({ limit }, context) => ({
    list: greetings.slice(0, limit || greetings.length).map((text) => ({ value: named(text, languageOf(context)) })),
  }));
  router.rpc(CloseFriend.method.batchSendHelloMessage, ({ uids, helloMsg, listSource, isSendVoice, voiceUrl }, context) => {
    const uid = callerOf(context);
    // Cuts by code points, not by UTF-16 units, so that a simple emoji at the 200th place isn't
    // split in half.
    const content = Array.from(helloMsg.trim()).slice(0, LONGEST_GREETING).join('');
    // Blank words end here without an error, before the daily limit is looked at or anything is
    // stored.
    if (!content) return {};
    const isFromList = listSource === ListScene.LIST_SCENE_NEW_USER_LIST;
    // Only greetings from the list of newcomers have this limit. From elsewhere one can greet
    // again on the same day, though each newcomer just once, as `newcomersFor` leaves out those
    // already written to.
    if (isFromList && hasGreetedToday(service, uid))
      throw refusal(Code.ResourceExhausted, 'HELLO_LIMIT', 'You have said hi to all today. Come back tomorrow');
    // The address from the request is only compared, never passed on: it has to be one of the
    // lines made for this caller in this language. With any other address, the greeting goes out
    // as text alone. The length also comes from the line found here.
    const voice = isSendVoice && spokenGreetings(service, uid, languageOf(context)).find((one) => one.voiceUrl === voiceUrl);
    // Messages and the note of today's greeting are written together or not at all. Of the uids in
    // the request the first 6 count, and each must still be a newcomer to whom this person has a
    // way, so the rest are skipped in silence.
    database.transaction(() => {
      // Others may have come since the list was loaded: who stood in it is greeted as well.
      const greeted = newcomersFor(service, uid, MOST).filter(
        (newcomer) => uids.slice(0, MOST_TO_GREET).includes(newcomer) && hasWay(service, uid, newcomer),
      );
      for (const newcomer of greeted) {
        const say = (payload: NewMessage['payload']) => sendMessage(service, { sender: user(uid), receiver: user(newcomer), payload });
        const greeting = { content: { case: 'textMessage', value: { content } } } as const;
        say(greeting);
        // The order of the conditions matters: somebody who is connected uses up none of their 5
        // announcements a day. The limit is counted for the receiver, whoever the greetings come
        // from. Only the text is announced, and the voice is not.
        if (!service.isConnected(newcomer) && greetingsTold(service).takes(`${newcomer}`))
          announceMessage(service, uid, newcomer, greeting);
        // Sent after the words, so that it stands below them in the conversation.
        if (voice) say({ content: { case: 'audioMessage', value: { url: voice.voiceUrl, duration: voice.voiceDuration } } });
      }
      // If nobody could be greeted, the day's greeting isn't used up. The words are stored as they
      // were cut, and come back as the suggestion next time.
      if (isFromList && greeted.length) database.run('INSERT OR REPLACE INTO hello VALUES (?, ?, ?)', [uid, now(), content]);
    });
    // The answer is the same whether all, some or none were greeted.
    return {};
  });
}
