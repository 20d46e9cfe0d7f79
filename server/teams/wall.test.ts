/*
 * Checks the team cards and the daily players through the same calls that a client makes. All
 * tests share one service, so people and cards of earlier tests are still there in later ones.
 * That is why some tests look for their own card by its id, or use a game or topic that the others
 * leave alone. The first test compares the whole list for its game and so relies on no card being
 * there before it.
 */
import { expect, test } from 'vitest';
import { WantedType } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { saveTags } from '#server/profile/tags';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();

/**
 * The rank tag does two jobs: it lets rank filters find the person's cards, and it makes the
 * person a candidate for the daily players of this game.
 */
const newPerson = (nickname: string, rank: string) => {
  const person = signedInPerson(service, { nickname }, { calls: Friendship });
  saveTags(service, person.uid, 'mobile_legends', { rank: [rank] });
  return person;
};
/**
 * Only builds the request, so that a test can send it as anyone or change it first.
 */
const post = (content: string, connectionId = 'mobile_legends') =>
  ({ operation: { case: 'postPlaymateWanted', value: { connectionId, content } } }) as const;

test('a team card is found by the rank that it is filtered for, once for each game, until it is recalled', async () => {
  // Ana is the reader. She has no card yet, and the list would leave hers out anyway.
  const [ana, ben, eve] = [newPerson('Ana', 'rank_epic'), newPerson('Ben', 'rank_mythic'), newPerson('Eve', 'rank_epic')];
  await ben.calls.operatePlaymateWanted(post('first'));
  // The second card for the same game replaces the first, so 'first' must not appear below.
  await ben.calls.operatePlaymateWanted(post('Mid lane wanted'));
  await eve.calls.operatePlaymateWanted(post('Anybody?'));
  const list = async (...tags: string[]) => {
    const sections = [{ id: 'rank', tagsSelectorInput: { tags: tags.map((id) => ({ id, selected: true })) } }];
    const answer = await ana.calls.getPlaymateWantedList({ queryTags: { id: 'mobile_legends', sections } });
    return answer.list.map(({ content }) => content);
  };
  // Compared as sets, since the order depends on times that may be equal.
  expect(new Set(await list())).toEqual(new Set(['Anybody?', 'Mid lane wanted']));
  expect(await list('rank_mythic')).toEqual(['Mid lane wanted']);
  const { wantedList, playerNum } = await ana.calls.getMiniWantedList({ wantedType: WantedType.WANTED_TYPE_MLBB });
  // Ben posted twice but counts once, hence 2 players.
  expect([wantedList.map(({ nickname }) => nickname).sort(), playerNum]).toEqual([['Ben', 'Eve'], 2]);
  expect(await ben.calls.getPlaymateWantedList({ queryTags: { id: 'mobile_legends' } })).toMatchObject({
    my: { content: 'Mid lane wanted' },
  });
  await ben.calls.operatePlaymateWanted({ operation: { case: 'delPlaymateWanted', value: { connectionId: 'mobile_legends' } } });
  expect(await list()).toEqual(['Anybody?']);

  // This family is one character to a reader but 8 UTF-16 units, so 91 of them have a length of
  // 728. The limit must count what people see: 91 is refused and 90 passes.
  await expect(ana.calls.operatePlaymateWanted(post('👨‍👩‍👧'.repeat(91)))).rejects.toThrow('at most 90');
  await ana.calls.operatePlaymateWanted(post('👨‍👩‍👧'.repeat(90)));
  await expect(ana.calls.operatePlaymateWanted(post('hi', 'chess'))).rejects.toThrow('choose a game');
});

