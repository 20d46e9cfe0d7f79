/*
 * Checks how a game's version, engine and property text lead to a page or a failure, and which
 * properties hold when the text is empty or no JSON.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { GameBaseInfoSchema } from '#proto/minigame/minigame_pb';
import { pageOf, readProperties } from './gameProperties';

const own = { engineVer: 1, engineType: 1, gameMain: { url: '/own/' } };

// The last two rows differ only in the properties: a page under "1", this app's engine number,
// turns the failure into `/web/`.
test.each([
  ['its own engine', own, { page: '/own/' }],
  ['a newer engine', { ...own, engineVer: 2 }, { failure: 'game_load_engine_error' }],
  ['another engine', { ...own, engineType: 3 }, { failure: 'game_load_client_error' }],
  [
    'another engine, with a page for this one',
    { ...own, engineType: 3, gameExtraProperties: '{"other_engine":{"1":{"gameUrl":"/web/"}}}' },
    { page: '/web/' },
  ],
])('a game for %s', (_, info, expected) => {
  expect(pageOf(create(GameBaseInfoSchema, info))).toEqual(expected);
});

test.each([
  ['', true, false],
  ['no JSON', true, false],
  ['{"canChatWhenGameStart":false,"fullScreen":true}', false, true],
])('a game with the properties %j', (text, mayChat, isFullScreen) => {
  expect(readProperties(text)).toMatchObject({ mayChat, isFullScreen });
});
