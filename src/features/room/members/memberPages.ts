/*
 * Turns two RPC answers of different shape into the same pair: a signal with the total and a paged
 * list keyed by uid. createPages does the shared work, and createMembers and createGuests each
 * give it a loader that takes the cursor of the page before and returns items, total and the next
 * cursor. The total is written as each page arrives, so it follows the latest answer.
 */
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { Channel } from '#proto/channel/channel_pb';
import type { GetChannelOnlineMemberListFilter } from '#proto/channel/members_pb';
import { createPagedList } from '#ui/lists/pagedList';
import type { Room } from '../room';
import type { Person } from './MemberRow';

type ListedPerson = Person & { hasOrder?: boolean };
type MemberPage = { items: readonly ListedPerson[]; total: number; loadMore: Uint8Array };

function createPages(load: (loadMore?: Uint8Array) => Promise<MemberPage>) {
  const total = signal(0);
  const list = createPagedList<ListedPerson, Uint8Array>({
    keyOf: ({ uid }) => uid,
    async load(cursor) {
      const page = await load(cursor);
      total.value = page.total;
      // An empty Uint8Array is still truthy, so its length is tested; length 0 becomes undefined,
      // meaning no next page.
      return { items: page.items, next: page.loadMore.length ? page.loadMore : undefined };
    },
  });
  return { total, list };
}

/** The people in a room, all or its VIPs. */
export const createMembers = ({ id: channelId }: Room, filter: GetChannelOnlineMemberListFilter) =>
  createPages(async (cursor) => {
    const request = { channelId, filter, loadMore: cursor };
    const page = await unaryCall(Channel.method.getChannelOnlineMemberList, request, { silent: true });
    return { items: page.channelMemberList, total: page.totalCount, loadMore: page.loadMore };
  });

/** Those in an order room whom companions can play for; only its managers may know. */
export const createGuests = ({ id: channelId }: Room) =>
  createPages(async (cursor) => {
    // Both calls run at once, and if either fails the whole page fails.
    const [{ members, loadMore }, { count }] = await Promise.all([
      unaryCall(Channel.method.getChannelNonAccompanyMember, { channelId, loadMore: cursor }, { silent: true }),
      unaryCall(Channel.method.getChannelNonAccompanyMemberCount, { channelId }, { silent: true }),
    ]);
    const items = members.map((member) => ({ ...member, decorationList: member.decorations?.decorationList }));
    return { items, total: count, loadMore };
  });
