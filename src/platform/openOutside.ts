const schemes = ['https:', 'http:', 'mailto:', 'tel:', 'sms:'];

/** Hands an address to the browser or to another app. False when it is none that may leave the app. */
export function openOutside(address: string): boolean {
  if (!URL.canParse(address) || !schemes.includes(new URL(address).protocol)) return false;
  window.open(address, '_blank', 'noopener');
  return true;
}
