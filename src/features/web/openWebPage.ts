import { encodeRouteParam, openPage, pushRouteLink } from '#core/pages';
import { serviceUrl } from '#core/rpc/serviceUrl';
import { openOutside } from '#platform/openOutside';

export interface WebPageOptions {
  /** Comes as a sheet over what the person was doing. */
  halfScreen?: boolean;
  /** With `halfScreen`: has a title and a way to close it. */
  showHead?: boolean;
  showCorner?: boolean;
  /** With `halfScreen`: as a dialog in the middle. */
  centered?: boolean;
  /** With `halfScreen`: pages among which one can choose above it, and which of them this one is. */
  tabs?: readonly { name: string; url: string }[];
  selected?: number;
}

/** Shows a web address inside the app, and completes when it is closed. An address with "launch=1" opens outside. */
export async function openWebPage(url: string, options: WebPageOptions = {}): Promise<unknown> {
  const { halfScreen, showHead = true, showCorner = false, centered, tabs, selected = 0 } = options;
  const address = new URL(url, serviceUrl('/'));
  const query = address.searchParams;
  if (query.get('launch') === '1') return void openOutside(address.href);
  if (halfScreen) {
    query.set('display_type', centered ? 'center' : 'half');
    const defaults = { display_head: `${showHead}`, display_corner: `${showCorner}`, home_icon_type: 'normal' };
    for (const [key, value] of Object.entries(defaults)) if (!query.has(key)) query.set(key, value);
    if (tabs) {
      query.set('tabs', encodeRouteParam(JSON.stringify({ tabs })));
      query.set('selected', `${selected}`);
    }
  }
  return openPage('webview', { url: address.href }, { transition: 'fadeIn' });
}

/** Opens what a web page links to: a page of the app ("ombrel://…") or another web page. Anything else is refused. */
export async function openLink(link: string): Promise<unknown> {
  if (link.startsWith('ombrel://')) return pushRouteLink(link);
  if (/^https?:\/\//.test(link)) return openWebPage(link);
  throw new Error('neither a page of the app nor a web address');
}
