/*
 * Turns the headers that close a call into a `ServiceError`, or into nothing when the call
 * succeeded. The binary status is preferred, since it carries typed details; the plain code and
 * message are read only without it. Reading the details can also post `topUpWanted`, so a status
 * should be read once per call.
 */
import { fromBinary } from '@bufbuild/protobuf';
import { base64Decode } from '@bufbuild/protobuf/wire';
import type { Any } from '@bufbuild/protobuf/wkt';
import { defineEvent, postEvent } from '#core/events';
import { logInfo } from '#core/log';
import type { HeaderMap } from '#platform/connection/frames';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { LocalizedMessageSchema } from '#proto/core/text_pb';
import { StatusSchema } from '#proto/google/rpc/status_pb';
import { type ErrorDetails, ServiceError, StatusCode } from './serviceError';

/** The server asks for the top-up page: the balance doesn't cover what the person wanted. */
export const topUpWanted = defineEvent('PopUpTopUpDashboard');

/** The error that a call's last headers tell, or nothing when it went well. */
export function readStatus(headers: HeaderMap): ServiceError | undefined {
  const details = headers.get('grpc-status-details-bin');
  if (details) {
    // This also covers `readDetails`: one known detail that can't be decoded turns the whole error
    // into `dataLoss`, and the server's own code is lost.
    try {
      const status = fromBinary(StatusSchema, base64Decode(details));
      return status.code === 0 ? undefined : new ServiceError(status.code, status.message, readDetails(status.details));
    } catch (error) {
      return new ServiceError(StatusCode.dataLoss, 'unreadable status', { cause: error });
    }
  }
  // A missing status counts as 0, which is success.
  const code = Number(headers.get('grpc-status') ?? 0);
  return code === 0 ? undefined : new ServiceError(code, readMessage(headers.get('grpc-message')));
}

function readMessage(encoded = ''): string {
  try {
    // Throws on a stray percent sign, as in "100% sure"; such a message is then shown as it came.
    return decodeURIComponent(encoded);
  } catch {
    return encoded;
  }
}

function readDetails(details: Any[]): ErrorDetails {
  const found: ErrorDetails & { localizedMessages: { locale: string; message: string }[] } = { details, localizedMessages: [] };
  for (const { typeUrl, value } of details) {
    // Takes what follows the last slash or dot: "type.googleapis.com/google.rpc.ErrorInfo" gives
    // "ErrorInfo". With neither, −1 + 1 = 0 keeps the whole text.
    const kind = typeUrl.slice(Math.max(typeUrl.lastIndexOf('/'), typeUrl.lastIndexOf('.')) + 1);
    if (kind === 'ErrorInfo') {
      const { reason, domain } = fromBinary(ErrorInfoSchema, value);
      // A later `ErrorInfo` overwrites an earlier one, whereas localized messages add up.
      Object.assign(found, { reason, domain });
      logInfo('grpc_parse_details', `errorInfo ${reason} ${domain}`);
    } else if (kind === 'LocalizedMessage') {
      const { locale, message } = fromBinary(LocalizedMessageSchema, value);
      found.localizedMessages.push({ locale, message });
    } else if (kind === 'PopUpTopUpDashboard') {
      postEvent(topUpWanted, undefined);
    }
  }
  return found;
}
