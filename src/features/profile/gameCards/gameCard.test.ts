import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { TagCollectionSchema } from '#proto/core/tags/tags_pb';
import { sharedFirst } from './gameCard';

test('of somebody’s games, those that both play come first, and of them the one that tells most', () => {
  const cards = (...ids: string[]) => ids.map((id) => create(TagCollectionSchema, { id }));
  const order = (theirs: string[], mine: string[]) => sharedFirst(cards(...theirs), cards(...mine)).map(({ id }) => id);
  expect(order(['roblox', 'pubg', 'chess', 'egg'], ['pubg', 'chess', 'egg'])).toEqual(['egg', 'pubg', 'chess', 'roblox']);
  expect(order(['roblox', 'pubg'], [])).toEqual(['roblox', 'pubg']);
});
