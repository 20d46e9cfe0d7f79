import { expect, test } from 'vitest';
import { Auth } from '#proto/auth/auth_pb';
import { Gender } from '#proto/core/enums_pb';
import { Profile } from '#proto/profile/profile_pb';
import { Search, SearchMode } from '#proto/search/search_pb';
import { Ugc } from '#proto/ugc/ugc_pb';
import { signedInPerson, useService } from '#server/testing';

const service = await useService();

test('the names that callers choose have an end', async () => {
  const { profile, auth, posts } = signedInPerson(service, {}, { profile: Profile, auth: Auth, posts: Ugc });
  await profile.updateProfile({ firstLanguage: `en-x-${'a'.repeat(200)}` });
  expect((await profile.getProfile({})).firstLanguage).toBe('en');
  const countriesIn = async (language: string) =>
    (await auth.getSupportCountries({}, { headers: { 'accept-language': language } })).countries;
  expect(await countriesIn('id-x-anything')).toEqual(await countriesIn('id'));
  expect(await countriesIn('constructor')).toEqual(await countriesIn('en'));
  await expect(posts.createPost({}, { headers: { 'x-request-id': 'a'.repeat(101) } })).rejects.toThrow('too long');
});

test('what no app would send is refused', async () => {
  const { profile, posts } = signedInPerson(service, {}, { profile: Profile, posts: Ugc });
  await expect(profile.updateProfile({ nickname: 'A'.repeat(301) })).rejects.toThrow('too long');
  await expect(profile.updateProfile({ signature: 'A'.repeat(301) })).rejects.toThrow('too long');
  await expect(profile.updateProfile({ birthday: { year: 1, month: 2 ** 31 - 1, day: 1 } })).rejects.toThrow('no date');
  await expect(profile.updateProfile({ country: 'A'.repeat(300) })).rejects.toThrow('from the list');
  await expect(profile.getMyTags({ collectionId: 'A'.repeat(5000) })).rejects.not.toThrow('too long');
  await expect(posts.createPost({ attachments: Array.from({ length: 2001 }, () => ({})) })).rejects.toThrow('too much');
});

test('a character that nobody can write is left out, also where it would end a search', async () => {
  const { posts, search } = signedInPerson(service, { nickname: 'Nora' }, { posts: Ugc, search: Search });
  const { postInfo } = await posts.createPost({ content: 'A \0 B', topic: { case: 'topicName', value: 'Te\0a' } });
  expect([postInfo?.content, postInfo?.topicInfo?.name]).toEqual(['A  B', 'Tea']);
  const { userSearchResults } = await search.search({ keyword: '\0Nora', userSearchMode: SearchMode.MODE_FUZZY_MATCH });
  expect(userSearchResults?.userSearchResults).toHaveLength(1);
});

test('gender is chosen once', async () => {
  const { profile } = signedInPerson(service, { gender: Gender.FEMALE }, { profile: Profile });
  await profile.updateProfile({ gender: Gender.MALE });
  expect((await profile.getProfile({})).userInfo?.gender).toBe(Gender.FEMALE);
});
