import type { Scope } from '../scope';
import { type OpenOptions, type ParameterValues, parseLink, readOpenOptions } from './links';
import type { PageName, PageParameters } from './names';
import { createEntry, type OpenPage, openOnce, openPages, type PageLook, type StackEntry, topPage } from './stack';

/** What the view of a page gets. */
export interface PageProps<Name extends PageName = PageName> {
  readonly parameters: PageParameters<Name>;
  /** Ends when the page closes. */
  readonly scope: Scope;
  readonly page: OpenPage;
}

/** A page about to open. A guard may change what is asked for. */
export interface PageRequest {
  name: string;
  parameters: ParameterValues;
  /** The text that asked for the page, when a link did. */
  readonly link?: string;
  options: OpenOptions;
}

/**
 * Asked before a page opens. Nothing lets the request through, "drop" ends it, and a function takes it over: it runs
 * instead, and what it gives is the result of the navigation.
 */
export type Guard = (request: PageRequest) => GuardAnswer | Promise<GuardAnswer>;
type GuardAnswer = undefined | 'drop' | (() => unknown);

export interface PageDefinition {
  readonly guard?: Guard;
  readonly look: (request: PageRequest) => PageLook;
}

let definitionOf: (name: string) => PageDefinition;

/** Tells the pages' looks and guards, which only the app itself knows. */
export function setPageDefinitions(find: (name: string) => PageDefinition): void {
  definitionOf = find;
}

/** Opens a page and completes with its result when it closes. */
export function openPage<Name extends PageName>(
  name: Name,
  parameters: PageParameters<Name> = {},
  options: OpenOptions = {},
): Promise<unknown> {
  return openRequest({ name, parameters, options });
}

/** A website, or a page that the service keeps for the app: "/omcCommonality/cards/" */
const webAddress = /^(https?:\/\/|\/(?!\/))/;

/** Opens the page that a link names, as `openPage` does. An empty one leads nowhere. */
export function pushRouteLink(link: string): Promise<unknown> {
  if (!link) return Promise.resolve();
  if (webAddress.test(link)) return openPage('webview', { url: link });
  const { name, parameters } = parseLink(link);
  return openRequest({ name, parameters, link, options: readOpenOptions(parameters) });
}

/**
 * What "back" does: closes all above a position, the top alone as a rule, unless the top has a reason to stay. The last
 * page leads home instead.
 */
export async function goBack(position = openPages.peek().length - 2): Promise<void> {
  const top = openPages.peek().at(-1);
  if (!(await (top?.mayLeave?.() ?? true))) return;
  if (position < 0) void openPage('main');
  else openPages.peek()[position + 1]?.close();
}

export async function openRequest(request: PageRequest): Promise<unknown> {
  const answer = await definitionOf(request.name).guard?.(request);
  if (answer === 'drop') return undefined;
  if (answer) return answer();
  return openOnce(entryOf(request), [...keptPages(request.options), ...(request.options.beneath ?? []).map(entryOfLink)]);
}

function keptPages({ clearStack, replace }: OpenOptions): readonly StackEntry[] {
  const open = openPages.peek();
  if (clearStack) return [];
  return replace && topPage.value ? open.slice(0, open.indexOf(topPage.value)) : open;
}

const entryOfLink = (link: string) => entryOf({ ...parseLink(link), options: {} });

function entryOf(request: PageRequest): StackEntry {
  return createEntry(request.name, request.parameters, definitionOf(request.name).look(request));
}
