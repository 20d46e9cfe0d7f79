/*
 * Draws the entrance that is current in the room, in two separate parts: the animation of the
 * ride, and a card or bar with the name. Both read the same signal and stay away while the room is
 * clean. The animation drives the course, as its end or failure calls finish on the entrances; the
 * name only follows, and needs the current moment to be the ride.
 */
import { VipLevelTag } from '#features/people/badges';
import { lookupMessage } from '#l10n';
import { Animation } from '#ui/animation/Animation';
import { showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { UserLevelTag } from '#ui/tell/levelTags';
import type { Room } from '../room';
import type { Entrance } from './entrances';

/** What somebody rides on into the room. */
export function EntranceLayer({ room: { entrances, isClean } }: { room: Room }) {
  // Without an entrance every field is undefined, so the check for a ride covers that case too.
  const { uid, nickname, ride, content } = entrances.current.value ?? {};
  if (!ride || isClean.value) return null;
  // The first head and the name are always filled, if only with an empty text; the second head is
  // left out altogether when it has no image.
  const slots = {
    head1: { image: content?.head1 ?? '' },
    ...(content?.head2 && { head2: { image: content.head2 } }),
    name1: { text: content?.name1 ?? nickname ?? '' },
  };
  // The key gives each newcomer a fresh animation. A failed one must finish as well, or the
  // entrance would get no end from here.
  return (
    <Animation
      key={String(uid)}
      address={ride}
      loop={false}
      slots={slots}
      class="pointer-events-none absolute! inset-x-0 top-[24%] aspect-[375/240] w-full"
      onComplete={entrances.finish}
      onFailed={entrances.finish}
    />
  );
}

/** Who it is that comes in. It lies over older lines of the chat, so that it hides no face. */
export function EntranceName({ room: { entrances, moments, isClean } }: { room: Room }) {
  const entrance = entrances.current.value;
  if (!entrance || moments.current.value !== 'ride' || isClean.value) return null;
  return (
    <div key={String(entrance.uid)} class="pointer-events-none absolute inset-x-4 top-1 flex text-white">
      {entrance.banner ? <VipCard entrance={entrance} banner={entrance.banner} /> : <NameBar entrance={entrance} />}
    </div>
  );
}

/**
 * The banner and the dark gradient are positioned absolutely, so the avatar and the text need
 * their relative class to be painted above them.
 */
const VipCard = ({ entrance: { uid, nickname, vipLevel }, banner }: { entrance: Entrance; banner: string }) => (
  <div class="relative flex h-16 w-80 max-w-full animate-pop-in items-center gap-2 overflow-hidden rounded-card px-4 shadow-float">
    {/* What is drawn on it stands at its end, in either direction. */}
    <img src={banner} alt="" class="absolute inset-0 size-full object-cover rtl:-scale-x-100" />
    <span class="absolute inset-0 bg-linear-to-r from-black/40 rtl:bg-linear-to-l" />
    <AvatarImage uid={uid} size={40} class="relative rounded-full border border-white/60" />
    <span class="relative flex min-w-0 flex-col gap-0.5 text-xs">
      <span class="flex items-center gap-1.5 font-semibold text-sm">
        <span dir="auto" class="truncate">
          {nickname}
        </span>
        <VipLevelTag level={vipLevel} />
      </span>
      {lookupMessage('channel_msg_enter_room')}
    </span>
  </div>
);

/**
 * A colour that is missing leaves its variable unset, and the gradient falls back to violet or
 * pink. A VIP level goes before the ordinary level, which newcomers don't get: someone new without
 * a VIP level has only the mark for new people. That mark takes taps although the layer around it
 * lets them through.
 */
const NameBar = ({ entrance: { nickname, vipLevel, level, place, isNew, colours } }: { entrance: Entrance }) => (
  <p
    class="flex min-h-8.75 w-fit max-w-66 animate-pop-in items-center gap-1.5 rounded-full bg-linear-to-r from-[var(--level-from,var(--color-violet))] to-[var(--level-to,var(--color-pink))] px-3 font-semibold text-xs rtl:bg-linear-to-l"
    style={{ '--level-from': colours[0], '--level-to': colours[1] }}
  >
    {isNew && (
      <TapGuard
        label={lookupMessage('new_user_only_toast')}
        class="touch-target pointer-events-auto shrink-0"
        onTap={() => showLocalizedToast('new_user_only_toast')}
      >
        <Picture name="assets/im/ic_room_new.webp" class="size-4.5" />
      </TapGuard>
    )}
    {place ? <Picture name={`assets/channel/ic_channel_charm_list_dialog_item_rank_${place as 1 | 2 | 3}.webp`} class="size-6" /> : null}
    {vipLevel ? <VipLevelTag level={vipLevel} /> : !isNew && <UserLevelTag level={level} />}
    <span dir="auto" class="min-w-5 truncate">
      {nickname}
    </span>
    <span class="shrink-0">{lookupMessage('channel_msg_enter_room')}</span>
  </p>
);
