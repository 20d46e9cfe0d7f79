import { type Signal, signal } from '@preact/signals';
import { ownSettings } from './userSettings';

/** Each place and its text, one after the other, the latest last */
const KEY = 'begun_texts';
const MOST_PLACES = 30;

/**
 * What the person is writing somewhere: there again when they come back, also after a reload. Empty it once it is sent, or
 * thrown away on purpose.
 */
export function begunText(place: string): Signal<string> {
  const settings = ownSettings();
  const read = () => settings.get<readonly string[]>(KEY, []);
  const at = read().findIndex((known, index) => index % 2 === 0 && known === place);
  const text = signal(at < 0 ? '' : read()[at + 1]!);
  text.subscribe((written) => {
    const others = read().filter((_, index, all) => all[index - (index % 2)] !== place);
    const all = written ? [...others, place, written] : others;
    if (written || others.length < read().length) settings.set(KEY, all.length ? all.slice(-2 * MOST_PLACES) : undefined);
  });
  return text;
}
