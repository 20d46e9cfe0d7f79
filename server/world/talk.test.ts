import { expect, test } from 'vitest';
import { createRandom } from '#server/base/random';
import { signedInPerson, useService } from '#server/testing';
import { lineFor } from './lines';
import { talkIn, understand } from './talk';

const service = await useService({ world: 'still' });

test.each([
  ['hiii', 'en', 'hello'],
  ['History is fun', 'en', 'other'],
  ['Hi! How are you?', 'en', 'howAreYou'],
  ['no, I can’t', 'en', 'no'],
  ['There is no rain', 'en', 'other'],
  ['No momento estou em casa', 'pt', 'other'],
  ['Umurmu berapa?', 'id', 'age'],
  ['はい、そうです', 'ja', 'yes'],
  ['لا أعرف', 'ar', 'no'],
  ['Нужен совет', 'ru', 'other'],
  ['Hi, its me again, ugly', 'en', 'insult'],
  ['Sei still, du Idiot', 'de', 'insult'],
  ['Eres feo', 'es', 'insult'],
  ['お前はバカか？', 'ja', 'insult'],
  ['今起きたばかり', 'ja', 'other'],
  ['Выступая там, видел процедуру', 'ru', 'other'],
  ['هل ترغبين في المزيد', 'ar', 'other'],
  ['Hello! Will you come to my room later?', 'en', 'visit'],
  ['How did I sing?', 'en', 'ownSong'],
  ['Hi Nicole, shall we sing?', 'en', 'sing'],
  ['مرحبا، تغنين معي؟', 'ar', 'sing'],
  ['I’m new here', 'en', 'shy'],
  ['Fine, thanks. And you?', 'en', 'same'],
  ['Are you a bot?', 'en', 'real'],
  ['Woher kommst du?', 'de', 'home'],
  ['أنا خجول، أستمع فقط', 'ar', 'shy'],
  ['بخير، وأنت؟', 'ar', 'same'],
] as const)('“%s” is understood (%s) as %s', (text, language, heard) => {
  expect(understand(text, language)).toBe(heard);
});

test('nobody reads the same sentence twice as long as there is another one', () => {
  const { uid: to } = signedInPerson(service, { nickname: 'Zoe' });
  const people = service.database.all<{ uid: bigint }>("SELECT uid FROM profile WHERE nickname IN ('Emily', 'Jack')");
  const random = createRandom(1);
  const { home } = talkIn('de');
  const said = [...home, ...home].map((_, index) => lineFor(service, random, 'home', { by: people[index % 2]!.uid, to, language: 'de' }));
  expect(new Set(said.slice(0, home.length)).size).toBe(home.length);
  expect(said.join()).toMatch(/Vereinigte Staaten|Vereinigtes Königreich/);
  expect(said.join()).not.toMatch(/[{}]/);
});
