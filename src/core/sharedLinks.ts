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

/** "/s/group/5?invitation=7": who gets it may come into a private group. */
export const sharedPath = (kind: SharedKind, id: bigint, invitation?: bigint): string =>
  `/s/${kind}/${id}${invitation === undefined ? '' : `?invitation=${invitation}`}`;

export interface SharedPage {
  kind: SharedKind;
  id: bigint;
  invitation: bigint;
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
  const page = `${start}=${id}${invitation ? `&invitation=${invitation}` : ''}`;
  return { kind: kind as SharedKind, id: BigInt(id), invitation: BigInt(invitation ?? 0), page };
}
