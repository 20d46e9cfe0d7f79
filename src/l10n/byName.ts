import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import type { LanguageCode } from './languageNames';
import { languageInUse } from './texts';

const tables = import.meta.glob<Readonly<Record<string, string>>>('./byName/*.json', { import: 'default' });
const arrived = signal<Partial<Record<LanguageCode, Readonly<Record<string, string>>>>>({});
const onTheirWay = new Set<LanguageCode>();

/**
 * A text that no page says, in the current language: only the service may name one. They are fetched when it does; until
 * then there is none, and what shows it is drawn again.
 */
export function textByName(key: string): string | undefined {
  const { code } = languageInUse.value;
  if (!arrived.value[code]) void fetchTexts(code);
  return arrived.value[code]?.[key];
}

async function fetchTexts(code: LanguageCode) {
  if (onTheirWay.has(code)) return;
  onTheirWay.add(code);
  try {
    const texts = await tables[`./byName/${code}.json`]!();
    arrived.value = { ...arrived.peek(), [code]: texts };
  } catch (error) {
    logWarn('l10n', 'the texts that the service names could not be loaded', error);
  } finally {
    onTheirWay.delete(code);
  }
}
