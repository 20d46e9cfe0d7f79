/*
 * Checks both sources of moving pictures. The first test runs `createGifSearch` against a replaced
 * `fetch` that plays GIPHY and records each address asked for; the others ask the service's own
 * `/gifs/search` directly, in several languages.
 */
import { expect, test, vi } from 'vitest';
import { startSession } from '#core/session';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { createGifSearch } from './gifs';

const service = await connectToService();

/**
 * Only `fixed_width` tells its weight, and `original` has no width or height, so each picture
 * counts as square.
 */
const picture = (name: string, size: number) => ({
  id: name,
  title: name,
  images: {
    original: { url: `${name}.gif` },
    fixed_width: { url: `${name}-200.gif`, webp: `${name}-200.webp`, webp_size: `${size}` },
    fixed_width_small: { url: `${name}-100.gif`, webp: `${name}-100.webp` },
    fixed_width_small_still: { url: `${name}.png` },
  },
  analytics: { onsent: { url: `https://pings.example/${name}?id=7` } },
});

test('with a key the pictures come from GIPHY, light ones while one chooses, and it hears what was sent', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  vi.stubEnv('GIPHY_API_KEY', 'key');
  const asked: URL[] = [];
  vi.stubGlobal('fetch', async (address: string | URL) => {
    const url = new URL(address);
    asked.push(url);
    if (url.pathname.endsWith('/randomid')) return Response.json({ data: { random_id: 'someone' } });
    // The first page holds both pictures and `total_count` is 2, so 0 + 2 leaves nothing to ask
    // for and the list must end.
    const offset = Number(url.searchParams.get('offset'));
    // One picture lies exactly at the limit and one a byte above it: 400,000 keeps the 200
    // rendition, 400,001 falls to the 100 one.
    const data = offset ? [] : [picture('cat', 400_000), picture('whale', 400_001)];
    return Response.json({ data, pagination: { total_count: 2, count: data.length, offset }, meta: { status: 200, msg: 'OK' } });
  });
  const { list, search, tellSent } = createGifSearch();
  await search('big animals');
  // The ping below still carries the key, because the search keeps the source it opened first.
  vi.unstubAllEnvs();

  const [left, right] = list.items.value[0]!.columns.map(({ items }) => items[0]!);
  expect([left, right].map((gif) => gif?.dynamicImageUrl)).toEqual(['cat-200.webp', 'whale-100.webp']);
  expect(list.more.value).toBe('end');
  const { pathname, searchParams } = asked.at(-1)!;
  // `toMatchObject` lets further parameters pass, such as `lang` and `limit`.
  expect([pathname, Object.fromEntries(searchParams)]).toMatchObject([
    '/v1/gifs/search',
    { api_key: 'key', random_id: 'someone', q: 'big animals', rating: 'pg-13', offset: '0' },
  ]);
  void tellSent(right!);
  // `tellSent` waits for the source before it fetches, so the ping has to be waited for. The `id`
  // that the address came with must survive.
  await until(() => expect(asked.at(-1)!.href).toContain('https://pings.example/whale?id=7&api_key=key'));
});

// Language, word, and the id of a picture that must be among the answers; others may be found as
// well.
test.each([
  ['es', 'gato', 'cat-face'],
  ['ru', 'кот', 'cat'],
  ['th', 'แมว', 'cat-face'],
  ['xx', 'cat', 'cat-face'],
])('without a key, people find the pictures in their own words (%s)', async (lang, q, wanted) => {
  const answer = await fetch(`${service.address}/gifs/search?${new URLSearchParams({ lang, q, limit: '50' })}`);
  const { data } = (await answer.json()) as { data: { id: string }[] };
  expect(data.map(({ id }) => id)).toContain(wanted);
});
