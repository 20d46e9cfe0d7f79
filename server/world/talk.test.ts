/*
 * Checks what the world's people say and answer, for a listener whose language is spoken in the
 * world and for ones whose language may not be. Both tests share one service whose world stands
 * still.
 */
import { expect, test } from 'vitest';
import { createRandom } from '#server/base/random';
import { signedInPerson, useService } from '#server/testing';
import { answerFor } from './answers';
import { lineFor } from './lines';
import { talkIn } from './talk';

const service = await useService({ world: 'still' });

test('nobody reads the same sentence twice as long as there is another one', () => {
  const { uid: to } = signedInPerson(service, { nickname: 'Zoe' });
  const people = service.database.all<{ uid: bigint }>("SELECT uid FROM profile WHERE nickname IN ('Emily', 'Jack')");
  const random = createRandom(1);
  const { home } = talkIn('de');
  // There are twice as many calls as sentences, with Emily and Jack taking turns. The first half
  // has to use up every sentence, so what one of them told the listener counts for the other too.
  const said = [...home, ...home].map((_, index) => lineFor(service, random, 'home', { by: people[index % 2]!.uid, to, language: 'de' }));
  expect(new Set(said.slice(0, home.length)).size).toBe(home.length);
  expect(said.join()).toMatch(/Vereinigte Staaten|Vereinigtes Königreich/);
  // A brace that is left over means that a placeholder such as "{name}" was not filled in.
  expect(said.join()).not.toMatch(/[{}]/);
});

// No talk is kept under "xx" or "my"; talkIn falls back to English for what isn't spoken.
test.each(['', 'xx', 'my', 'pt-BR'])('somebody whose language is “%s” is answered as well', (language) => {
  const { uid: to } = signedInPerson(service, { nickname: 'Ida' });
  const [emily] = service.database.all<{ uid: bigint }>("SELECT uid FROM profile WHERE nickname = 'Emily'");
  for (const heard of ['home', 'time', 'languages', 'work'] as const)
    expect(answerFor(service, createRandom(1), heard, { by: emily!.uid, to, language })).toBeTruthy();
});
