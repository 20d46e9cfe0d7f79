import { memo } from 'preact/compat';
import { SpeakingRings } from '#features/room-media/SpeakingRings';
import { lookupMessage } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import { ChannelAdminRole, Gender } from '#proto/core/enums_pb';
import { ColoredNameText } from '#ui/ColoredNameText';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { SeatEmoji } from '../emojis/SeatEmoji';
import type { Room } from '../room';
import { onSeatTap } from './seatMenu';

/** In pixels. Without a width the seat is as wide as its column. */
export interface TileSize {
  width?: number;
  height: number;
  avatar: number;
}

interface SeatTileProps {
  room: Room;
  seat: MicSpace;
  /** Its place among the seats, from 0: what people call the seat by. */
  position: number;
  size: TileSize;
}

/** One seat: who sits there, or that it is free. A seat that didn't change isn't drawn again. */
export const SeatTile = memo(({ room, seat, position, size }: SeatTileProps) => {
  const { width, height, avatar } = size;
  const number = position === 0 ? lookupMessage('am_fix_translation_67') : String(position);
  const isTaken = seat.micUid > 0n;
  return (
    <button
      type="button"
      data-seat={seat.micId}
      aria-label={isTaken ? undefined : `${number}, ${lookupMessage(seat.micStatus === MicStatus.LOCK ? 'unlock_mic' : 'hold_mic')}`}
      class="pressable flex min-w-0 flex-col items-center justify-center gap-1.5 overflow-hidden"
      style={{ width, height }}
      onClick={() => void onSeatTap(room, seat)}
    >
      <span class="relative shrink-0" style={{ width: avatar, height: avatar }}>
        {isTaken ? <SeatAvatar room={room} seat={seat} /> : <FreeSeat seat={seat} />}
        {seat.micStatus === MicStatus.MUTE && (
          <Picture name="assets/channel/ico_room_offthemic.webp" class="absolute inset-e-0 bottom-0 size-4.5" />
        )}
        {isTaken && <SeatEmoji room={room} uid={seat.micUid} avatar={avatar} />}
      </span>
      {isTaken ? <SeatName room={room} seat={seat} /> : <span class="text-2xs">{number}</span>}
    </button>
  );
});

function SeatAvatar({ room, seat: { micUid, userInfo } }: { room: Room; seat: MicSpace }) {
  const isFemale = userInfo?.gender === Gender.FEMALE;
  return (
    <>
      <SpeakingRings key={micUid} level={room.sound.levelOf(micUid)} class={isFemale ? 'text-pink' : 'text-link'} />
      <img
        src={`/avatar/user/${micUid}?nouse=${userInfo?.avatarObjectKey || 'null'}`}
        alt=""
        draggable={false}
        class={`relative size-full rounded-full border-[1.5px] object-cover ${isFemale ? 'border-pink' : 'border-link'}`}
      />
    </>
  );
}

const FreeSeat = ({ seat }: { seat: MicSpace }) => (
  <span class="grid size-full place-items-center rounded-full bg-white/10">
    <Picture
      name={seat.micStatus === MicStatus.LOCK ? 'assets/channel/ico_room_location_lock_v2.png' : 'assets/channel/ic_28_mic_add_new_v2.png'}
      class="size-1/2 opacity-60"
    />
  </span>
);

const roleIcons: { readonly [Role in ChannelAdminRole]?: PictureName } = {
  [ChannelAdminRole.OWNER]: 'assets/channel/ico_room_homeowners.webp',
  [ChannelAdminRole.ADMIN]: 'assets/channel/ic_16_admin.webp',
  [ChannelAdminRole.SUPER_ADMIN]: 'assets/channel/ico_room_admin.webp',
};

function SeatName({ room, seat: { micUid, userInfo } }: { room: Room; seat: MicSpace }) {
  const icon = roleIcons[room.roles.roleOf(micUid)];
  return (
    <span class="flex max-w-full items-center gap-0.5 px-1 text-2xs leading-3">
      {icon && <Picture name={icon} class="size-3 shrink-0" />}
      <ColoredNameText name={userInfo?.nickname ?? ''} colors={userInfo?.nicknameColorsSet?.darkNicknameColors} />
    </span>
  );
}
