/*
 * Checks, with a stubbed fetch, that an effect is played from its address until it is stored, and
 * that a newer version replaces the stored one.
 */
import { expect, test, vi } from 'vitest';
import { listFolder } from '#core/files/files';
import { createScope } from '#core/scope';
import { until } from '#testing';
import { findEffect, keepEffects } from './effectFiles';

test('a newer effect takes the place of the old one on the device', async () => {
  vi.stubGlobal('fetch', async (url: string) => new Response(`animation of ${url}`));
  const scope = createScope('test');
  const gift = (version: number) => ({ giftId: 7n, version, resourceUri: `https://vemo.test/effects/dragon.json?v=${version}` });
  expect(await findEffect(gift(3), scope)).toBe(gift(3).resourceUri);

  // Fetching goes on in the background and returns no promise, hence the polling.
  keepEffects([gift(3)], scope);
  await until(async () => expect(await listFolder('download/lottie/present/7')).toEqual(['download/lottie/present/7/3/dragon.json']));
  keepEffects([gift(12)], scope);
  // Passes only once version 3 is dropped, which happens after 12 has arrived.
  await until(async () => expect(await listFolder('download/lottie/present/7')).toEqual(['download/lottie/present/7/12/dragon.json']));
  expect(await findEffect(gift(12), scope)).toMatch(/^blob:.*#dragon\.json$/);
  scope.end();
});
