let origin = globalThis.location?.origin ?? '';

/** An address of the service, which the page came from, for a plain request. */
export const serviceUrl = (path: string): string => origin + path;

export function setOrigin(address: string): void {
  origin = address;
}
