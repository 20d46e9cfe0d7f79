import { fromJsonString } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import { decodeRouteParam } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { type WebViewTabInfo, WebViewTabsInfoSchema } from '#proto/js_api/js_api_pb';

export interface WebTabs {
  tabs: readonly WebViewTabInfo[];
  selected: number;
}

/** The pages among which one can choose above a half page, if its address names any. */
export function readTabs(address: string): WebTabs | undefined {
  const query = new URL(address).searchParams;
  const packed = query.get('tabs');
  const selected = Number(query.get('selected') ?? Number.NaN);
  if (!packed || query.get('display_type') !== 'half') return undefined;
  try {
    const { tabs } = fromJsonString(WebViewTabsInfoSchema, decodeRouteParam(packed), { ignoreUnknownFields: true });
    const isWeb = ({ url }: WebViewTabInfo) => /^https?:/.test(new URL(url, serviceUrl('/')).href);
    return tabs[selected] && tabs.every(isWeb) ? { tabs, selected } : undefined;
  } catch (error) {
    logWarn('WebViewHalfPage', 'the tabs can’t be read', error);
    return undefined;
  }
}

/** The page of another tab, which looks as the first one does. */
export function tabAddress({ url }: Pick<WebViewTabInfo, 'url'>, first: string): string {
  const address = new URL(url, serviceUrl('/'));
  for (const [key, value] of new URL(first).searchParams) if (/^(display_|home_icon|tabs$)/.test(key)) address.searchParams.set(key, value);
  address.searchParams.set('open_from', 'tab_select');
  return address.href;
}
