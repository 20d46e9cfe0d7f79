/*
 * Searches through the same calls that the app makes, for people, groups, rooms, agencies, posts
 * and topics. Each test signs in its own people, but they share one database, so the names are
 * chosen to match nothing from another test. Blocks and agency membership are written straight
 * into their tables.
 */
import { expect, test } from 'vitest';
import { mentionTag } from '#core/mentions';
import { Search, SearchMode } from '#proto/search/search_pb';
import { Feeds } from '#proto/ugc/feeds/feeds_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { createGroup } from '#server/groups/membership';
import { createRoom } from '#server/room/rooms';
import { callAs, signedInPerson, useService } from '#server/testing';

const service = await useService();

test('people and groups are found by a part of their name, or by their whole number', async () => {
  const me = signedInPerson(service, { nickname: 'Zoe' });
  const other = signedInPerson(service, { nickname: 'Captain Zebra_1' });
  createGroup(service, { owner: me.uid, name: 'Zebra friends' });
  const { search } = callAs(service, Search, me.token);
  // Asks for people and groups in the same mode and joins the names, people first, so one list
  // checks both.
  const find = async (keyword: string, mode: SearchMode) => {
    const answer = await search({ keyword, userSearchMode: mode, groupSearchMode: mode });
    return [
      ...(answer.userSearchResults?.userSearchResults ?? []).map(({ nickname }) => nickname),
      ...(answer.groupSearchResult?.groupSearchResults ?? []).map(({ name }) => name),
    ];
  };
  const { username } = service.database.get<{ username: string }>('SELECT username FROM profile WHERE uid = ?', [other.uid])!;
  // Small letters find capital ones, in the person's name as in the group's.
  expect(await find('zebra', SearchMode.MODE_FUZZY_MATCH)).toEqual(['Captain Zebra_1', 'Zebra friends']);
  // As a wildcard "%" would match the "_" in "Zebra_1"; it has to count as an ordinary sign.
  expect(await find('ebra%1', SearchMode.MODE_FUZZY_MATCH)).toEqual([]);
  expect(await find(username, SearchMode.MODE_EXACT_MATCH)).toEqual(['Captain Zebra_1']);
  // Without its first sign the number is no longer whole, and an exact search does not look for
  // parts.
  expect(await find(username.slice(1), SearchMode.MODE_EXACT_MATCH)).toEqual([]);
  signedInPerson(service, { nickname: 'Анна Петрова' });
  // Capitals are also evened out beyond the Latin alphabet, on both sides: "анна" finds "Анна" and
  // "ПЕТР" finds "Петр".
  expect(await find('анна ПЕТР', SearchMode.MODE_FUZZY_MATCH)).toEqual(['Анна Петрова']);
  // Trimmed, this is an empty keyword, which must find nobody rather than everybody.
  expect(await find(' ', SearchMode.MODE_FUZZY_MATCH)).toEqual([]);
});

test('who was blocked finds neither the person nor their room', async () => {
  const [me, host] = [signedInPerson(service, {}, { search: Search }), signedInPerson(service, { nickname: 'Quentin' })];
  createRoom(service, { ownerUid: host.uid, name: 'Quentin’s', tabId: 101 });
  const { MODE_FUZZY_MATCH: mode } = SearchMode;
  const found = async () => {
    const answer = await me.search.search({ keyword: 'quentin', userSearchMode: mode, channelSearchMode: mode });
    return [answer.userSearchResults?.userSearchResults.length, answer.channelSearchResults?.channelSearchResults.length];
  };
  // Both are found before the block, so the zeros below can only come from it.
  expect(await found()).toEqual([1, 1]);
  // The host blocks the searcher. The other way round the host would still be found.
  service.database.run('INSERT INTO block VALUES (?, ?, 0)', [host.uid, me.uid]);
  expect(await found()).toEqual([0, 0]);
});

test('an agency is found by its name or number, with its rooms', async () => {
  const [me, host] = [signedInPerson(service, {}, { search: Search }), signedInPerson(service, { nickname: 'Ola' })];
  service.database.run('INSERT INTO agency_member VALUES (?, 2)', [host.uid]);
  const room = createRoom(service, { ownerUid: host.uid, name: 'Owls only', tabId: 101 });
  // The keyword in other capitals and the agency's number lead to the same agency.
  for (const keyword of ['night OWLS', '2']) {
    // The agency is looked up only when rooms are searched, so the mode for rooms has to be set.
    const { clanResult } = await me.search.search({ keyword, channelSearchMode: SearchMode.MODE_FUZZY_MATCH });
    expect(clanResult).toMatchObject({ clanInfo: { agentName: 'Night Owls' } });
    // The agency may have other rooms too, so only this one is asked for.
    expect(clanResult!.channelList.map(({ channelId }) => channelId)).toContain(room);
  }
});

test('a post is found by the people named in it, and not by what stands behind their names', async () => {
  const { posts, feeds, uid } = signedInPerson(service, {}, { posts: Ugc, feeds: Feeds });
  await posts.createPost({ content: `Thank you, ${mentionTag(uid, 'Marigold')}!` });
  const found = async (keyword: string) => (await feeds.getByKeyword({ keyword })).feeds.length;
  expect(await found('marigold')).toBe(1);
  expect(await found('you, @M')).toBe(1);
  // The index is built on the readable words and not on the stored content, so what only the
  // stored form of a mention holds finds no post.
  expect(await found('eyJ1aWQi')).toBe(0);
});

test('a topic of the service is found by its name in the reader’s language', async () => {
  const me = signedInPerson(service, {}, { search: Search, posts: Ugc });
  await me.posts.createPost({ content: 'One more cup', topic: { case: 'topicName', value: 'Coffee' } });
  const headers = { 'accept-language': 'ru' };
  // "коф" does not occur in "Coffee", the name that is stored; only the name in the language of
  // the header leads to the topic.
  const answer = await me.search.search({ keyword: 'коф', ugcTopicSearchMode: SearchMode.MODE_FUZZY_MATCH }, { headers });
  expect(answer.ugcTopicSearchResult?.ugcTopicSearchResults).toMatchObject([{ name: 'Кофе', postCount: 1n }]);
});
