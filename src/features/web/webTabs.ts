/*
 * Reads the list of tabs out of a half page's address, and builds the address under which each of
 * them opens. What can't be read or isn't a web page leaves the sheet without tabs.
 */
import { fromJson } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import { decodeRouteParam } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { type WebViewTabInfo, WebViewTabsInfoSchema } from '#proto/js_api/js_api_pb';
import { readWebLook } from './webLook';

export interface WebTabs {
  tabs: readonly WebViewTabInfo[];
  selected: number;
}

/** The pages among which one can choose above a half page, if its address names any. */
export function readTabs(address: string): WebTabs | undefined {
  const query = new URL(address).searchParams;
  const packed = query.get('tabs');
  if (!packed || readWebLook({ url: address }).as !== 'half') return undefined;
  try {
    const told = JSON.parse(decodeRouteParam(packed));
    const { tabs } = fromJson(WebViewTabsInfoSchema, Array.isArray(told) ? { tabs: told } : told, { ignoreUnknownFields: true });
    // Without "selected" this is 0. With three tabs, "7" finds no tab and falls back to 0, as does
    // a word, which becomes NaN.
    const wanted = Number(query.get('selected'));
    const selected = tabs[wanted] ? wanted : 0;
    // Relative addresses count as the service's own; one tab with another scheme refuses the whole
    // list.
    const isWeb = ({ url }: WebViewTabInfo) => /^https?:/.test(new URL(url, serviceUrl('/')).href);
    return tabs[selected] && tabs.every(isWeb) ? { tabs, selected } : undefined;
  } catch (error) {
    logWarn('WebViewHalfPage', 'the tabs can’t be read', error);
    return undefined;
  }
}

/** The page of a tab, which looks as the address says that opened all of them. */
export function tabAddress({ url }: Pick<WebViewTabInfo, 'url'>, opened: string, from?: string): string {
  const address = new URL(url, serviceUrl('/'));
  // These replace what the tab's address says itself.
  for (const [key, value] of new URL(opened).searchParams)
    if (/^(showDialog|display_|home_icon|(open_)?from)/.test(key)) address.searchParams.set(key, value);
  if (from) address.searchParams.set('open_from', from);
  return address.href;
}
