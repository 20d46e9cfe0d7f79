import { accessToken } from '#core/session';
import type { HeaderMap } from '#platform/connection/frames';

/** Headers that tell the server about the person, the device and the app. */
export type RequestHeader =
  | 'System-Language'
  | 'Accept-Language'
  | 'x-ruvo-user-gender'
  | 'x-ruvo-user-role'
  | 'x-ruvo-device-model'
  | 'x-kesa-package-id'
  | 'x-kesa-device-id'
  | 'x-kesa-ios-idfa'
  | 'x-kesa-gps-adid'
  | `x-kesa-client-${
      | 'country'
      | 'region'
      | 'location'
      | 'os'
      | 'version'
      | 'build'
      | 'bundle-info'
      | 'bundle-id'
      | 'channel'
      | 'supported_abis'
      | 'ua'
      | 'time-zone'}`;

const provided = new Map<RequestHeader, () => string>([
  ['System-Language', () => languageTag(globalThis.navigator?.language)],
  ['Accept-Language', () => 'en'],
  ['x-ruvo-user-gender', () => 'GENDER_UNDEFINED'],
  ['x-ruvo-user-role', () => 'COMMON'],
  ['x-kesa-client-country', () => ''],
  ['x-kesa-client-region', () => ''],
  ['x-kesa-client-location', () => locationText(0, 0)],
]);

/** Gives the value of a header from now on; it is asked anew for each call. */
export function provideHeader(name: RequestHeader, value: () => string): void {
  provided.set(name, value);
}

/** A language tag with outdated subtags replaced: "iw-IL" becomes "he-IL". */
export function languageTag(tag = 'en'): string {
  try {
    return Intl.getCanonicalLocales(tag)[0] ?? 'en';
  } catch {
    return 'en';
  }
}

const decimal = (degrees: number) => (Number.isInteger(degrees) ? degrees.toFixed(1) : String(degrees));
export const locationText = (latitude: number, longitude: number): string => `${decimal(latitude)},${decimal(longitude)}`;

const randomHex = () => crypto.randomUUID().replaceAll('-', '');
const isId = (id: string | undefined, length: number): id is string => id?.length === length && /^[0-9a-f]+$/i.test(id) && !/^0+$/.test(id);

/** A W3C trace parent; a given id is used only when it is valid. */
export function newTraceParent(spanId?: string, traceId?: string): string {
  const trace = isId(traceId, 32) ? traceId.toLowerCase() : randomHex();
  const span = isId(spanId, 16) ? spanId.toLowerCase() : randomHex().slice(0, 16);
  return `00-${trace}-${span}-01`;
}

export function requestHeaders(): HeaderMap {
  const requestId = randomHex();
  const headers: HeaderMap = new Map();
  for (const [name, value] of provided) headers.set(name, value());
  headers.set('x-client-time', String(Date.now()));
  headers.set('traceparent', newTraceParent(undefined, requestId));
  headers.set('x-request-id', requestId);
  headers.set('Authorization', `Bearer ${accessToken.value}`);
  return headers;
}
