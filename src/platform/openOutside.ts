import { deviceSystem } from './device';

const schemes = ['https:', 'http:', 'mailto:', 'tel:', 'sms:'];

/** Hands an address to the browser or to another app. False when it is none that may leave the app. */
export function openOutside(address: string): boolean {
  if (!URL.canParse(address) || !schemes.includes(new URL(address).protocol)) return false;
  window.open(address, '_blank', 'noopener');
  return true;
}

/** An app, by the numbers and names that the shops have for it. */
export interface ShopEntry {
  android: string;
  apple: string;
}

/** A page can't start another app by itself: it leads to the app's own page in the device's shop, which can. */
export function openInShop({ android, apple }: ShopEntry): boolean {
  if (deviceSystem() === 'ios' && apple) return openOutside(`https://apps.apple.com/app/id${apple}`);
  return openOutside(`https://play.google.com/store/apps/details?id=${encodeURIComponent(android)}`);
}
