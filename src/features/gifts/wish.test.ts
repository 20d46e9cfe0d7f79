/*
 * Checks from the text of a link to the gift it chooses, running wishOf and findWish one after the
 * other on two small tabs.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { LocalizableStringSchema } from '#proto/core/text_pb';
import { GiftSchema } from '#proto/gift/gift_pb';
import type { GiftTab } from './shop';
import { findWish, wishOf } from './wish';

const tab = (id: bigint, defaultValue: string, ...gifts: bigint[]): GiftTab => ({
  id,
  name: create(LocalizableStringSchema, { defaultValue }),
  items: gifts.map((giftId) => ({ gift: create(GiftSchema, { giftId }) })),
});
/**
 * Gift 8 is in both tabs, so a link without a usable tabId finds it in tab 1, and tabId 2 moves
 * the choice to tab 2.
 */
const tabs = [tab(1n, 'Hot', 7n, 8n), tab(2n, 'Lucky', 41n, 8n)];

test.each([
  ['{"id":"8"}', '1 8'],
  ['{"id":"8","tabId":"2"}', '2 8'],
  ['{"type":"Lucky"}', '2 41'],
  ['{"id":"99"}', ''],
  ['{"id":"8","tabId":"x"}', '1 8'],
  ['100001', ''],
  ['{broken', ''],
])('the link %s chooses "%s"', (present, expected) => {
  const wish = wishOf(present);
  // Text that isn't a JSON object gives no wish, and findWish is then skipped.
  const found = wish && findWish(wish, tabs);
  expect(found ? `${found.tabId} ${found.gift.giftId}` : '').toBe(expected);
});
