/*
 * Answers the banner request for a group that grew out of a topic. One query reads the topic with
 * its reaction total, and the row is turned into the banner's title, subtitle, count and picture.
 * The title is put into the caller's language.
 */
import { Code } from '@connectrpc/connect';
import { GroupSourceType } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { coverUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';

/** What people write about in the posts to which a group belongs. */
export function routes(router: Router, service: Service) {
  router.rpc(Group.method.getGroupBannerInfo, ({ sourceType, sourceId }, context) => {
    // sourceId is looked up only for SOURCE_TAB, because with another type the number doesn't
    // stand for a topic. Then topic is false, which ends in the same refusal as an id without a
    // row. The coalesce gives 0 for a topic without reactions, where sum alone would give NULL.
    const topic =
      sourceType === GroupSourceType.SOURCE_TAB &&
      service.database.get<{ name: string; icon: string; posts: bigint; reactions: bigint }>(
        `SELECT name, icon, posts, (SELECT coalesce(sum(times), 0) FROM topic_person WHERE topic_id = topic.id) AS reactions
         FROM topic WHERE id = ?`,
        [sourceId],
      );
    if (!topic) throw refusal(Code.NotFound, 'TOPIC_NOT_FOUND', 'This topic doesn’t exist');
    return {
      title: named(topic.name, languageOf(context)),
      subTitle: `${topic.reactions}`,
      memberCount: Number(topic.posts),
      avatarUrl: coverUrl(topic.icon, gradients.play),
    };
  });
}
