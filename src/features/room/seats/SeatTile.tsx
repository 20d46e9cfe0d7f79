import { memo } from 'preact/compat';
import { currentUserId } from '#core/session';
import { Picture } from '#ui/pictures/Picture';
import { ColoredNameText } from '#ui/tell/ColoredNameText';
import { formatCharm } from '#ui/tell/compactNumber';
import { roleIcons } from '../messages/MessageRow';
import { CharmTag } from './marks/CharmTag';
import { CoupleLayer } from './marks/CoupleLayer';
import { HostSign } from './marks/HostSign';
import { SeatFollowMark } from './marks/SeatFollowMark';
import { SeatAvatar } from './SeatAvatar';
import { SeatButton, type SeatProps, seatName } from './SeatButton';

/** In pixels. Without a width the seat is as wide as its column. */
export interface TileSize {
  width?: number;
  height: number;
  avatar: number;
  /** Free space on each side of the face. */
  gap: number;
}

interface SeatTileProps extends SeatProps {
  size: TileSize;
  /** Who sits beside, in the same row: 0 for nobody. */
  before?: bigint;
  after?: bigint;
}

/** One seat: who sits there, or that it is free. A seat that didn't change isn't drawn again. */
export const SeatTile = memo(({ room, seat, position, size, before = 0n, after = 0n }: SeatTileProps) => {
  const { width, height, avatar, gap } = size;
  const isLobby = room.info.kind.value === 'openStage';
  return (
    <div class="relative flex min-w-0 flex-col items-center gap-1" style={{ width, height }}>
      <SeatButton room={room} seat={seat} position={position} class="flex max-w-full flex-col items-center gap-1 pt-2">
        <SeatAvatar room={room} seat={seat} size={avatar} />
        {seat.micUid ? (
          <SeatLabel room={room} seat={seat} place={isLobby ? seatName(position) : ''} />
        ) : (
          <span class="text-2xs">{seatName(position)}</span>
        )}
      </SeatButton>
      {seat.micUid > 0n && seat.micUid !== currentUserId.value && <SeatFollowMark key={seat.micUid} uid={seat.micUid} top={avatar - 6} />}
      {seat.micUid > 0n && <CoupleLayer room={room} uid={seat.micUid} before={before} after={after} avatar={avatar} gap={gap} />}
      {seat.micUid > 0n && <SeatPoints room={room} seat={seat} position={position} />}
    </div>
  );
});

const teamMarks = {
  left: 'assets/channel/in_channel_pk_mic_charm_ic_blue.webp',
  right: 'assets/channel/in_channel_pk_mic_charm_ic_red.webp',
} as const;

/** What the person was given: for their team during a PK, else since they sat down. */
function SeatPoints({ room, seat, position }: SeatProps) {
  const side = room.pk.running.value && room.pk.sideAt(position);
  if (!side) return <CharmTag room={room} uid={seat.micUid} />;
  return (
    <span class="rounded-full bg-gradient-party p-px">
      <span class="flex min-h-4 items-center gap-px rounded-full bg-[#262033] px-1 text-2xs text-white">
        <Picture name={teamMarks[side]} class="size-2.5" />
        <span class="max-w-15.25 truncate">{formatCharm(seat.pkScore)}</span>
      </span>
    </span>
  );
}

interface SeatLabelProps extends Pick<SeatProps, 'room' | 'seat'> {
  /** What the seat is called, for whoever has no role in the room */
  place?: string;
}

/** The name of who sits there, and what they are in the room. */
export function SeatLabel({ room, seat: { micUid, userInfo }, place }: SeatLabelProps) {
  const icon = roleIcons[room.roles.roleOf(micUid)];
  return (
    <span class="relative -my-0.5 flex max-w-full items-center gap-0.5 px-1 text-2xs text-shadow-sm">
      {icon ? <Picture name={icon} class="size-3 shrink-0" /> : place && <span class="shrink-0 text-white/70">{place}</span>}
      <HostSign room={room} user={userInfo} />
      <ColoredNameText name={userInfo?.nickname ?? ''} colors={userInfo?.nicknameColorsSet?.darkNicknameColors} />
    </span>
  );
}