test('a team card has a page where others answer it, and stands in no list of posts', async () => {
  const [ana, ben] = [newPerson('Ana', 'rank_epic'), newPerson('Ben', 'rank_epic')];
  const { postId } = await ben.calls.operatePlaymateWanted(post('Two more for tonight'));
  const asAna = { posts: callAs(service, Ugc, ana.token), feeds: callAs(service, Feeds, ana.token) };
  await asAna.posts.createComment({ postId, content: 'I am in' });
  await asAna.posts.expressAttitude({ object: { target: { case: 'postId', value: postId } } });
  // Looks for the card by its post, because cards of the test before are in the same list.
  const shown = async () =>
    (await ana.calls.getPlaymateWantedList({ queryTags: { id: 'mobile_legends' } })).list.find((card) => card.postId === postId);
  // The comment comes back as tapComment because Ana, who reads the list, wrote it herself.
  expect(await shown()).toMatchObject({ tapComment: 'I am in', statistics: { commentCount: 1, attitudeCount: 1 } });
  expect((await asAna.posts.getPostById({ id: postId })).post?.content).toBe('Two more for tonight');
  // The card has a post of its own, which can be opened by id but must stay out of its writer's
  // timeline.
  expect((await asAna.feeds.getUserTimeLine({ uid: ben.uid })).feeds).toEqual([]);

  // Posting again updates the same post, so its id and Ana's comment stay.
  expect((await ben.calls.operatePlaymateWanted(post('One more for tonight'))).postId).toBe(postId);
  expect(await shown()).toMatchObject({ content: 'One more for tonight', statistics: { commentCount: 1 } });
  // Deleting the post must take the card along, which the trigger in the tables does.
  await callAs(service, Ugc, ben.token).deletePost({ postId });
  expect(await shown()).toBeUndefined();
});

test('cards are found by their topic', async () => {
  const [ana, ben] = [newPerson('Ana', 'rank_epic'), newPerson('Ben', 'rank_epic')];
  // The topic is put straight into the database, since a card with an unknown topic would be kept
  // without one.
  const topic = {
    id: service.database.get<{ id: bigint }>("INSERT INTO topic (name) VALUES ('Rank up') RETURNING id")!.id,
    name: 'Rank up',
  };
  const { operation } = post('Let us climb');
  await ben.calls.operatePlaymateWanted({ operation: { ...operation, value: { ...operation.value, topicId: topic.id } } });
  const found = await ana.calls.getPlaymateWantedList({ queryTags: { id: 'mobile_legends' }, topic: [topic.id] });
  expect(found.list).toMatchObject([{ content: 'Let us climb', topicInfo: topic }]);
  // No game is named here, so only the topic filters; the next id belongs to no topic.
  expect((await ana.calls.getPlaymateWantedList({ topic: [topic.id + 1n] })).list).toEqual([]);
});

test('who plays any lane is found by each of them', async () => {
  const [ana, ben, eve] = [newPerson('Ana', 'rank_epic'), newPerson('Ben', 'rank_epic'), newPerson('Eve', 'rank_epic')];
  // Ben never chose the roam lane itself, yet the filter for it must find him; Eve, who chose the
  // jungle, must stay out.
  saveTags(service, ben.uid, 'mobile_legends', { rank: ['rank_epic'], lane: ['lane_any_lane'] });
  saveTags(service, eve.uid, 'mobile_legends', { rank: ['rank_epic'], lane: ['lane_jungle'] });
  for (const { calls } of [ben, eve]) await calls.operatePlaymateWanted(post('Who roams?'));
  const sections = [{ id: 'lane', tagsSelectorInput: { tags: [{ id: 'lane_roam', selected: true }] } }];
  const { list } = await ana.calls.getPlaymateWantedList({ queryTags: { id: 'mobile_legends', sections } });
  const found = list.map(({ userInfo }) => userInfo!.uid);
  expect([found.includes(ben.uid), found.includes(eve.uid)]).toEqual([true, false]);
});

test('who says how they play meets more players', async () => {
  const { uid, token } = signedInPerson(service);
  const calls = callAs(service, Friendship, token);
  // These eight alone would give 5 and 3, so the 5 and 5 below also count on people who are
  // already in the service.
  for (const name of 'abcdefgh') newPerson(name, 'rank_epic');
  const first = await calls.dailyPlaymateRecommendation({});
  expect([first.recommend.length, first.restUser.length]).toEqual([5, 5]);
  // With tags for the game the split at five falls away, and all ten come as recommended.
  saveTags(service, uid, 'mobile_legends', { rank: ['rank_epic'] });
  expect((await calls.dailyPlaymateRecommendation({})).recommend).toHaveLength(10);
});

