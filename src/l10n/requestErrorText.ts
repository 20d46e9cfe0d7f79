import { type ServiceError, StatusCode } from '#core/rpc/serviceError';
import { currentLanguage } from './language';
import { findLanguage } from './languageNames';
import { lookupMessage, type PlainMessageKey } from './messages';

const networkFailures: readonly number[] = [StatusCode.deadlineExceeded, StatusCode.unavailable, StatusCode.dataLoss];

/** What the app itself refuses, by the reason of the error. */
const refusals: Readonly<Record<string, PlainMessageKey>> = {
  FILE_TYPE: 'candy_album_unSupportedAssetType',
  GIF_TOO_BIG: 'gif_too_big',
};

/** What the person reads when a call has failed; empty when there is nothing to say. */
export function requestErrorText({ code, reason = '', message, localizedMessages }: ServiceError): string {
  const language = currentLanguage.value;
  const text =
    localizedMessages.find(({ locale }) => locale === language) ??
    localizedMessages.find(({ locale }) => findLanguage([locale]) === language) ??
    localizedMessages[0];
  if (text) return text.message;
  const refusal = refusals[reason];
  if (code === StatusCode.refusedByApp) return refusal ? lookupMessage(refusal) : message;
  return networkFailures.includes(code) ? lookupMessage('tips_network_error') : '';
}
