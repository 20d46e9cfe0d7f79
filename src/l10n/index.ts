export { currentLanguage, isRightToLeft, type LanguageCode, languages, setLanguage, startLanguage, wantedLanguage } from './language';
export { lookupMessage, type MessageKey, type PlainMessageKey } from './messages';
export { requestErrorText } from './requestErrorText';
