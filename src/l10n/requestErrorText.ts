import { type ServiceError, StatusCode } from '#core/rpc/serviceError';
import { currentLanguage, findLanguage } from './language';
import { lookupMessage } from './messages';

const networkFailures: readonly number[] = [StatusCode.deadlineExceeded, StatusCode.unavailable, StatusCode.dataLoss];

/** What the person reads when a call has failed; empty when there is nothing to say. */
export function requestErrorText({ code, message, localizedMessages }: ServiceError): string {
  const language = currentLanguage.value;
  const text =
    localizedMessages.find(({ locale }) => locale === language) ??
    localizedMessages.find(({ locale }) => findLanguage([locale]) === language) ??
    localizedMessages[0];
  if (text) return text.message;
  if (code === StatusCode.refusedByApp) return message;
  return networkFailures.includes(code) ? lookupMessage('tips_network_error') : '';
}
