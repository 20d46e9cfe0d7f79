/*
 * Answers the request for a person's notices: one page of their interaction rows, newest first,
 * without those that stillConcerns rules out. The people, posts and comments that the rows refer
 * to are fetched for the whole page at once, and each row is then put together from these maps.
 * Reading the list doesn't mark anything as read; that is left to markRead in interactions.ts.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { GroupInviteStatus, MsgType } from '#proto/core/enums_pb';
import { type Feed_InteractiveMsgSchema, Feeds, InteractType, ReadStatus } from '#proto/ugc/feeds/feeds_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { LATEST, page, startOf } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { groupInfoOf } from '#server/groups/groupInfo';
import { groupOf } from '#server/groups/groups';
import { peopleByUid } from '#server/profile/people';
import { tagCollectionsOf } from '#server/profile/tags';
import { commentsByIds } from './comments';
import { stillConcerns } from './interactions';
import { postInfosOf } from './posts';

const PER_PAGE = 20;

/**
 * An invitation has a group_id and a post_id of 0. The other kinds have no group, and their
 * comment_id is null if they are about the post itself.
 */
interface Interaction {
  id: bigint;
  kind: bigint;
  actor: bigint;
  post_id: bigint;
  comment_id: bigint | null;
  group_id: bigint | null;
  at: bigint;
  read: bigint;
}

/** What others did with what somebody wrote, or wrote about them, the latest first. */
export function routes(router: Router, service: Service) {
  router.rpc(Feeds.method.getInteractiveMsg, ({ msgType, loadMore }, context) => {
    const reader = callerOf(context);
    const size = Math.min(loadMore?.count || PER_PAGE, 100);
    // The kind asked for is compared with the row's kind and with both values that stand for all,
    // so either of these lets rows of each kind through.
    const found = service.database.all<Interaction>(
      `SELECT * FROM interaction WHERE uid = ?1 AND id < ?2 AND ?3 IN (kind, ${MsgType.NEW_ALL}, ${MsgType.NEW_ALL_V2})
         AND ${stillConcerns} ORDER BY id DESC LIMIT ?4`,
      [reader, startOf(loadMore?.token ?? new Uint8Array(), LATEST), msgType, size + 1],
    );
    const { rows, loadMore: token } = page(found, size, ({ id }) => id);
    const people = peopleByUid(service, rows, ({ actor }) => actor);
    // Several rows may be about the same post, so its id is passed on once.
    const postInfos = postInfosOf(service, [...new Set(rows.map(({ post_id }) => post_id))], reader);
    const posts = new Map(postInfos.map((post) => [post.id, post]));
    const comments = commentsByIds(
      service,
      rows.flatMap(({ comment_id }) => comment_id ?? []),
      reader,
    );

    // Chooses the shape of a notice by what the row refers to. A post or comment that can't be
    // found in the maps is reported with isDelete, so the notice itself stays in the list.
    function about({
      kind,
      post_id,
      comment_id,
      group_id,
      actor,
    }: Interaction): MessageInitShape<typeof Feed_InteractiveMsgSchema>['interaction'] {
      // Must come first: an invitation has no comment either and would otherwise pass for a notice
      // about a deleted post.
      if (group_id !== null) {
        const groupInfo = groupInfoOf(service, groupOf(service, group_id), reader);
        const inviteStatus = groupInfo.isInGroup ? GroupInviteStatus.STATUS_JOINED : GroupInviteStatus.STATUS_UNDEFINED;
        return { case: 'groupInvite', value: { type: InteractType.GROUP_INVITE, groupInfo, inviteId: actor, inviteStatus } };
      }
      const post = posts.get(post_id);
      // The kind comes from the database as a bigint and has to become a number to find its key.
      // Comments have no entry and fall back to NORMAL.
      const type = { [MsgType.NEW_ATTITUDE]: InteractType.LIKE, [MsgType.NEW_AT]: InteractType.AT }[Number(kind)] ?? InteractType.NORMAL;
      if (comment_id === null) return { case: 'post', value: { type, post, isDelete: !post } };
      const comment = comments.get(comment_id);
      return { case: 'comment', value: { type, post, comment, isDelete: !comment } };
    }

    // The markId is the newest id on this page. As markRead takes an id as its upper bound, what
    // arrives later stays unread.
    return {
      feeds: rows.map((row) => {
        const operator = people.get(row.actor)!;
        const value = {
          interaction: about(row),
          readStatus: row.read ? ReadStatus.READED : ReadStatus.UNREAD,
          id: String(row.id),
          createAt: row.at,
          userInfo: { uid: row.actor, nickName: operator.nickname },
          operator,
          operatorTag: tagCollectionsOf(service, row.actor, languageOf(context)).gameTags[0],
        };
        return { content: { case: 'interactiveMsg' as const, value } };
      }),
      nextLoadMore: token.length ? { token, count: size } : undefined,
      markId: String(rows[0]?.id ?? ''),
    };
  });
}
