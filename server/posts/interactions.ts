import { mentionedPeople, mentionPlainText } from '#core/mentions';
import { MsgType } from '#proto/core/enums_pb';
import { ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/base/caller';
import { idIn } from '#server/base/ids';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { follows } from '#server/contacts/follows';
import { notify } from '#server/devices/notices';

const { NEW_ATTITUDE: LIKE, NEW_COMMENT: COMMENT, NEW_AT: MENTION, NEW_GROUP_INVITE: INVITATION, NEW_ALL_V2: ALL } = MsgType;
type Kind = typeof LIKE | typeof COMMENT | typeof MENTION;

const pushTypes: Record<Kind, PushType> = {
  [LIKE]: PushType.PUSH_TYPE_INTERACTIVE_ATTITUDE,
  [COMMENT]: PushType.PUSH_TYPE_INTERACTIVE_COMMENT,
  [MENTION]: PushType.PUSH_TYPE_INTERACTIVE_AT,
};

/** In queries where the person is ?1: what still concerns them. A like that was taken back doesn't, nor a group that is no more, nor what comes across a block. */
export const stillConcerns = `actor NOT IN (SELECT other FROM apart WHERE uid = ?1)
  AND (kind <> ${INVITATION} OR EXISTS (SELECT 1 FROM chat_group WHERE chat_group.id = interaction.group_id AND NOT ended))
  AND (kind <> ${LIKE} OR CASE WHEN comment_id IS NULL
    THEN EXISTS (SELECT 1 FROM post_like WHERE post_like.post_id = interaction.post_id AND post_like.uid = actor)
    ELSE EXISTS (SELECT 1 FROM comment_like WHERE comment_like.comment_id = interaction.comment_id AND comment_like.uid = actor) END)`;

interface Deed {
  kind: Kind;
  actor: bigint;
  postId: bigint;
  commentId?: bigint | undefined;
  /** The comment that it answers, if any: a tap on the notice leads there */
  threadId?: bigint | undefined;
  text: (language: string) => string;
}

/** Lets somebody know, now and later, what another did with something that concerns them. */
function tell(service: Service, uid: bigint, { kind, actor, postId, commentId, threadId = commentId, text }: Deed): void {
  // A text can name anybody, also who is nobody any more.
  const isNews = service.database.run(
    `INSERT INTO interaction (uid, kind, actor, post_id, comment_id, at)
     SELECT uid, ?2, ?3, ?4, ?5, ?6 FROM account
     WHERE uid = ?1 AND uid <> ?3 AND cancelled_at IS NULL AND uid NOT IN (SELECT other FROM apart WHERE uid = ?3)
     ON CONFLICT DO NOTHING`,
    [uid, kind, actor, postId, commentId ?? null, service.now()],
  );
  if (!isNews) return;
  tellCounts(service, uid);
  const link = `ombrel://ugcPost?postId=${postId}${threadId ? `&commentId=${threadId}` : ''}`;
  notify(service, uid, { type: pushTypes[kind], by: actor, text, link });
}

export const tellLiked = (service: Service, uid: bigint, liked: Omit<Deed, 'kind' | 'text'>): void =>
  tell(service, uid, {
    ...liked,
    kind: LIKE,
    text: (language) => `❤️ ${named(liked.commentId ? 'Liked your comment' : 'Liked your post', language)}`,
  });

interface Written {
  actor: bigint;
  postId: bigint;
  commentId?: bigint;
  threadId?: bigint | undefined;
  text: string;
}

/** A text calls so many people by name who don't follow its writer; all others it only names. */
const STRANGERS_CALLED = 5;

/** Tells whom a text names, and gives them. */
export function tellMentioned(service: Service, written: Written): readonly bigint[] {
  let strangers = 0;
  const people = mentionedPeople(written.text).filter(
    (uid) => uid === written.actor || follows(service, uid, written.actor) || ++strangers <= STRANGERS_CALLED,
  );
  for (const uid of people) tell(service, uid, { ...written, kind: MENTION, text: () => `💬 ${mentionPlainText(written.text)}` });
  return people;
}

/** Tells these people of a comment; whom it names learns just that. */
export function tellCommented(service: Service, people: readonly bigint[], written: Written): void {
  const told = tellMentioned(service, written);
  for (const uid of new Set(people))
    if (!told.includes(uid)) tell(service, uid, { ...written, kind: COMMENT, text: () => `💬 ${mentionPlainText(written.text)}` });
}

/** Keeps the latest invitation into a group among what others did; the message that brings it tells of it. */
export function keepInvitation({ database, now }: Service, uid: bigint, { actor, groupId }: { actor: bigint; groupId: bigint }): void {
  database.run('DELETE FROM interaction WHERE uid = ? AND kind = ? AND group_id = ?', [uid, INVITATION, groupId]);
  database.run('INSERT INTO interaction (uid, kind, actor, post_id, group_id, at) VALUES (?, ?, ?, 0, ?, ?)', [
    uid,
    INVITATION,
    actor,
    groupId,
    now(),
  ]);
}

/** What others did with a post concerns its writer no more once they have deleted it. */
export function forgetOwnPost(service: Service, postId: bigint, writer: bigint): void {
  service.database.run('DELETE FROM interaction WHERE uid = ? AND post_id = ?', [writer, postId]);
  tellCounts(service, writer);
}

/** Nobody reads a larger number, and who never looks may have any number waiting. */
const COUNTED = 100;

function countsOf({ database }: Service, uid: bigint) {
  const count = (kind: Kind) =>
    Number(
      database.get<{ count: bigint }>(
        `SELECT count(*) AS count FROM (SELECT 1 FROM interaction WHERE uid = ?1 AND kind = ?2 AND NOT read AND ${stillConcerns} LIMIT ?3)`,
        [uid, kind, COUNTED],
      )!.count,
    );
  return { newAttitudeCount: count(LIKE), newCommentCount: count(COMMENT), newAtCount: count(MENTION) };
}

export function tellCounts(service: Service, uid: bigint): void {
  if (!service.isConnected(uid)) return;
  service.pushToUser(uid, ImNotifyMessageSchema, { notice: { case: 'syncInteractive', value: countsOf(service, uid) } });
}

export function routes(router: Router, service: Service) {
  router.rpc(Ugc.method.getInteractiveInfo, (_request, context) => {
    const uid = callerOf(context);
    return { info: { userId: uid, ...countsOf(service, uid) } };
  });

  router.rpc(Ugc.method.markRead, ({ msgType, lastReadId }, context) => {
    const uid = callerOf(context);
    service.database.run('UPDATE interaction SET read = 1 WHERE uid = ?1 AND NOT read AND id <= ?2 AND ?3 IN (kind, ?4)', [
      uid,
      idIn(lastReadId),
      msgType,
      ALL,
    ]);
    tellCounts(service, uid); // all their devices
    return {};
  });
}
