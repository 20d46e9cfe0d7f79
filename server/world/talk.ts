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

/** What the world's people say to each other and to guests in one language. "{name}" is whom they speak to. */
export type Talk = typeof en;
/** What people talk about, by what a room is for. */
export type Topic = keyof Talk['exchanges'];

const talks: Readonly<Record<string, Talk>> = { ar, bn, de, en, es, fr, hi, id, it, ja, ko, ms, pt, ru, th, tr, ur, vi, zh };

export const isSpoken = (language: string): boolean => spokenIn(language) in talks;
/** For a language such as "pt-BR". */
export const talkIn = (language: string): Talk => talks[spokenIn(language)] ?? en;
