import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { ConfigScene } from '#proto/friendship/comments_pb';
import { Friendship, FriendshipPushMessageSchema } from '#proto/friendship/friendship_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { userInfosOf } from '#server/profile/people';
import { gameOf, isPlayed } from '#server/profile/tagCollections';
import { sayInRoom } from './chat';
import { minutesTogether } from './company';
import { isInRoom, needPresence } from './rights';
import { roomOf } from './rooms';

/** What people can say of each other after a game. */
const phrases: Readonly<Record<string, string>> = {
  teamwork: 'Great teamwork',
  carry: 'Carried us all',
  calm: 'Stays calm',
  friendly: 'So friendly',
  funny: 'Makes me laugh',
  voice: 'Nice voice',
  strategy: 'Smart moves',
  support: 'Always there to help',
  brave: 'Never gives up',
  aim: 'Perfect aim',
  patient: 'Patient teacher',
  again: "Let's play again",
};

/** What customers can say besides of a playmate with whom they weren't content. */
const complaints: Readonly<Record<string, string>> = {
  late: 'Late start',
  silent: 'Hardly talked',
  early: 'Stopped early',
  unfriendly: 'Unfriendly',
  careless: 'Made no effort',
};

const MOST_PHRASES = 3;
const MOST_PEOPLE = 50;
/** Whoever has left the room can be praised by those with whom they sat so long. */
const MINUTES_TOGETHER = 10;

/** What people have said of each other in rooms, for one game or for any, and whether the reader did so today. */
export function praisesOf(service: Service, uids: readonly bigint[], reader: bigint, game = '') {
  const { database, now } = service;
  return userInfosOf(service, uids.slice(0, MOST_PEOPLE)).map((userInfo) => {
    const given = database.all<{ phrase: string; times: bigint; mine: bigint }>(
      `SELECT phrase.value AS phrase, count(*) AS times, max(by_uid = ?2 AND at > ?3) AS mine
       FROM praise, json_each(phrases) AS phrase WHERE uid = ?1 AND ?4 IN ('', game) GROUP BY phrase.value ORDER BY times DESC, phrase.value`,
      [userInfo.uid, reader, now() - DAY_MS, game],
    );
    const { times } = database.get<{ times: bigint }>("SELECT count(*) AS times FROM praise WHERE uid = ?1 AND ?2 IN ('', game)", [
      userInfo.uid,
      game,
    ])!;
    const summery = given.map(({ phrase, times: counter, mine }) => ({
      commentId: phrase,
      counter,
      isCommented: mine === 1n,
      collectionId: game,
    }));
    return { userInfo, summery, likeCount: times, commentCount: times };
  });
}

const hasPraised = ({ database, now }: Service, by: bigint, uid: bigint): boolean =>
  database.get('SELECT 1 FROM praise WHERE uid = ? AND by_uid = ? AND at > ?', [uid, by, now() - DAY_MS]) !== undefined;

/** Lets somebody say what they liked about a team mate, who is told, and once a day: else nothing happens. */
export function praise(service: Service, by: bigint, uid: bigint, roomId: bigint, chosen: readonly string[]): void {
  const isHere = isInRoom(service, uid, roomId);
  if (!(isHere || minutesTogether(service, by, uid) >= MINUTES_TOGETHER) || hasPraised(service, by, uid)) return;
  const at = service.now();
  const game = gameOf(roomOf(service, roomId)) ?? '';
  service.database.run('INSERT INTO praise (uid, by_uid, at, phrases, game) VALUES (?, ?, ?, ?, ?)', [
    uid,
    by,
    at,
    JSON.stringify(chosen),
    game,
  ]);
  if (isHere) {
    // Each app says the phrases in its reader's language.
    const message = `👍 ${userInfosOf(service, [uid])[0]?.nickname ?? ''}: ${chosen.map((id) => `#${id}`).join(', ')}`;
    sayInRoom(service, roomId, by, { content: { case: 'playmateComment', value: { message } } });
  }
  const [{ summery, commentCount }] = praisesOf(service, [uid], uid) as [ReturnType<typeof praisesOf>[number]];
  const comment = Object.fromEntries(
    summery.flatMap(({ commentId, counter }) => (chosen.includes(commentId) ? [[commentId, counter]] : [])),
  );
  const value = { uid, fromUid: by, comment, commentAt: BigInt(at), commentCount };
  service.pushToUser(uid, FriendshipPushMessageSchema, { event: { case: 'newComment', value } });
}

export const phraseIds = Object.keys(phrases);
/** Who was hired to listen isn't praised for their aim. */
const ofCompany = ['calm', 'friendly', 'funny', 'voice', 'support'];
export const phrasesFor = (collection: string): readonly string[] => (!collection || isPlayed(collection) ? phraseIds : ofCompany);
export const complaintIds = Object.keys(complaints);
export const phraseIn = (id: string, language: string): string => named(phrases[id] ?? complaints[id] ?? id, language);

export function routes(router: Router, service: Service) {
  router.rpc(Friendship.method.getDefaultComment, ({ collectionId }, context) => ({
    config: {
      config: [...phrasesFor(collectionId), ...complaintIds].map((id) => ({
        id,
        localizeContent: { defaultValue: phraseIn(id, languageOf(context)) },
        scene: id in phrases ? ConfigScene.SCENE_ON_COMMENT : ConfigScene.SCENE_UNDEFINED,
      })),
    },
  }));

  router.rpc(Friendship.method.getUserCommentSummery, ({ uid, collectionId }, context) => ({
    commentSummery: praisesOf(service, [uid], callerOf(context), collectionId)[0],
  }));
  router.rpc(Friendship.method.batchGetUserCommentSummery, ({ uidList, collectionId }, context) => ({
    commentSummeryList: praisesOf(service, uidList, callerOf(context), collectionId),
  }));

  // Whom one praises reads it in the room, if they are still there. Strangers are passed over, and so is who was praised today.
  router.rpc(Friendship.method.batchCommentPlaymate, ({ comments }, context) => {
    const me = callerOf(context);
    for (const { toUid, channelId, commentId } of comments.slice(0, MOST_PEOPLE)) {
      needPresence(service, channelId, me);
      const chosen = [...new Set(commentId)];
      if (toUid === me || !chosen.length || chosen.length > MOST_PHRASES || !chosen.every((id) => Object.hasOwn(phrases, id))) {
        throw refusal(Code.InvalidArgument, 'INVALID_COMMENT', 'Please choose one to three of the comments');
      }
      praise(service, me, toUid, channelId, chosen);
    }
    return {};
  });
}
