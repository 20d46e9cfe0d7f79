import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { LocalizableStringSchema } from '#proto/core/text_pb';
import { markupOf } from './serverText';

test('a text within a text keeps its markup, and names never make any', () => {
  const inner = {
    defaultValue: '<b>{name}</b> won',
    arguments: { case: 'namedArguments', value: { args: { name: '<i>Ana</i>' } } },
  } as const;
  const text = create(LocalizableStringSchema, {
    defaultValue: '<p title="{place}">{news}</p>',
    arguments: {
      case: 'namedArgumentsV2',
      value: { args: { place: { value: { case: 'arg', value: '"here"' } }, news: { value: { case: 'localizableArg', value: inner } } } },
    },
  });
  expect(markupOf(text)).toBe('<p title="&#34;here&#34;"><b>&#60;i&#62;Ana&#60;/i&#62;</b> won</p>');
});
