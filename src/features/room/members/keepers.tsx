/*
 * Holds two sheets for managing people: the administrators of a room, and those banned from its
 * chat. Both load a list through createPagedList, draw it with MemberRow and put a button on the
 * rows. Removing an administrator or lifting a ban asks first, then calls the server, and only
 * after success takes the person out of the local list, without loading it again.
 */
import { useState } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelAccompany } from '#proto/channel/enums_pb';
import type { ChannelMember } from '#proto/channel/members_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { createPagedList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showLocalizedToast, showRequestError, showSheet, showToast, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { leaveHostSeat } from '../card/manageMenu';
import type { Room } from '../room';
import { MemberRow } from './MemberRow';

/**
 * What the server says about companions comes apart from the people, so load joins the two into
 * this type.
 */
type Keeper = UserInfo & { isCompanion: boolean };

/** Who looks after the room: its owner, then super administrators, then administrators. */
export const openAdministrators = (room: Room): Promise<void> =>
  showSheet(() => <Administrators room={room} />, {
    name: 'channel_administrators',
    title: lookupMessage('channel_administrator'),
    inRoom: true,
    height: 560,
  });

function Administrators({ room }: { room: Room }) {
  const [list] = useState(() =>
    createPagedList<Keeper>({
      keyOf: ({ uid }) => uid,
      // Gives no next page, as the room's details hold all three groups in one answer.
      async load() {
        const details = await unaryCall(Channel.method.getChannelDetails, { channelId: room.id }, { silent: true });
        // This order is the order on the screen; nothing sorts the list later.
        const people = [...details.channelOwners, ...details.channelSuperAdmins, ...details.channelAdmins];
        // The map's keys are text, so the bigint uid has to be turned into a string to find its
        // entry.
        const isCompanion = ({ uid }: UserInfo) => details.channelAccompany[String(uid)] === ChannelAccompany.ACCOMPANY;
        return { items: people.map((person) => ({ ...person, isCompanion: isCompanion(person) })) };
      },
    }),
  );
  const { roleOf, isHead, ranksOver } = room.roles;

  async function remove({ uid, nickname }: Keeper) {
    const operation = { channelId: room.id, targetUid: uid, op: OperateAdminOp.REMOVE, role: ChannelAdminRole.NONE };
    // Read before the request, because the role may be gone by the time the toast must say which
    // one was taken.
    const wasSuper = roleOf(uid) === ChannelAdminRole.SUPER_ADMIN;
    const isRemoved = await showTwoButtonDialog({
      message: lookupMessage('remove_administrator_confirm_tip'),
      // The request runs inside the dialog, so whatever follows the dialog can rely on the removal
      // having been made.
      onConfirm: () => unaryCall(Channel.method.operateAdmin, operation),
    });
    if (!isRemoved) return;
    // Losing the role also means leaving the host seat. If that fails the error is shown, but the
    // person still goes from the list, since the role is already taken.
    await leaveHostSeat(room, uid).catch(showRequestError);
    list.items.value = list.items.value.filter((person) => person.uid !== uid);
    showToast(lookupMessage(wasSuper ? 'channel_msg_user_be_cancel_super_admin' : 'channel_msg_user_be_cancel_admin', { nickname }));
  }

  // The remove button needs both: the viewer is a head of the room and ranks over this very
  // person. Others see the list without buttons.
  return (
    <PullRefreshList
      list={list}
      header={isHead.value && <p class="px-4 pb-2 text-ink-quiet text-xs">{lookupMessage('room_managers_hint')}</p>}
      class="h-full"
    >
      {(person) => (
        <MemberRow room={room} member={person} isCompanion={person.isCompanion}>
          {isHead.value && ranksOver(person.uid) && (
            <CompactIconButton label={lookupMessage('control_remove')} onPress={() => remove(person)}>
              <Picture name="assets/channel/general_close.webp" class="size-5 text-ink-faint" />
            </CompactIconButton>
          )}
        </MemberRow>
      )}
    </PullRefreshList>
  );
}

/**
 * The limit for one request, not for the whole list: further people come with the next page.
 */
const MOST_BANNED = 100;

/** Who may not write in the room's chat. */
export const openBannedList = (room: Room): Promise<void> =>
  showSheet(() => <BannedList room={room} />, {
    name: 'channel_banned_list',
    label: 'channel_setting_banded_list',
    inRoom: true,
    height: 560,
  });

function BannedList({ room }: { room: Room }) {
  const [list] = useState(() =>
    createPagedList<ChannelMember, Uint8Array>({
      keyOf: ({ uid }) => uid,
      async load(loadMore) {
        // loadMore is the mark that the previous page gave back, and undefined for the first. The
        // 'blockReq' selection narrows the room's members to the banned ones.
        const request = { channelId: room.id, limit: MOST_BANNED, loadMore, selection: { case: 'blockReq', value: {} } } as const;
        const page = await unaryCall(Channel.method.getChannelMemberList, request, { silent: true });
        // An empty mark means that there are no more pages. It has to become undefined, as an
        // empty Uint8Array is still truthy.
        return { items: page.channelMemberList, next: page.loadMore.length ? page.loadMore : undefined };
      },
    }),
  );

  // Unlike with administrators, the request runs after the dialog has closed. If it fails, the
  // error goes to the button's catch, and the row stays, with no toast of success.
  async function permit({ uid, nickname: name }: ChannelMember) {
    const isSure = await showTwoButtonDialog({
      title: lookupMessage('channel_remove_banned_title'),
      message: lookupMessage('channel_remove_banned_content_notice', { name }),
      confirmLabel: lookupMessage('channel_banned_unban'),
    });
    if (!isSure) return;
    // The server takes a list of uids; here it always holds just the one.
    const operation = { case: 'permitUser' as const, value: { targetUidList: [uid] } };
    await unaryCall(Channel.method.operateSpeakingPermission, { channelId: room.id, operation });
    list.items.value = list.items.value.filter((person) => person.uid !== uid);
    showLocalizedToast('channel_banned_unban_toast');
  }

  return (
    <div class="flex h-full flex-col">
      <h2 class="shrink-0 px-4 pb-3 text-center font-bold text-base">
        {lookupMessage('channel_banned_list_title', { n: list.items.value.length })}
      </h2>
      <PullRefreshList
        list={list}
        class="min-h-0 flex-1"
        empty={<EmptyStateView picture="assets/default/empty_people.webp" text={lookupMessage('group_member_empty')} />}
      >
        {(person) => (
          <MemberRow room={room} member={person}>
            <CapsuleButton look="quiet" size="small" onPress={() => permit(person).catch(showRequestError)}>
              {lookupMessage('channel_banned_unban')}
            </CapsuleButton>
          </MemberRow>
        )}
      </PullRefreshList>
    </div>
  );
}
