export { currentLanguage, isRightToLeft, type LanguageCode, languages, setLanguage, startLanguage } from './language';
export { apart, lookupMessage, type PlainMessageKey } from './messages';
export { requestErrorText } from './requestErrorText';
export { type MessageKey, showAllTexts, wantedLanguage } from './texts';
