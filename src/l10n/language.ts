import { computed, effect } from '@preact/signals';
import { logInfo } from '#core/log';
import { preferenceStore } from '#core/store/settings';
import { browserLanguages } from '#platform/device';
import { findLanguage, type LanguageCode } from './languageNames';
import { languageInUse, showAllTexts, showFirstTexts, wantedLanguage } from './texts';

export const currentLanguage = computed(() => languageInUse.value.code);
export const isRightToLeft = computed(() => currentLanguage.value === 'ar' || currentLanguage.value === 'ur');

const storedChoice = '_locale_code_key';

/** Shows the language that the person chose, or else the device's. The first screen waits for it. */
export async function startLanguage(): Promise<void> {
  const stored = preferenceStore.get(storedChoice, '');
  await showFirstTexts(findLanguage(stored ? [stored] : browserLanguages) ?? 'en');
  effect(() => {
    document.documentElement.lang = currentLanguage.value;
    document.documentElement.dir = isRightToLeft.value ? 'rtl' : 'ltr';
  });
}

/** Changes every text on the screen, and remembers the choice. Fails, and changes nothing, where the texts can't be had. */
export async function setLanguage(code: LanguageCode): Promise<void> {
  if (code !== wantedLanguage()) logInfo('locale_model', `locale switch from ${currentLanguage.value} to ${code}`);
  await showAllTexts(code);
  preferenceStore.set(storedChoice, code);
}
