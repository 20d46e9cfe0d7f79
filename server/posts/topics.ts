/*
 * Answers the calls about topics: the index of categories, collections with the best post of each
 * topic, a plain list, and details by id. Rows of the topic table pass through topicInfosOf, which
 * shapes them for the caller's language; a collection also fetches posts through postInfosOf and
 * joins the two. These calls only read, and each runs callerOf, even where its result isn't used.
 */
import { GetTopicCollectionListType } from '#proto/ugc/topics_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { coverUrl, pictureUrl } from '#server/pictures/pictures';
import { gradients } from '#ui/pictures/plugin/colours';
import { postInfosOf } from './posts';
import { isReadable } from './sight';

/** So many topics have a mark that they are hot. */
const HOT_TOPICS = 3;
/**
 * Requests for more are cut to this, not refused.
 */
const MOST_ASKED = 50;
/**
 * A topic's id modulo the length picks its pair: topic 7 of five pairs gets place 2, the warm one.
 * Adding or moving a pair changes the covers of topics that exist already.
 */
const colours = [gradients.party, gradients.brand, gradients.warm, ['00B8D9', '7A5CFF'], gradients.party] as const;

interface Category {
  readonly name: string;
  /**
   * Compared with the names in the topic table as stored, before translation; without it the
   * category doesn't filter.
   */
  readonly topics?: readonly string[];
}
/** The first has all topics, also those that people have begun themselves. */
const categories: readonly Category[] = [
  { name: 'All' },
  { name: 'Games', topics: ['Mobile Legends', 'Free Fire', 'PUBG', 'Games'] },
  { name: 'Music', topics: ['Karaoke', 'Music'] },
  { name: 'Every day', topics: ['Food', 'Coffee', 'Pets', 'Sport'] },
  { name: 'Feelings', topics: ['Good news', 'Birthday', 'Books', 'Poetry'] },
];

/** What goes on in Vemo about a topic, with a link to it */
const announcements = new Map<string, readonly [string, string]>([
  ['Mobile Legends', ['Play the tournament', 'ombrel://championship']],
  ['Karaoke', ['Ranking of the week', '/omcCommonality/leaderboard/?tab=1']],
  ['Games', ['Playmates of the week', '/omcCommonality/wapp/playmate-weekly/?fullScreen=2']],
]);

interface Topic {
  id: bigint;
  name: string;
  icon: string;
  description: string;
  posts: bigint;
  people: bigint;
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  // Keeps the order and number of the topics given, since collection pairs the results with its
  // rows by place.
  function topicInfosOf(topics: readonly Topic[], language: string) {
    // Ranked over the whole table, not among the topics given, so a list may show no mark at all.
    // A topic without people gets none even when it ranks.
    const liveliest = database.all<{ id: bigint }>(`SELECT id FROM topic ORDER BY people DESC, posts DESC LIMIT ${HOT_TOPICS}`);
    return topics.map(({ id, name, icon, description, posts, people }) => {
      const [announcement, bannerUrl] = announcements.get(name) ?? [];
      return {
        id,
        name: named(name, language),
        postCount: posts,
        hotTag: people && liveliest.some((topic) => topic.id === id) ? pictureUrl('fire') : '',
        topicDetail: {
          reactUserCount: people,
          description: named(description, language),
          detailCoverUrl: coverUrl(icon, colours[Number(id) % colours.length]!),
        },
        bannerContent: announcement && named(announcement, language),
        bannerUrl,
      };
    });
  }

  /** Topics with the best post of each, unless told otherwise the liveliest */
  function collection(reader: bigint, language: string, names?: readonly string[], order = 'people DESC, posts DESC') {
    // Without names the second parameter is null and lets all topics through. CROSS JOIN makes
    // SQLite go from the topic's entries to the posts, not the other way round. The order goes
    // into the SQL as text, so it must come from code, never from a request.
    const topics = database.all<Topic & { top: bigint | null }>(
      `SELECT topic.*,
         (SELECT post_id FROM topic_post CROSS JOIN post ON post.id = post_id WHERE topic_post.topic_id = topic.id AND ${isReadable}
          ORDER BY likes DESC, post_id DESC LIMIT 1) AS top
       FROM topic WHERE ?2 IS NULL OR name IN (SELECT value FROM json_each(?2)) ORDER BY ${order} LIMIT 50`,
      [reader, names && JSON.stringify(names)],
    );
    const posts = postInfosOf(
      service,
      topics.flatMap(({ top }) => top ?? []),
      reader,
    );
    // Paired by id and not by place, because topics without a readable post have a null top and
    // were left out of the request.
    const best = new Map(posts.map((post) => [post.id, post]));
    return { topics: topicInfosOf(topics, language).map((topic, place) => ({ ...topic, post: best.get(topics[place]!.top ?? 0n) })) };
  }

  router.rpc(Ugc.method.getTopicIndexList, (_, context) => {
    callerOf(context);
    // The id is the place in categories, which getTopicCollectionByIndex uses to find the category
    // again; 1 is Games.
    return { topicIndexList: categories.map(({ name }, id) => ({ id: BigInt(id), name: named(name, languageOf(context)) })) };
  });
  router.rpc(Ugc.method.getTopicCollection, ({ listType }, context) =>
    collection(callerOf(context), languageOf(context), undefined, listType === GetTopicCollectionListType.SQUARE ? undefined : 'id DESC'),
  );
  // Place 0 and places that don't exist both give no names, and so the liveliest of all topics.
  router.rpc(Ugc.method.getTopicCollectionByIndex, ({ topicIndexId }, context) =>
    collection(callerOf(context), languageOf(context), categories[Number(topicIndexId)]?.topics),
  );

  router.rpc(Ugc.method.getTopicList, ({ count }, context) => {
    callerOf(context);
    // A count of 0 means the full fifty; 20 stays 20, and 80 becomes 50.
    const topics = database.all<{ id: bigint; name: string; posts: bigint }>(
      'SELECT id, name, posts FROM topic ORDER BY posts DESC LIMIT ?',
      [Math.min(count || MOST_ASKED, MOST_ASKED)],
    );
    return { topics: topics.map(({ id, name, posts }) => ({ id, name: named(name, languageOf(context)), postCount: posts })) };
  });

  router.rpc(Ugc.method.getTopicDetails, ({ topicIdList }, context) => {
    callerOf(context);
    // The ids become a JSON array such as [5,3], joined by hand because JSON.stringify throws on a
    // bigint. Sorting by the array's key gives topic 5 before topic 3, as asked; unknown ids drop
    // out.
    const topics = database.all<Topic>(
      'SELECT topic.* FROM json_each(?) AS wanted JOIN topic ON topic.id = wanted.value ORDER BY wanted.key',
      [`[${topicIdList.slice(0, MOST_ASKED).join()}]`],
    );
    return { topicInfoList: topicInfosOf(topics, languageOf(context)) };
  });
}
