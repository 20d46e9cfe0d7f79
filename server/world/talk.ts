import ar from './talk/ar.json' with { type: 'json' };
import bn from './talk/bn.json' with { type: 'json' };
import de from './talk/de.json' with { type: 'json' };
import en from './talk/en.json' with { type: 'json' };
import es from './talk/es.json' with { type: 'json' };
import fr from './talk/fr.json' with { type: 'json' };
import hi from './talk/hi.json' with { type: 'json' };
import id from './talk/id.json' with { type: 'json' };
import it from './talk/it.json' with { type: 'json' };
import ja from './talk/ja.json' with { type: 'json' };
import ko from './talk/ko.json' with { type: 'json' };
import ms from './talk/ms.json' with { type: 'json' };
import pt from './talk/pt.json' with { type: 'json' };
import ru from './talk/ru.json' with { type: 'json' };
import th from './talk/th.json' with { type: 'json' };
import tr from './talk/tr.json' with { type: 'json' };
import ur from './talk/ur.json' with { type: 'json' };
import vi from './talk/vi.json' with { type: 'json' };
import zh from './talk/zh.json' with { type: 'json' };

/** What the world's people say to each other and to guests in one language. "{name}" is whom they speak to. */
export type Talk = typeof en;
/** What people talk about, by what a room is for. */
export type Topic = keyof Talk['exchanges'];

const talks: Readonly<Record<string, Talk>> = { ar, bn, de, en, es, fr, hi, id, it, ja, ko, ms, pt, ru, th, tr, ur, vi, zh };

/** For a language such as "pt-BR". */
export const talkIn = (language: string): Talk => talks[language.split('-')[0]!] ?? en;

/** What somebody may say to the world's people, as far as they understand it. */
export type Heard = keyof Talk['hears'] | 'question' | 'other';

/** Words of languages with spaces begin where a word begins: "this" is no greeting. */
const isIn = (text: string, word: string) =>
  /^\p{Script=Latin}/u.test(word) ? new RegExp(`(?<!\\p{L})${word}`, 'iu').test(text) : text.includes(word);

export function understand(text: string, language: string): Heard {
  const { hears } = talkIn(language);
  const kinds = Object.keys(hears) as (keyof typeof hears)[];
  const found = kinds.find((kind) => [...hears[kind], ...en.hears[kind]].some((word) => isIn(text, word)));
  return found ?? (/[?？؟]/.test(text) ? 'question' : 'other');
}
