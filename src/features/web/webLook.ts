import type { ParameterValues } from '#core/pages/links';

/** What the tabs above a half page take */
const TABS_HEIGHT = 47;

export type WebLook = { readonly as: 'page' } | { readonly as: 'centre' | 'half'; readonly height: number };

/** A web address itself tells whether its page comes as a page, as a dialog in the middle or as a sheet. */
export function readWebLook({ url }: ParameterValues): WebLook {
  // The service's own pages come without its address.
  const query = new URLSearchParams(/^[^?#]*\?([^#]*)/.exec(String(url))?.[1]);
  const height = Number.parseFloat(query.get('screenHeight') ?? '');
  const type = query.get('display_type');
  if (type === 'center') return { as: 'centre', height: height || 386 };
  const isHalf = query.has('showDialog') ? query.get('showDialog') !== '' : type === 'half';
  return isHalf ? { as: 'half', height: (height || 580) + (query.has('tabs') ? TABS_HEIGHT : 0) } : { as: 'page' };
}
