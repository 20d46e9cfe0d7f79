/*
 * Asks a running service for every picture and animation that the listed gifts and the banners
 * name, and expects an answer for each.
 */
import { expect, test } from 'vitest';
import { bannerKindsAt } from '#server/room/worldBanners';
import { useService } from '#server/testing';
import { giftCategories } from './giftList';
import { giftRecordOf } from './lists';

const service = await useService();

test('every gift has its picture, those of some worth an animation, and so has what is told in all rooms', async () => {
  const gifts = giftCategories.flatMap((category) => category.gifts).map((gift) => giftRecordOf(gift));
  // The banner kinds depend on the date, so two times of the year are looked at.
  const banners = [bannerKindsAt(Date.UTC(2026, 11, 31)), bannerKindsAt(Date.UTC(2026, 5, 1))].flat();
  const pictures = gifts.flatMap(({ imageUri, resourceUri }) => [imageUri, resourceUri]);
  const addresses = [...pictures, ...banners.map(({ url }) => url)].filter((address) => address !== undefined && address !== '');
  // Gathers the addresses that fail, so a failing test names them all at once.
  const missing = await Promise.all(addresses.map(async (address) => ((await fetch(service.address + address)).ok ? [] : [address])));
  expect(missing.flat()).toEqual([]);
  // Every plain object inherits `constructor`, so a careless lookup by name would find something
  // here.
  expect((await fetch(`${service.address}/effects/constructor.json`)).status).toBe(404);
});
