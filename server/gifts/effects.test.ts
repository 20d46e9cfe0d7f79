import { expect, test } from 'vitest';
import { useService } from '#server/testing';
import { giftCategories } from './giftList';
import { giftRecordOf } from './lists';

const service = await useService();

test('every gift has its picture, and those of some worth an animation', async () => {
  const gifts = giftCategories.flatMap((category) => category.gifts).map((gift) => giftRecordOf(gift));
  const addresses = gifts.flatMap(({ imageUri, resourceUri }) => [imageUri, resourceUri]).filter(Boolean);
  const missing = await Promise.all(addresses.map(async (address) => ((await fetch(service.address + address)).ok ? [] : [address])));
  expect(missing.flat()).toEqual([]);
  expect((await fetch(`${service.address}/effects/constructor.json`)).status).toBe(404);
});
