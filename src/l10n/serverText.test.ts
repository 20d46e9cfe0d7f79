/*
 * Checks that texts named by the service are filled, escaped and translated.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { LocalizableStringSchema } from '#proto/core/text_pb';
import spanish from './byName/es.json';
import { formatIgnoringPound, markupOf } from './serverText';
import { languageInUse } from './texts';

test('a text within a text keeps its markup, and names never make any', () => {
  const inner = {
    defaultValue: '<b>{name}</b> won',
    arguments: { case: 'namedArguments', value: { args: { name: '<i>Ana</i>' } } },
  } as const;
  // The inner text is written with the same escaping and not escaped again, so its own <b>
  // survives while the name's <i> becomes plain characters.
  const text = create(LocalizableStringSchema, {
    defaultValue: '<p title="{place}">{news}</p>',
    arguments: {
      case: 'namedArgumentsV2',
      value: { args: { place: { value: { case: 'arg', value: '"here"' } }, news: { value: { case: 'localizableArg', value: inner } } } },
    },
  });
  expect(markupOf(text)).toBe('<p title="&#34;here&#34;"><b>&#60;i&#62;Ana&#60;/i&#62;</b> won</p>');
});

test('a text that no page says comes once the service names it', async () => {
  // With no texts in use, the key can only be found in the table fetched by name.
  languageInUse.value = { code: 'es', texts: {} };
  const text = create(LocalizableStringSchema, { id: 'add_music_to_play', defaultValue: 'Add songs to play' });
  // This first call starts the fetch and meanwhile gives the service's own wording.
  expect(formatIgnoringPound(text)).toBe('Add songs to play');
  await expect.poll(() => formatIgnoringPound(text)).toBe(spanish.add_music_to_play);
});
