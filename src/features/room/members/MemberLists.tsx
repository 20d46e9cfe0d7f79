/*
 * Shows the people in a room on tabs: VIPs, everybody online and, for managers of a room with
 * 'hire', guests. Each tab pairs a paged list with a total, both made once when the sheet opens,
 * and the totals feed the labels. All lists share one way of drawing a row, with the button to
 * invite to a seat beside it. A banner for VIP membership stands below them.
 */
import { useEffect, useState } from 'preact/hooks';
import { mayAsVip, openVipHome, vipState } from '#features/people/vip';
import { lookupMessage } from '#l10n';
import { GetChannelOnlineMemberListFilter } from '#proto/channel/members_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showSheet } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { createTabController } from '#ui/pages/tabs';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { InviteToSeat } from '../seats/managing/InviteToSeat';
import { MemberRow } from './MemberRow';
import { createGuests, createMembers } from './memberPages';

/** Who is in the room. */
export const openMemberLists = (room: Room): Promise<void> =>
  showSheet(() => <MemberLists room={room} />, {
    label: 'channel_online_title',
    name: 'channel_online_members',
    inRoom: true,
    height: 560,
  });

function MemberLists({ room }: { room: Room }) {
  const isOrderRoom = room.info.has('hire');
  const [tabs] = useState(() => createTabController(1));
  // Kept in state so that a new render, such as after a seat change, doesn't throw away the loaded
  // pages.
  const [vips] = useState(() => createMembers(room, GetChannelOnlineMemberListFilter.VIP_USER));
  const [online] = useState(() => createMembers(room, GetChannelOnlineMemberListFilter.ALL));
  // Decided once, on opening. Somebody who becomes a manager meanwhile sees the guests only after
  // opening the sheet again, since the number of tabs stays fixed while it is open.
  const [guests] = useState(() => (isOrderRoom && room.roles.isManager.peek() ? createGuests(room) : undefined));
  // The order must match that of the tabs below, as labels and pages are paired by position.
  const lists = guests ? [vips, online, guests] : [vips, online];
  // Their numbers stand on the tabs, whichever is open.
  useEffect(() => {
    void vips.list.refresh();
    void guests?.list.refresh();
  }, [vips, guests]);
  // Follows the seats live, so in a room with 'hire' somebody who sits down vanishes from the
  // first two lists. Rows are only left out while drawing, and the totals on the tabs still count
  // them. Elsewhere the set is empty and hides nobody; the guests are never filtered.
  const seated = new Set(isOrderRoom ? room.seats.all.value.map(({ micUid }) => micUid) : []);
  // While a total is 0, as before the first answer, the label without a number is used.
  const [vipTotal, total] = [vips.total.value, online.total.value];
  const empty = <EmptyStateView picture="assets/channel/vacancy_light.webp" />;
  return (
    <div class="flex h-full flex-col">
      <BadgeTabBar
        controller={tabs}
        class="self-center"
        tabs={[
          {
            label: vipTotal
              ? lookupMessage('channel_vip_list_title_number', { number: vipTotal })
              : lookupMessage('channel_vip_list_empty_title'),
          },
          {
            label: total
              ? lookupMessage('channel_online_list_title_number', { number: total })
              : lookupMessage('channel_online_list_empty_title'),
          },
          ...(guests ? [{ label: `${lookupMessage('ladder_channel_guest')} (${guests.total.value})` }] : []),
        ]}
      />
      <BadgeTabPageView
        controller={tabs}
        class="min-h-0 flex-1"
        pages={lists.map(({ list }) => () => (
          <PullRefreshList list={list} empty={empty} class="h-full">
            {(member) =>
              list !== guests?.list && seated.has(member.uid) ? null : (
                <MemberRow room={room} member={member}>
                  <InviteToSeat room={room} uid={member.uid} nickname={member.nickname} />
                  {member.hasOrder && (
                    <Picture
                      name="assets/ladder_players/ic_sk_list_order.webp"
                      label={lookupMessage('ladder_center_order_title')}
                      class="size-5 text-accent"
                    />
                  )}
                </MemberRow>
              )
            }
          </PullRefreshList>
        ))}
      />
      <VipBanner />
    </div>
  );
}

/** Tells those who can't sit among the VIPs what they would have of it. */
function VipBanner() {
  // Nothing is drawn where VIP is switched off, nor for those who already have the right to the
  // 'vipSeat'.
  if (!vipState.value.enabled || mayAsVip('vipSeat')) return null;
  return (
    <button
      type="button"
      class="pressable relative mx-4 mb-4 flex h-18 shrink-0 items-center gap-3 overflow-hidden rounded-card-small px-4 text-start text-white"
      onClick={() => openVipHome('online_member_dialog')}
    >
      <Picture name="assets/vip/channel_online_member_vip_bottom_banner.png" fit="cover" class="absolute inset-0 size-full" />
      <span class="relative line-clamp-2 flex-1 font-semibold text-xs">{lookupMessage('vip_channel_msg_vip_notice_desc')}</span>
      <span class="relative rounded-full bg-golden px-4 py-1.5 font-semibold text-on-gold text-xs">{lookupMessage('join_group')}</span>
    </button>
  );
}
