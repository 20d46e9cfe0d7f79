import { logInfo } from '../log';
import { linkParametersOf } from './names';
import type { ParameterKind } from './parameters';

export type ParameterValues = Readonly<Record<string, unknown>>;

export interface ParsedLink {
  /** The text before "://", empty for a link inside the app. */
  readonly scheme: string;
  readonly name: string;
  readonly parameters: ParameterValues;
}

function kindOf(name: string, key: string): ParameterKind | undefined {
  const kinds = linkParametersOf(name);
  return Object.hasOwn(kinds, key) ? kinds[key] : undefined;
}

/** Reads `scheme://name?key=value&…`, as servers and other apps write it: nothing in it is percent-encoded. */
export function parseLink(link: string): ParsedLink {
  const parsed = readLink(link, (raw) => raw);
  logInfo('router_manager', `parse route: ${parsed.scheme}://${parsed.name}`);
  return parsed;
}

function readLink(link: string, decode: (raw: string) => string): ParsedLink {
  const [target = ''] = link.split('?', 1);
  const query = link.slice(target.length + 1);
  const [, scheme = '', name = ''] = /^(?:(.*?):\/\/\/?)?(.*)$/s.exec(target) ?? [];
  const parameters: Record<string, unknown> = {};
  for (const piece of query.split('&').map((part) => part.trim())) {
    const equals = piece.indexOf('=');
    if (!piece || equals === 0) continue;
    // "key=" says nothing about the key: the page falls back to its default.
    const key = equals < 0 || equals === piece.length - 1 ? piece : piece.slice(0, equals);
    const raw = decode(piece.slice(key.length + 1));
    const kind = kindOf(name, key);
    parameters[key] = kind ? kind.fromLink(raw) : raw;
  }
  return { scheme, name, parameters };
}

/** A link, or the address of a web page, that says more: `withQuery(link, 'from=7')` */
export const withQuery = (link: string, ...more: readonly string[]): string =>
  more.length ? `${link}${link.includes('?') ? '&' : '?'}${more.join('&')}` : link;

/** What stands in the address bar for a page, or nothing when one of its parameters can't stand there. */
export function buildAddress(name: string, parameters: ParameterValues): string | undefined {
  const pairs: string[] = [];
  for (const [key, value] of Object.entries(parameters)) {
    if (value === undefined || key.startsWith(controlPrefix)) continue;
    const kind = kindOf(name, key);
    const raw = kind ? kind.toLink?.(value) : String(value);
    if (raw === undefined) return undefined;
    pairs.push(`${key}=${encodeURIComponent(raw)}`);
  }
  return pairs.length ? `${name}?${pairs.join('&')}` : name;
}

export function parseAddress(address: string): ParsedLink {
  return readLink(address, (raw) => {
    try {
      return decodeURIComponent(raw);
    } catch {
      return raw;
    }
  });
}

/** Keys with which a link steers how its page opens. */
const controlPrefix = '__omrouter_';

const transitions = ['material', 'cupertino', 'fadeIn', 'leftToRight', 'topToBottom', 'rightToLeft', 'bottomToTop', 'none'] as const;
export type Transition = (typeof transitions)[number];

export interface OpenOptions {
  /** How the page comes in: as "cupertino", from the far side of the reading direction, when nothing is said. */
  readonly transition?: Transition;
  /** Takes the place of the page on top. */
  readonly replace?: boolean;
  /** Closes all other pages first. */
  readonly clearStack?: boolean;
  /** Links of pages that lie beneath the new one, so that going back leads through them. */
  readonly beneath?: readonly string[];
}

export function readOpenOptions(parameters: ParameterValues): OpenOptions {
  const read = (key: string) => parameters[controlPrefix + key];
  const beneath = /^\[(.+)\]$/s.exec(String(read('skip') ?? ''))?.[1];
  return {
    transition: transitions.find((name) => name === read('transition_type')),
    replace: read('replace') === 'true',
    clearStack: read('clear_stack') === 'true',
    beneath: beneath?.split(',').map((link) => link.trim()),
  };
}
