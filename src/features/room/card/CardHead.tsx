/*
 * Decides which small buttons the viewer gets at the top of somebody else's card. Reporting is
 * offered on any card but one's own, writing while one doesn't follow the person, and managing
 * when the roles in the room allow it. Showing the card also has the relation checked, and the
 * writing button goes by the shared contact.
 */
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { currentUserId } from '#core/session';
import { openChatsInRoom, sessionIdOf, userPeer } from '#features/chat';
import { checkRelation, contactOf, isFollowing, Relation } from '#features/contacts';
import { lookupMessage } from '#l10n';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Room } from '../room';
import { openManageMenu } from './manageMenu';
import type { CardProps } from './UserCard';

/** Whether the person may do more with the other one than anybody can. */
function mayManage({ roles }: Room, uid: bigint): boolean {
  const target = roles.roleOf(uid);
  if (uid === currentUserId.value || !roles.isManager.value || target === ChannelAdminRole.OWNER) return false;
  // An owner may manage anybody left after the line above, a super administrator included. Other
  // managers may not touch a super administrator, so two of that rank can't manage each other.
  return roles.isOwner.value || target !== ChannelAdminRole.SUPER_ADMIN;
}

/** In the corners of the card: reporting, writing, and what managers may do. What opens takes the card's place. */
export function CardHead({ room, uid, profile, close }: CardProps) {
  // It stands before the early return, since hooks must run in the same order on each render. The
  // void keeps the promise from being taken for a cleanup function.
  useEffect(() => void checkRelation(uid, 'room_information'), [uid]);
  if (uid === currentUserId.value) return null;
  const nickname = profile?.userInfo?.nickname ?? '';
  const relation = contactOf(uid).value?.relation ?? Relation.RELATION_UNDEFINED;
  // Makes a press handler and opens nothing yet; when the press comes, the card closes first.
  const instead = (open: () => unknown) => () => {
    close();
    void open();
  };
  return (
    <div class="absolute inset-x-4 top-4 flex gap-4">
      <CompactIconButton label={lookupMessage('channel_user_info_report')} onPress={instead(() => openPage('myReport', { targetId: uid }))}>
        <Picture name="assets/channel/ic_36_room_report_icon.webp" class="size-6 text-white/80" />
      </CompactIconButton>
      <span class="flex-1" />
      {!isFollowing(relation) && (
        <CompactIconButton
          label={lookupMessage('message_sub_tab_title_message')}
          onPress={instead(() => openChatsInRoom(sessionIdOf(userPeer(uid))))}
        >
          <Picture name="assets/order/ico_other_chat.webp" class="size-6 text-white/80" />
        </CompactIconButton>
      )}
      {mayManage(room, uid) && (
        <CompactIconButton label={lookupMessage('my_setting')} onPress={instead(() => openManageMenu(room, uid, nickname))}>
          <Picture name="assets/channel/ico_room_nav_rmanagetheroom.webp" class="size-6" />
        </CompactIconButton>
      )}
    </div>
  );
}
