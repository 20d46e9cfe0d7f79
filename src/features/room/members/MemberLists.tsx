import { signal } from '@preact/signals';
import { useEffect, useState } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { mayAsVip, openVipHome, vipState } from '#features/profile/standing/vip';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { type ChannelMember, GetChannelOnlineMemberListFilter } from '#proto/channel/members_pb';
import { MicMode } from '#proto/core/enums_pb';
import { BadgeTabBar } from '#ui/BadgeTabBar';
import { BadgeTabPageView } from '#ui/BadgeTabPageView';
import { showSheet } from '#ui/overlay';
import { PullRefreshList } from '#ui/PullRefreshList';
import { createPagedList } from '#ui/pagedList';
import { Picture } from '#ui/pictures/Picture';
import { EmptyStateView } from '#ui/StatePlaceholder';
import { createTabController } from '#ui/tabs';
import type { Room } from '../room';
import { MemberRow } from './MemberRow';

/** The people in a room, all or its VIPs, page by page. */
function createMembers({ id: channelId }: Room, filter: GetChannelOnlineMemberListFilter) {
  const total = signal(0);
  const list = createPagedList<ChannelMember, Uint8Array>({
    keyOf: ({ uid }) => uid,
    async load(loadMore) {
      const page = await unaryCall(Channel.method.getChannelOnlineMemberList, { channelId, filter, loadMore }, { silent: true });
      total.value = page.totalCount;
      return { items: page.channelMemberList, next: page.loadMore.length ? page.loadMore : undefined };
    },
  });
  return { total, list };
}

interface Options {
  /** Leaves out who sits on a seat, whom one sees anyway. */
  listenersOnly?: boolean;
}

/** Who is in the room. */
export const openMemberLists = (room: Room, options: Options = {}): Promise<void> =>
  showSheet(() => <MemberLists room={room} {...options} />, { name: 'channel_online_members', inRoom: true, height: 560 });

function MemberLists({ room, listenersOnly = room.info.micMode.value === MicMode.ORDER_MODE }: { room: Room } & Options) {
  const [tabs] = useState(() => createTabController(1));
  const [vips] = useState(() => createMembers(room, GetChannelOnlineMemberListFilter.VIP_USER));
  const [online] = useState(() => createMembers(room, GetChannelOnlineMemberListFilter.ALL));
  // Its number stands on the tab, whichever is open.
  useEffect(() => void vips.list.refresh(), [vips]);
  const seated = new Set(listenersOnly ? room.seats.all.value.map(({ micUid }) => micUid) : []);
  const [vipTotal, total] = [vips.total.value, online.total.value];
  const empty = <EmptyStateView picture={<Picture name="assets/channel/vacancy_light.webp" class="size-22.5" />} />;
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
        ]}
      />
      <BadgeTabPageView
        controller={tabs}
        class="min-h-0 flex-1"
        pages={[vips, online].map(({ list }) => () => (
          <PullRefreshList list={list} empty={empty} class="h-full">
            {(member) => (seated.has(member.uid) ? null : <MemberRow room={room} member={member} />)}
          </PullRefreshList>
        ))}
      />
      <VipBanner />
    </div>
  );
}

/** Tells those who can't sit among the VIPs what they would have of it. */
function VipBanner() {
  if (!vipState.value.enabled || mayAsVip('vipSeat')) return null;
  return (
    <button
      type="button"
      class="pressable relative mx-4 mb-4 flex h-18 shrink-0 items-center gap-3 overflow-hidden rounded-card-small px-4 text-start text-white"
      onClick={() => openVipHome('online_member_dialog')}
    >
      <Picture name="assets/vip/channel_online_member_vip_bottom_banner.png" fit="cover" class="absolute inset-0 size-full" />
      <span class="relative line-clamp-2 flex-1 font-semibold text-xs">{lookupMessage('vip_channel_msg_vip_notice_desc')}</span>
      <span class="relative rounded-full bg-linear-to-r from-[#FFD96B] to-[#FFF0C5] px-4 py-1.5 font-semibold text-[#895A2E] text-xs">
        {lookupMessage('vip_gift_banner_btn_join')}
      </span>
    </button>
  );
}
