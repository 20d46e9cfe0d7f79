import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../../room';

interface CoupleLayerProps {
  room: Room;
  uid: bigint;
  /** Who sits on the neighbouring seats of the same row. */
  before: bigint;
  after: bigint;
  /** Edge length of the face, and the free space on each side of it. */
  avatar: number;
  gap: number;
}

/** Half a line towards the partner on the next seat, and hearts between the two; or the partner's face, when they sit elsewhere. */
export function CoupleLayer({ room: { couples, seats }, uid, before, after, avatar, gap }: CoupleLayerProps) {
  const line = couples.lineOf(uid);
  const partner = line && (line.uid === uid ? line.coupleUid : line.uid);
  const place = { width: gap, height: gap, top: (avatar - gap) / 2 + 8 };
  if (line && partner === before)
    return <NetworkImageView address={line.rightHeartLineUrl} class="pointer-events-none absolute! inset-s-0" style={place} />;
  if (line && partner === after)
    return <NetworkImageView address={line.leftHeartLineUrl} class="pointer-events-none absolute! inset-e-0" style={place} />;
  if (after && seats.isCouple(uid, after)) return <CoupleFilm avatar={avatar} />;
  const mark = couples.markOf(uid);
  if (!mark?.coupleUid) return null;
  return (
    <span class="pointer-events-none absolute inset-e-1.5 top-1 size-10">
      <AvatarImage uid={mark.coupleUid} size={28} class="absolute! inset-e-1.75 bottom-1.75 rounded-full" />
      <NetworkImageView address={mark.cpMarkUrl} fit="contain" class="absolute! inset-0" />
    </span>
  );
}

/** It rises between the two for as long as they sit there. */
const CoupleFilm = ({ avatar }: { avatar: number }) => (
  <Picture
    name="assets/lottie/home/channel_cp_seat_anim_0/video.mp4"
    class="pointer-events-none absolute! -inset-e-5 z-1 size-10"
    style={{ top: avatar / 2 - 12 }}
  />
);
