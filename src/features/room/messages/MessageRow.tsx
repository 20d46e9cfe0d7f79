import type { ComponentChildren } from 'preact';
import { userBadges, VipPicture } from '#features/people/badges';
import { bubbleSkin } from '#features/people/bubbleSkin';
import type { Sender } from '#proto/channel/sender_pb';
import { ChannelAdminRole, Gender, IdentifyStatus } from '#proto/core/enums_pb';
import type { Tag } from '#proto/core/tags/tag_pb';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';
import { avatarUrl, processImageUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import type { Room } from '../room';
import { personMark } from './gestures';

// The lines of a busy chat are drawn a hundred times a second. So they are plain elements, as few as will do.

interface MessageBubbleProps {
  class?: string;
  /** What the sender's bubbles look like, if they have chosen a look */
  skin?: DecorationInfo;
  /** Whom a tap anywhere on it shows */
  of?: { uid: bigint; name: string };
  children: ComponentChildren;
}

/** The tinted box around a line. */
export const MessageBubble = ({ class: className = 'p-2', skin, of, children }: MessageBubbleProps) => (
  <div class={`w-fit rounded-chip bg-black/25 ${className}`} style={bubbleSkin(skin)} {...(of && personMark(of.uid, of.name))}>
    {children}
  </div>
);

export const ringOf = (gender?: Gender) => (gender === Gender.FEMALE ? 'border-[#FF549A]' : 'border-link');

export const roleIcons: { readonly [Role in ChannelAdminRole]?: PictureName } = {
  [ChannelAdminRole.OWNER]: 'assets/channel/ico_room_homeowners.webp',
  [ChannelAdminRole.ADMIN]: 'assets/channel/ic_16_admin.webp',
  [ChannelAdminRole.SUPER_ADMIN]: 'assets/channel/ico_room_admin.webp',
};

export interface FaceProps {
  uid: bigint;
  gender?: Gender;
  kind: 'user' | 'accompany';
  /** A picture that lies around the face. */
  decoration?: string;
  class?: string;
}

/** The small face of somebody in the room. */
export const Face = ({ uid, gender, kind, decoration, class: className = '' }: FaceProps) => (
  <span class={`relative size-6 ${className}`}>
    <img
      src={avatarUrl(kind, uid, '')}
      alt=""
      draggable={false}
      decoding="async"
      class={`size-6 rounded-full bg-white/10 ${decoration ? '' : `border ${ringOf(gender)}`}`}
    />
    {decoration && <img src={processImageUrl(decoration, { width: 40 })} alt="" class="absolute -inset-[30%] size-[160%] max-w-none" />}
  </span>
);

const onOneLine = (name: string) => name.replace(/[\r\n]+/g, ' ');

/** A name within a line. */
export const PersonName = ({ uid, name }: { uid: bigint; name: string }) => (
  <button dir="auto" type="button" class="pressable min-w-0 truncate font-medium text-accent-bright text-xs" {...personMark(uid, name)}>
    {onOneLine(name)}
  </button>
);

interface SenderLineProps {
  room: Room;
  sender: Pick<Sender, 'uid' | 'nickname'> & Partial<Sender>;
  role?: ChannelAdminRole;
  class?: string;
}

function roleAndName({ nickname, nicknameColorsSet }: SenderLineProps['sender'], role?: ChannelAdminRole) {
  const icon = role && roleIcons[role];
  const colors = nicknameColorsSet?.darkNicknameColors;
  return (
    <>
      {icon && <Picture name={icon} class="size-3 shrink-0" />}
      {colors?.length ? (
        <ColoredNameText name={onOneLine(nickname)} colors={colors} class="max-w-24" />
      ) : (
        <span dir="auto" class="max-w-24 truncate">
          {onOneLine(nickname)}
        </span>
      )}
    </>
  );
}

/** Who says something, at the start of its line. */
export const SenderName = ({ sender, role }: Pick<SenderLineProps, 'sender' | 'role'>) => (
  <button
    type="button"
    class="pressable inline-flex max-w-full items-center gap-1 align-bottom text-2xs text-white/80"
    {...personMark(sender.uid, sender.nickname)}
  >
    {userBadges({ numerical: sender.numerical, medals: [] })}
    {roleAndName(sender, role)}
  </button>
);

/** The rank of a player whose record the service has checked */
const ProvenRank = ({ rank: { localizedName, icon } }: { rank: Tag }) => (
  <span class="flex h-3.5 shrink-0 items-center gap-0.5 rounded-full bg-golden ps-0.75 pe-1.5 font-bold text-[8px] text-deep">
    {icon && <NetworkImageView address={icon} class="size-3" />}
    {localizedName}
  </span>
);

/** Who wrote something: face, role, name and badges. */
export function SenderLine({ room, sender, role, class: className = 'text-2xs text-white/80' }: SenderLineProps) {
  const {
    uid,
    nickname,
    gender,
    numerical,
    userCharmInfo,
    premiumMedal,
    family,
    vipLevel,
    headImageUrl,
    medalListV2 = [],
    mlbbTag,
    mlbbRecord,
  } = sender;
  const kind = room.info.has('hire') ? 'accompany' : 'user';
  const isProven = room.info.kind.value === 'team' && mlbbRecord?.identifyStatus === IdentifyStatus.OCR_IDENTIFIED;
  const badges = userBadges({ numerical, charmLevel: userCharmInfo?.charmLevel, premiumMedal, family, vipLevel, medals: medalListV2 });
  if (vipLevel) badges.push(<VipPicture key="rank of a VIP" level={vipLevel} />);
  if (isProven && mlbbTag) badges.push(<ProvenRank key="rank in the game" rank={mlbbTag} />);
  return (
    <button type="button" class={`pressable flex max-w-full items-center gap-2 ${className}`} {...personMark(uid, nickname)}>
      <Face uid={uid} gender={gender} kind={kind} decoration={headImageUrl} class="shrink-0" />
      <span class="flex min-w-0 flex-wrap items-center gap-1">
        {roleAndName(sender, role)}
        {badges.slice(0, -2)}
        {/* These two stay together, so that none is left alone below the others. */}
        <span class="flex items-center gap-1 empty:hidden">{badges.slice(-2)}</span>
      </span>
    </button>
  );
}

interface MessageRowProps {
  room: Room;
  sender: SenderLineProps['sender'] | undefined;
  role?: ChannelAdminRole;
  children: ComponentChildren;
}

/** What a person sent: who it is, and below it the content. */
export const MessageRow = ({ room, sender, role, children }: MessageRowProps) => (
  <MessageBubble class="max-w-[72%] p-2" skin={sender?.chatBubble}>
    {sender && <SenderLine room={room} sender={sender} role={role} />}
    <div class="ms-8 mt-0.75">{children}</div>
  </MessageBubble>
);
