import type { Any } from '@bufbuild/protobuf/wkt';

/** The status codes that the app itself looks at; the others reach it as plain numbers. */
export const StatusCode = {
  exception: -1,
  refusedByApp: -2,
  cancelled: 1,
  unknown: 2,
  deadlineExceeded: 4,
  permissionDenied: 7,
  unavailable: 14,
  dataLoss: 15,
  unauthenticated: 16,
} as const;

const statusNames = [
  'OK',
  'Cancelled',
  'Unknown',
  'InvalidArgument',
  'Deadline exceeded',
  'NotFound',
  'AlreadyExists',
  'PermissionDenied',
  'ResourceExhausted',
  'FailedPrecondition',
  'Aborted',
  'OutOfRange',
  'Unimplemented',
  'Internal',
  'Unavailable',
  'DataLoss',
  'Unauthenticated',
];
export const statusName = (code: number): string => statusNames[code] ?? 'CodeNotFound';

export interface LocalizedText {
  locale: string;
  message: string;
}

export interface ErrorDetails {
  /** What the server calls the error, such as "ERROR_NOT_ENOUGH_CRYSTAL". */
  reason?: string;
  domain?: string;
  localizedMessages?: readonly LocalizedText[];
  details?: readonly Any[];
}

/** The one way in which a call fails. */
export class ServiceError extends Error implements ErrorDetails {
  override readonly name = 'ServiceError';
  readonly reason?: string;
  readonly domain?: string;
  readonly localizedMessages: readonly LocalizedText[];
  readonly details: readonly Any[];

  /** Must not be shown to the user. */
  muted = false;

  /** `code` is a gRPC status; −1 when something in the app failed, −2 and −3 when the app itself refuses. */
  constructor(
    readonly code: number,
    message = '',
    found: ErrorDetails & { cause?: unknown } = {},
  ) {
    super(message || statusName(code), { cause: found.cause });
    this.reason = found.reason;
    this.domain = found.domain;
    this.localizedMessages = found.localizedMessages ?? [];
    this.details = found.details ?? [];
  }
}

/** The server's name for an error, or the status code when it gave none. */
export const errorCodeText = (error: ServiceError): string => error.reason ?? String(error.code);
