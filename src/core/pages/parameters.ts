/**
 * One kind of page parameter: how its value stands in a link. Code passes values as they are. A text that can't be
 * read gives nothing, so that the page falls back to its default.
 */
export interface ParameterKind<T = unknown> {
  fromLink(text: string): T | undefined;
  /** Without it a page opened with the value has no link, and is gone after a reload. */
  toLink?(value: T): string;
}

const decimal = /^[+-]?\d+$/;

export const text: ParameterKind<string> = { fromLink: (text) => text, toLink: String };

export const wholeNumber: ParameterKind<number> = {
  fromLink: (text) => (decimal.test(text) ? Number(text) : undefined),
  toLink: String,
};

export const id: ParameterKind<bigint> = {
  fromLink(text) {
    const read = decimal.test(text) ? BigInt(text.replace('+', '')) : undefined;
    return read !== undefined && read === BigInt.asIntN(64, read) ? read : undefined;
  },
  toLink: String,
};

export const flag: ParameterKind<boolean> = { fromLink: (text) => text === 'true', toLink: String };

/** A text that must stand neither in the address bar nor in the browser's history. */
export const secret: ParameterKind<string> = { fromLink: (text) => text };

/** Any object or function, which only code can pass. */
export const value = <T = unknown>(): ParameterKind<T> => ({ fromLink: () => undefined });

/** A parameter that travels in links as URL-safe Base64, because its text may hold any character. */
export const encoded = <T>(kind: ParameterKind<T>): ParameterKind<T> => ({
  fromLink: (text) => kind.fromLink(decodeRouteParam(text)),
  toLink: (value) => encodeRouteParam(kind.toLink?.(value) ?? String(value)),
});

export function encodeRouteParam(plain: string): string {
  const bytes = String.fromCharCode(...new TextEncoder().encode(plain));
  return btoa(bytes).replaceAll('+', '-').replaceAll('/', '_');
}

/** The plain text, or the text as it came where it isn't Base64 of a text. */
export function decodeRouteParam(encodedText: string): string {
  try {
    const bytes = atob(encodedText.replaceAll('-', '+').replaceAll('_', '/'));
    return new TextDecoder('utf-8', { fatal: true }).decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)));
  } catch {
    return encodedText;
  }
}
