import type { ComponentChildren } from 'preact';
import type { Sender } from '#proto/channel/sender_pb';
import { ChannelAdminRole, Gender, MicMode } from '#proto/core/enums_pb';
import { ColoredNameText } from '#ui/ColoredNameText';
import { useLongPress } from '#ui/longPress';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { openUserCard } from '../card/openUserCard';
import type { Room } from '../room';

/** The tinted box around a line. */
export const MessageBubble = ({ class: className = 'p-2', children }: { class?: string; children: ComponentChildren }) => (
  <div class={`w-fit rounded-chip bg-black/10 ${className}`}>{children}</div>
);

interface PersonProps {
  room: Room;
  uid: bigint;
  gender?: Gender;
}

export const ringOf = (gender?: Gender) => (gender === Gender.FEMALE ? 'border-[#FF549A]' : 'border-link');

export function MessageAvatar({ room, uid, gender }: PersonProps) {
  const kind = room.info.micMode.value === MicMode.ORDER_MODE ? 'accompany' : 'user';
  return (
    <button type="button" class="pressable flex shrink-0" tabIndex={-1} aria-hidden onClick={() => void openUserCard(room, uid)}>
      <AvatarImage uid={uid} url={avatarUrl(kind, uid, '', { size: 'small' })} size={24} class={`rounded-full border ${ringOf(gender)}`} />
    </button>
  );
}

export const roleIcons: { readonly [Role in ChannelAdminRole]?: PictureName } = {
  [ChannelAdminRole.OWNER]: 'assets/channel/ico_room_homeowners.webp',
  [ChannelAdminRole.ADMIN]: 'assets/channel/ic_16_admin.webp',
  [ChannelAdminRole.SUPER_ADMIN]: 'assets/channel/ico_room_admin.webp',
};

interface PersonNameProps extends PersonProps {
  name: string;
  role?: ChannelAdminRole;
  colors?: readonly string[];
  class?: string;
}

/** A name in the chat: a tap shows who it is, a long press mentions them. */
export function PersonName({ room, uid, name, role, colors, class: className = 'text-2xs text-white/54' }: PersonNameProps) {
  const icon = role && roleIcons[role];
  const press = useLongPress(
    () => room.input.mention(uid, name),
    () => void openUserCard(room, uid),
  );
  return (
    <button type="button" class="pressable flex min-w-0 items-center gap-1" {...press}>
      {icon && <Picture name={icon} class="size-3 shrink-0" />}
      <ColoredNameText name={name.replace(/[\r\n]+/g, ' ')} colors={colors} class={className} />
    </button>
  );
}

interface MessageRowProps {
  room: Room;
  sender: Sender | undefined;
  role?: ChannelAdminRole;
  onLongPress?: () => void;
  children: ComponentChildren;
}

/** What a person sent: who it is, and below it the content. */
export function MessageRow({ room, sender, role, onLongPress, children }: MessageRowProps) {
  const uid = sender?.uid ?? 0n;
  return (
    <MessageBubble class="max-w-[72%] p-2">
      <div class="flex items-center gap-2">
        <MessageAvatar room={room} uid={uid} gender={sender?.gender} />
        <PersonName
          room={room}
          uid={uid}
          name={sender?.nickname ?? ''}
          role={role}
          colors={sender?.nicknameColorsSet?.darkNicknameColors}
        />
      </div>
      <div class="ms-8 mt-0.75" {...useLongPress(onLongPress)}>
        {children}
      </div>
    </MessageBubble>
  );
}
