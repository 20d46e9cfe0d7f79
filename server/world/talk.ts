import { spokenIn } from '#server/configuration/names';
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

const talks: Readonly<Record<string, typeof en>> = { ar, bn, de, en, es, fr, hi, id, it, ja, ko, ms, pt, ru, th, tr, ur, vi, zh };

const listOf = (texts: string): readonly string[] => texts.split(' | ');
const listsOf = <Name extends string>(texts: Readonly<Record<Name, string>>) =>
  Object.fromEntries(Object.entries<string>(texts).map(([name, choice]) => [name, listOf(choice)])) as Record<Name, readonly string[]>;

/** What people talk about, by what a room is for. */
export type Topic = keyof (typeof en)['exchanges'];
/** What each of the world's people can tell of their own life */
export type Story = keyof (typeof en)['story'];

/** What the world's people say in one language. In braces stands what is put in when it is said, such as the "{name}" of whom they speak to. */
function read({ exchanges, about, story, curious, says }: typeof en) {
  const turnsOf = (texts: readonly string[]) => texts.map((text) => text.split(' / '));
  return {
    /** Short talks among themselves, turn by turn */
    exchanges: Object.fromEntries(Object.entries(exchanges).map(([topic, texts]) => [topic, turnsOf(texts)])) as Record<Topic, string[][]>,
    about,
    story: listsOf(story),
    /** How they ask each other about it */
    curious: listsOf(curious),
    ...listsOf(says),
  };
}
export type Talk = ReturnType<typeof read>;

export const isSpoken = (language: string): boolean => spokenIn(language) in talks;

/** How names of countries, hours and the like are written for somebody whose language may be unknown: as the talk is. */
export function localeFor(language: string): string {
  const spoken = isSpoken(language) ? spokenIn(language) : 'en';
  return spoken === 'zh' ? 'zh-Hant' : spoken;
}

const known = new Map<string, Talk>();
/** For a language such as "pt-BR". */
export function talkIn(language: string): Talk {
  const spoken = isSpoken(language) ? spokenIn(language) : 'en';
  const talk = known.get(spoken) ?? read(talks[spoken]!);
  known.set(spoken, talk);
  return talk;
}
