/**
 * What people share has an address without a "#": other apps ask for it, and get a picture and some words to show. The
 * service leads whoever opens it on to the page of the app.
 */
const pages = {
  room: 'channel_live?channel_id',
  post: 'ugcPost?postId',
  person: 'myHome?uid',
  group: 'group_info_page?groupId',
} as const;
export type SharedKind = keyof typeof pages;

/** "/s/group/5?invitation=7&by=100001": who gets it may come into a private group, and `by` whom it was shared. */
export function sharedPath(kind: SharedKind, id: bigint, { invitation, by }: { invitation?: bigint; by?: bigint } = {}): string {
  const more = Object.entries({ invitation, by }).flatMap(([name, value]) => (value === undefined ? [] : `${name}=${value}`));
  return `/s/${kind}/${id}${more.length ? `?${more.join('&')}` : ''}`;
}

/** What a browser keeps of a shared link until its reader signs up: this name, and who has shared what. */
export const TRACE = 'share_trace';
export const traceOf = ({ kind, by }: SharedPage): string =>
  btoa(JSON.stringify({ share_action: 'link', share_uid: `${by}`, channel_model: kind })).replace(/=+$/, '');

/** By whose link somebody has come; 0n when the text tells of nobody. */
export function sharerIn(trace: string): bigint {
  try {
    const { share_uid: uid } = JSON.parse(atob(trace)) as Record<string, unknown>;
    return BigInt(/^\d{1,18}$/.exec(String(uid))?.[0] ?? 0);
  } catch {
    return 0n;
  }
}

export interface SharedPage {
  kind: SharedKind;
  id: bigint;
  invitation: bigint;
  /** Who has shared it, if that is known */
  by?: bigint;
  /** "channel_live?channel_id=600378" */
  page: string;
}

/** What a shared address leads to; also one that names the app's page itself, "/#/channel_live?channel_id=600378". */
export function readSharedPath(path: string): SharedPage | undefined {
  const [, short, shortId, long, longId, invitation] =
    /^\/(?:s\/(\w+)\/(\d{1,18})|#\/(\w+\?\w+)=(\d{1,18}))(?:[?&]invitation=(\d{1,19}))?/.exec(path) ?? [];
  const entry = Object.entries(pages).find(([kind, page]) => kind === short || page === long);
  if (!entry) return undefined;
  const [kind, start] = entry;
  const id = shortId ?? longId!;
  const by = /[?&]by=(\d{1,18})/.exec(path)?.[1];
  const page = `${start}=${id}${invitation ? `&invitation=${invitation}` : ''}`;
  return { kind: kind as SharedKind, id: BigInt(id), invitation: BigInt(invitation ?? 0), ...(by && { by: BigInt(by) }), page };
}
