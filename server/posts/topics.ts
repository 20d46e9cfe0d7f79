import type { MessageInitShape } from '@bufbuild/protobuf';
import type { TopicInfoSchema } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf } from '#server/caller';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import type { Router, Service } from '#server/service';

/** So many topics have a mark that they are hot. */
export const HOT_TOPICS = 3;
const MOST_ASKED = 50;
const colours = [
  ['9770FF', 'FF3C8C'],
  ['4D88FF', '19E59D'],
  ['FF9900', 'FF3C8C'],
  ['00B8D9', '7A5CFF'],
  ['FF6B4A', '9770FF'],
] as const;

interface Topic {
  id: bigint;
  name: string;
  icon: string;
  description: string;
  posts: bigint;
  people: bigint;
  livelier: bigint;
}

const topicInfoOf = ({ id, name, icon, description, posts, people, livelier }: Topic): MessageInitShape<typeof TopicInfoSchema> => ({
  id,
  name,
  postCount: posts,
  hotTag: people && livelier < HOT_TOPICS ? pictureUrl('fire') : '',
  topicDetail: { reactUserCount: people, description, detailCoverUrl: coverUrl(icon, colours[Number(id) % colours.length]!) },
});

export function routes(router: Router, { database }: Service) {
  router.rpc(Ugc.method.getTopicDetails, ({ topicIdList }, context) => {
    callerOf(context);
    const topics = database.all<Topic>(
      `SELECT topic.*, (SELECT count(*) FROM topic AS other WHERE (other.people, other.posts) > (topic.people, topic.posts)) AS livelier
       FROM json_each(?) AS wanted JOIN topic ON topic.id = wanted.value ORDER BY wanted.key`,
      [`[${topicIdList.slice(0, MOST_ASKED).join()}]`],
    );
    return { topicInfoList: topics.map(topicInfoOf) };
  });
}
