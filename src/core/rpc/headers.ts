import { untracked } from '@preact/signals';
import { accessToken } from '#core/session';
import { appVersion } from '#core/version';
import type { HeaderMap } from '#platform/connection/frames';
import { browserLanguages, deviceId } from '#platform/device';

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

export const deviceLanguage = languageTag(browserLanguages[0]);
const provided = new Map<RequestHeader, () => string>([
  ['System-Language', () => deviceLanguage],
  ['Accept-Language', () => 'en'],
  ['x-ruvo-user-gender', () => 'GENDER_UNDEFINED'],
  ['x-ruvo-user-role', () => 'COMMON'],
  // From the first call on: a code that somebody asks for is good for the device that asked.
  ['x-kesa-device-id', deviceId],
  ['x-kesa-client-version', () => appVersion],
  ['x-kesa-client-country', () => ''],
  ['x-kesa-client-region', () => ''],
  ['x-kesa-client-location', () => locationText(0, 0)],
]);

/** Gives the value of a header from now on; it is asked anew for each call. */
export function provideHeader(name: RequestHeader, value: () => string): void {
  provided.set(name, value);
}

/** What each call tells of the person, the device and the app, without the right to speak for them. */
export const clientHeaders = (): Record<string, string> =>
  untracked(() => Object.fromEntries(Array.from(provided, ([name, value]) => [name, value()])));

/** A language tag with outdated subtags replaced: "iw-IL" becomes "he-IL". */
export function languageTag(tag: string | undefined): string {
  try {
    return Intl.getCanonicalLocales(tag ?? 'en')[0] ?? 'en';
  } catch {
    return 'en';
  }
}

const decimal = (degrees: number) => (Number.isInteger(degrees) ? degrees.toFixed(1) : String(degrees));

export const locationText = (latitude: number, longitude: number): string => `${decimal(latitude)},${decimal(longitude)}`;

/** These ids need to differ, not to be secret, and the secure source is slow. */
const randomHex = (digits: number) =>
  Array.from({ length: digits / 8 }, () =>
    Math.floor(Math.random() * 2 ** 32)
      .toString(16)
      .padStart(8, '0'),
  ).join('');
const isId = (id: string | undefined, length: number): id is string => id?.length === length && /^[0-9a-f]+$/i.test(id) && !/^0+$/.test(id);

/** A W3C trace parent; a given id is used only when it is valid. */
export function newTraceParent(spanId?: string, traceId?: string): string {
  const trace = isId(traceId, 32) ? traceId.toLowerCase() : randomHex(32);
  const span = isId(spanId, 16) ? spanId.toLowerCase() : randomHex(16);
  return `00-${trace}-${span}-01`;
}

/** What a call is known by, in its own log lines and in the server's. */
export function newCallHeaders(): HeaderMap {
  const requestId = randomHex(32);
  return new Map([
    ['traceparent', newTraceParent(undefined, requestId)],
    ['x-request-id', requestId],
  ]);
}

/** Who asks, and from where, at the moment when the call leaves. */
export function addCurrentHeaders(headers: HeaderMap): void {
  headers.set('x-client-time', String(Date.now()));
  untracked(() => {
    headers.set('Authorization', `Bearer ${accessToken.value}`);
    for (const [name, value] of provided) headers.set(name, value());
  });
}
