import { commonQuestions } from '#server/configuration/commonQuestions';
import { named } from '#server/configuration/names';

/** At least so much of what somebody writes must stand in a common question; and one word alone says too little. */
const ALIKE = 0.4;

/** The words that say what a text is about. Chinese and Thai words are short. */
function wordsOf(text: string, language: string): string[] {
  const shortest = /^(zh|th)/.test(language) ? 2 : 4;
  const words = Array.from(new Intl.Segmenter(language, { granularity: 'word' }).segment(text.toLowerCase()))
    .filter(({ segment, isWordLike }) => isWordLike && segment.length >= shortest)
    .map(({ segment }) => segment);
  return [...new Set(words)];
}

/** "coin" and "coins", "hear" and "hears" */
const isSame = (one: string, other: string) => one.startsWith(other) || other.startsWith(one);

/** The answer to the common question that somebody's text is most like, in their language. */
export function commonAnswer(text: string, language: string): string | undefined {
  const words = wordsOf(text, language);
  const found = Object.values(commonQuestions)
    .flat()
    .map((one) => {
      const [question, answer] = [named(one.question, language), named(one.answer, language)];
      const sharedWith = (other: string) => {
        const known = wordsOf(other, language);
        return words.filter((word) => known.some((one) => isSame(word, one))).length;
      };
      return { answer, alike: sharedWith(question) / words.length, inAll: sharedWith(`${question} ${answer}`) };
    })
    .filter(({ alike, inAll }) => alike >= ALIKE && inAll > 1)
    .sort((one, other) => other.alike - one.alike || other.inAll - one.inAll)[0];
  return found?.answer;
}
