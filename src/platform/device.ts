import { localTexts } from './localTexts';
import { randomId } from './randomId';

interface UserAgentData {
  platform: string;
  getHighEntropyValues(hints: string[]): Promise<{ model?: string; platformVersion?: string }>;
}
const browser = (globalThis.navigator ?? {}) as Partial<Navigator> & { deviceMemory?: number; userAgentData?: UserAgentData };

/** Undefined where the browser keeps it to itself. */
export const deviceMemoryMb = browser.deviceMemory && browser.deviceMemory * 1024;

export const userAgent = browser.userAgent ?? '';
/** The person's languages, the dearest first */
export const browserLanguages: readonly string[] = browser.languages ?? [];
export const localTimeZoneName = (): string => Intl.DateTimeFormat().resolvedOptions().timeZone;

export function deviceSystem(agent = userAgent): 'android' | 'ios' | 'web' {
  if (/android/i.test(agent)) return 'android';
  return /iphone|ipad|ipod/i.test(agent) ? 'ios' : 'web';
}

/** Tells this device from a person's others. It is made up at the first start and says nothing about the device. */
export function deviceId(): string {
  const key = 'device_id';
  const known = localTexts.get(key);
  if (known) return known;
  const made = randomId();
  try {
    localTexts.set(key, made);
  } catch {
    // Without room for it, the device counts as a new one at the next start.
  }
  return made;
}

/** The version of the system, where the browser tells it: "14.0.0" */
export const systemVersion = async (): Promise<string> =>
  (await browser.userAgentData?.getHighEntropyValues(['platformVersion']).catch(() => undefined))?.platformVersion ?? '';

/** What the service has left with this browser under a name */
export const cookieOf = (name: string): string =>
  globalThis.document?.cookie
    .split('; ')
    .find((cookie) => cookie.startsWith(`${name}=`))
    ?.slice(name.length + 1) ?? '';

/** The device's model as the browser tells it, or its system. */
export async function deviceModel(): Promise<string> {
  const told = await browser.userAgentData?.getHighEntropyValues(['model']).catch(() => undefined);
  return told?.model || browser.userAgentData?.platform || /\(([^;)]+)/.exec(userAgent)?.[1] || 'unknown';
}
