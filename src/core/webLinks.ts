import { serviceUrl } from './rpc/serviceUrl';
import { readSharedPath } from './sharedLinks';

/** An address within a text */
export interface WebLink {
  address: string;
  shown: string;
}

const link = /\b(?:(?:https?|ombrel):\/\/|www\.)[^\s<>"'`]+/gi;
/** What ends a sentence doesn't belong to the address before it. */
const sentenceEnd = /[.,;:!?)\]}…]+$/;

/** Splits a text into plain pieces and the addresses in it. */
export function splitLinks(text: string): (string | WebLink)[] {
  const pieces: (string | WebLink)[] = [];
  let done = 0;
  for (const { 0: found, index } of text.matchAll(link)) {
    const shown = found.replace(sentenceEnd, '');
    const address = shown.startsWith('www.') ? `https://${shown}` : shown;
    if (!URL.canParse(address)) continue;
    if (index > done) pieces.push(text.slice(done, index));
    pieces.push({ address, shown });
    done = index + shown.length;
  }
  if (done < text.length) pieces.push(text.slice(done));
  return pieces;
}

/** Whether an address leads to a page of this app. */
export function isOwnLink(address: string): boolean {
  const { protocol, host } = new URL(address);
  const home = serviceUrl('');
  return protocol === 'ombrel:' || host === globalThis.location?.host || (URL.canParse(home) && host === new URL(home).host);
}

/** What the address bar says behind "#/" for the page that a copied address leads to; nothing when that is a website. */
export function ownPageOf(address: string): string | undefined {
  if (!URL.canParse(address) || !isOwnLink(address)) return undefined;
  const { protocol, pathname, search, hash } = new URL(address);
  if (!protocol.startsWith('http')) return undefined;
  const shared = readSharedPath(pathname + search);
  if (shared) return shared.page;
  const isApp = pathname === '/' && (!hash || hash.startsWith('#/'));
  return isApp ? hash.slice(2) || 'main' : undefined;
}