test('two whose favourite heroes complete each other are told so', async () => {
  const { uid, token } = signedInPerson(service);
  const calls = callAs(service, Friendship, token);
  // Sets the reader's favourite hero, then collects the pairs as the reader's hero followed by the
  // other's. Reasons without a hero are filtered out.
  const pairWith = async (hero: string) => {
    saveTags(service, uid, 'mobile_legends', { rank: ['rank_epic'], hero: [hero] });
    const reasons = (await calls.dailyPlaymateRecommendation({ count: 50 })).recommend.flatMap(({ recommendReason }) => recommendReason);
    return reasons.filter(({ heroId }) => heroId).map(({ myHeroName, heroName }) => [myHeroName, heroName]);
  };
  const tank = newPerson('Tank', 'rank_epic');
  saveTags(service, tank.uid, 'mobile_legends', { rank: ['rank_epic'], hero: ['hero_atlas'] });
  expect(await pairWith('hero_miya')).toContainEqual(['Miya', 'Atlas']);
  // The same two people with another hero of the reader: the pair must follow from the heroes, not
  // from the people.
  expect(await pairWith('hero_estes')).not.toContainEqual(['Estes', 'Atlas']);
});

test('who was shown among the players of the day does not come again', async () => {
  const me = newPerson('Me', 'rank_epic');
  const players = async () => (await me.calls.dailyPlaymateRecommendation({})).recommend.map(({ userInfo }) => userInfo!.uid);
  const first = await players();
  expect(first).not.toContain(me.uid);
  await me.calls.dailyMarkRead({ uidList: [first[0]!] });
  // Nobody moves up for the one who was shown: the row drops that player and also lowers the day's
  // number from 10 to 9. The rest keep their order.
  expect(await players()).toEqual(first.slice(1));
});

test('whoever answers a card quotes it to its writer', async () => {
  const [ana, ben] = [newPerson('Ana', 'rank_epic'), newPerson('Ben', 'rank_epic')];
  const { postId } = await ben.calls.operatePlaymateWanted(post('Mid lane wanted'));
  const { words } = await ana.calls.getWantedTapWords({});
  // The key is what the client sends back, while tapWord is what the writer gets to read.
  const [{ tapWord, imContentKey }] = words as [(typeof words)[0]];
  await ana.calls.tapWantedPost({ postId, imContentKey });
  const { syncMessages } = await callAs(service, Messenger, ben.token).sync({ sequenceId: 0n });
  expect(syncMessages.at(-1)?.message?.payload?.content).toMatchObject({
    case: 'tapWantedMessage',
    value: { separateText: tapWord, postInfo: { id: postId, content: 'Mid lane wanted' } },
  });
  // The card exists here, so it is the unknown word that is refused.
  await expect(ana.calls.tapWantedPost({ postId, imContentKey: 'Buy my coins!' })).rejects.toThrow();
  await expect(ana.calls.tapWantedPost({ postId: 1n, imContentKey })).rejects.toThrow('deleted');
});

test('cards that are new to the reader come first', async () => {
  const [ana, ben, eve] = [newPerson('Ana', 'rank_epic'), newPerson('Ben', 'rank_epic'), newPerson('Eve', 'rank_epic')];
  // No other test puts up cards for this game, so the list holds just these two.
  await ben.calls.operatePlaymateWanted(post('older', 'pubg'));
  await eve.calls.operatePlaymateWanted(post('newer', 'pubg'));
  const list = async () => (await ana.calls.getPlaymateWantedList({ queryTags: { id: 'pubg' } })).list;
  const first = (await list())[0]!;
  // The keys are ids of posts, from which the server finds the cards.
  await ana.calls.playmateWantedMarkRead({ postToUid: { [`${first.postId}`]: first.userInfo!.uid } });
  // Seen cards sink below new ones, even if they are the latest.
  expect((await list()).at(-1)?.postId).toBe(first.postId);
  // What its writer has changed is new again.
  await (first.content === 'older' ? ben : eve).calls.operatePlaymateWanted(post('changed', 'pubg'));
  // A changed card loses its marks of who has seen it, so it leads again.
  expect((await list())[0]?.content).toBe('changed');
});
