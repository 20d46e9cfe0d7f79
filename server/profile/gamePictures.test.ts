/*
 * Asks a running service for the pictures of each game and for the signs its tags point to, then
 * for some that don't exist. The addresses come from the collections themselves, so a new game is
 * covered at once.
 */
import { expect, test } from 'vitest';
import { useService } from '#server/testing';
import { withChosen } from './chosenTags';
import { collections } from './tagCollections';

const service = await useService({ world: 'still' });

test('each game has its pictures, each rank and hero a sign, and nothing else is answered', async () => {
  const games = collections.filter(({ tabId }) => tabId);
  const kinds = ['icon', 'bg_game_edit', 'bg_game_id_guide', 'reg_game', 'game_user_profile'];
  // Tags without a picture have an empty icon, which is dropped here.
  const signs = games.flatMap((game) =>
    withChosen(game).sections!.flatMap(({ tagsSelectorInput }) => tagsSelectorInput?.tags?.flatMap(({ icon }) => icon || []) ?? []),
  );
  const addresses = [
    ...games.flatMap(({ id }) => kinds.map((kind) => `/usertags/${id}/${kind}.png`)),
    ...signs,
    '/usertags/mobile_legends/hero/101.png',
  ];
  const answers = await Promise.all(addresses.map(async (address) => (await fetch(service.address + address)).status));
  // As a set, any number of good answers shrinks to a single 200, and one other status is enough
  // to fail.
  expect(new Set(answers)).toEqual(new Set([200]));
  for (const unknown of ['chess/icon', 'pubg/rank_wood', 'mobile_legends/hero/7'])
    expect((await fetch(`${service.address}/usertags/${unknown}.png`)).status).toBe(404);
});
