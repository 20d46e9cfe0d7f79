import { logError, logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { preferenceStore } from '#core/store/settings';
import { appVersion } from '#core/version';
import { type GetBundleDataResp, I18n } from '#proto/i18n/i18n_pb';
import { messageArgumentNames } from './argumentNames';
import { findLanguage, type LanguageCode } from './languageNames';
import { newerMessages, placesIn } from './messages';
import type { Messages } from './texts';

type Corrections = Partial<Record<LanguageCode, Messages>>;
const storedVersion = 'l10n_version';
const storedTexts = 'l10n_texts';
const storedFor = 'l10n_app_version';

/** Shows the corrected texts that this device already has, then asks the server for newer ones. */
export async function updateAppTranslations(): Promise<void> {
  try {
    // A newer app has the corrections of its time, and may word something better.
    const isOfThisApp = preferenceStore.get(storedFor, '') === appVersion;
    newerMessages.value = isOfThisApp ? (JSON.parse(preferenceStore.get(storedTexts, '{}')) as Corrections) : {};
    const version = isOfThisApp ? preferenceStore.get(storedVersion, 0n) : 0n;
    const answer = await unaryCall(I18n.method.getBundleData, { version, projectId: 'ombrel' }, { silent: true });
    const texts = correctionsIn(answer);
    if (answer.version === version || !Object.keys(texts).length) return;
    newerMessages.value = merge(newerMessages.value, texts);
    preferenceStore.set(storedTexts, JSON.stringify(newerMessages.value));
    preferenceStore.set(storedVersion, answer.version);
    preferenceStore.set(storedFor, appVersion);
    logInfo('L10n', `L10n.updateTranslations success, ${version} -> ${answer.version}`);
  } catch (error) {
    logError('L10n', 'L10n.updateTranslations fail', error);
  }
}

/** The server sends what is new; all else that was corrected before stays so. */
function merge(known: Corrections, newer: Corrections): Corrections {
  const codes = Object.keys({ ...known, ...newer }) as LanguageCode[];
  return Object.fromEntries(codes.map((code) => [code, { ...known[code], ...newer[code] }]));
}

/** The app's own texts among all that the server sends, without those that ask for a value which the app doesn't give. */
function correctionsIn(answer: GetBundleDataResp): Corrections {
  const names: Record<string, readonly string[]> = messageArgumentNames;
  const isSound = (key: string, text: string) => !names[key] || placesIn(text).every((name) => names[key]!.includes(name));
  const corrections: Corrections = {};
  for (const { locale, kv } of answer.unitData.find(({ fileId }) => fileId === 'app')?.bundle ?? []) {
    const code = findLanguage([locale]);
    if (code)
      corrections[code] = Object.fromEntries(kv.filter(({ key, value }) => isSound(key, value)).map(({ key, value }) => [key, value]));
  }
  return corrections;
}
