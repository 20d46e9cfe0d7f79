/*
 * Times the same work against a service with 8,000 people and one with 100,000, to show what grows
 * with the crowd. Requests go through the clients of one signed-in person, while the duties of a
 * second and the deeds of the world are called directly, with a service that claims many
 * connections. Each figure is the middle of several rounds.
 */
import { Friendship } from '#proto/friendship/friendship_pb';
import { Search, SearchMode } from '#proto/search/search_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { everySecond, life } from '#server/areas';
import { createRandom } from '#server/base/random';
import type { Service } from '#server/base/service';
import { startService } from '#server/start';
import { signedInPerson } from '#server/testing';
import { act } from '#server/world/life';
import { signUpCrowd } from './crowd';
import type { Report } from './main.ts';
import { middleOf } from './middle';

const ROUNDS = 15;

/**
 * Takes work that returns at once as well as work that returns a promise. The rounds run one after
 * the other on the same service, so what one round changes is there for the next.
 */
async function middle(work: () => unknown): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const since = performance.now();
    await work();
    times.push(performance.now() - since);
  }
  return middleOf(times);
}

/** What people ask for, and what the service does by itself, with few people signed up and with many. */
export async function run(report: Report) {
  for (const people of [8_000, 100_000]) {
    const running = await startService({ world: 'still' });
    signUpCrowd(running, people);
    const { uid, rooms, posts, feeds, search, friends } = signedInPerson(
      running,
      {},
      { rooms: TopicChannel, posts: Ugc, feeds: Feeds, search: Search, friends: Friendship },
    );
    // A copy in which 501 people count as connected, without opening a connection for them. The
    // duties and deeds below get this copy; the clients above were made with the running service.
    const service: Service = {
      ...running,
      connected: () => [uid, ...Array.from({ length: 500 }, (_, index) => BigInt(1_000_000 + index))],
    };
    const all = SearchMode.MODE_FUZZY_MATCH;
    const modes = { userSearchMode: all, channelSearchMode: all, groupSearchMode: all, ugcTopicSearchMode: all, ugcPostSearchMode: all };
    // These are functions and not promises, because each is called anew in every round. The last
    // follows the same person each time, so its later rounds repeat a request already made.
    const calls = {
      'the list of parties': () => rooms.listTopicChannel({ list: { case: 'entertainmentV3', value: {} } }),
      'the first page of Trend': () => feeds.getRecommend({}),
      'the topics': () => posts.getTopicCollection({}),
      'search for a name': () => search.search({ ...modes, keyword: 'person 1ee' }),
      'search for two letters': () => search.search({ ...modes, keyword: '1e' }),
      'following somebody': () => friends.follow({ toUid: 1_000_100n }),
    };
    for (const [name, call] of Object.entries(calls)) report(`${people} people: ${name}`, await middle(call), 'ms');
    report(
      `${people} people: all duties of a second`,
      await middle(() => {
        for (const duty of everySecond) duty(service);
      }),
      'ms',
    );
    // Whatever a deed leaves to `chance` gets a yes, so that its work is done and timed. The other
    // draws come from the same seed for both crowds.
    const random = { ...createRandom(1), chance: () => true };
    const slowest = { name: '', time: 0 };
    let sum = 0;
    for (const deed of life) {
      // The beat reported below is the sum of these middles, not a beat timed as a whole.
      const time = await middle(() => act(service, deed, random));
      sum += time;
      if (time > slowest.time) Object.assign(slowest, { name: ('anywhere' in deed ? deed.anywhere : deed.besideGuests).name, time });
      if (process.env.EACH) report(('anywhere' in deed ? deed.anywhere : deed.besideGuests).name, time, 'ms');
    }
    report(`${people} people: a beat of the world, with all that can happen`, sum, 'ms');
    report(`${people} people: the slowest of it, ${slowest.name}`, slowest.time, 'ms');
    await running.close();
  }
}
