/*
 * Draws a pill with the room's contribution total in compact form and, on a tap, loads the member
 * lists and opens them for that room. The total comes from a signal, so a new value redraws the
 * pill.
 */
import { formatCompactNumber } from '#ui/compactNumber';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';
import type { Room } from '../room';

/** What the room's guests have given this week. A tap shows who is here. */
export function ContributionFigure({ room }: { room: Room }) {
  const total = room.info.contribution.value;
  // Zero draws nothing at all, not a pill with 0.
  if (!total) return null;
  return (
    <TapGuard
      onTap={() => void import('../members/MemberLists').then(({ openMemberLists }) => openMemberLists(room))}
      class="touch-target relative me-auto flex h-6 w-fit max-w-22.5 items-center gap-1.25 rounded-card-small bg-linear-to-tr from-[#FFCD47] to-[#FF3888] px-1.75 font-bold text-white text-xs rtl:bg-linear-to-tl"
    >
      <Picture name="assets/channel/ico_roon_contribution.webp" class="size-4" />
      {formatCompactNumber(total)}
    </TapGuard>
  );
}
