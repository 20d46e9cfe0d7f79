/*
 * Puts short messages in several languages through understand and compares the one kind that comes
 * back. No names are passed, so the "Nicole" in one of them stays in the text while it is guessed.
 */
import { expect, test } from 'vitest';
import { understand } from './understanding';

// Many rows are near misses. "History" begins like "Hi" but is no greeting, since a greeting has
// to end where a word ends. "Fine, thanks. And you?" is "same", which outweighs "thanks", and an
// insult wins over the greeting before it because insults are looked for first.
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
