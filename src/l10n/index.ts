export { currentLanguage, isRightToLeft, setLanguage, startLanguage } from './language';
export { type LanguageCode, languages } from './languageNames';
export { apart, comma, lookupMessage, type PlainMessageKey } from './messages';
export { requestErrorText } from './requestErrorText';
export { type MessageKey, showAllTexts, wantedLanguage } from './texts';
