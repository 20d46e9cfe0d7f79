import { logError, logWarn } from '#core/log';
import { localTexts } from '#platform/localTexts';
import { storageTrouble } from './trouble';

export type Setting = boolean | number | bigint | string | readonly string[] | Uint8Array;
export type Widened<T> = T extends boolean
  ? boolean
  : T extends number
    ? number
    : T extends bigint
      ? bigint
      : T extends string
        ? string
        : T;

/** Small values that are there from the first line of the app on, in every tab. */
export interface Settings {
  get(key: string): Setting | undefined;
  /** The value, or the fallback when there is none of its kind. */
  get<T extends Setting>(key: string, fallback: T): Widened<T>;
  /** Without a value the key is removed. */
  set(key: string, value: Setting | undefined): void;
  remove(key: string): void;
}

/** What found no room on the device: it counts until the app is closed, and is written once there is room again. */
const unwritten = new Map<string, string>();

export function openSettings(prefix: string): Settings {
  function get(key: string): Setting | undefined;
  function get<T extends Setting>(key: string, fallback: T): Widened<T>;
  function get(key: string, fallback?: Setting): Setting | undefined {
    const text = unwritten.get(prefix + key) ?? localTexts.get(prefix + key);
    const value = text === null ? undefined : parse(text);
    return fallback === undefined || kindOf(value) === kindOf(fallback) ? value : fallback;
  }
  function set(key: string, value: Setting | undefined) {
    if (value === undefined) remove(key);
    else write(prefix + key, format(value));
  }
  function remove(key: string) {
    unwritten.delete(prefix + key);
    localTexts.remove(prefix + key);
  }
  return { get, set, remove };
}

function write(key: string, text: string) {
  unwritten.set(key, text);
  for (const [waiting, value] of unwritten) {
    try {
      localTexts.set(waiting, value);
      unwritten.delete(waiting);
    } catch (error) {
      logWarn('settings', `no room for "${waiting}"`, error);
      storageTrouble.value = 'full';
    }
  }
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value instanceof Uint8Array ? 'bytes' : typeof value);

function format(value: Setting): string {
  if (typeof value === 'bigint') return `${value}n`;
  if (value instanceof Uint8Array) return `b${btoa(Array.from(value, (byte) => String.fromCharCode(byte)).join(''))}`;
  return JSON.stringify(value);
}

function parse(text: string): Setting | undefined {
  try {
    if (/^-?\d+n$/.test(text)) return BigInt(text.slice(0, -1));
    if (text.startsWith('b')) return Uint8Array.from(atob(text.slice(1)), (char) => char.charCodeAt(0));
    return JSON.parse(text) as Setting;
  } catch (error) {
    logError('settings', 'a stored value can not be read', error);
    return undefined;
  }
}

/** What belongs to this device, whoever is signed in. */
export const preferenceStore = openSettings('');
