/*
 * Draws the room's hourly rank and its contribution total in one small place. Usually both lie
 * side by side in a strip twice as wide as its window, and a timer flips one signal that slides
 * the strip. A room with 'hire' shows them without sliding, the rank for managers alone. A tap on
 * a figure opens the rankings dialog at the matching tab.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { formatCompactNumber } from '#ui/tell/compactNumber';
import type { Room } from '../room';

/**
 * Includes the slide: of these 5 seconds 1 goes to the movement, which leaves about 4 for reading.
 */
const TURN_MS = 5_000;
/** Further behind, the place itself says little. */
const LAST_TOLD = 50;

/**
 * The tab goes in by name because the Tab values come with the module, which is loaded at the tap.
 */
const openRankings = (room: Room, tab: 'hour' | 'contribution') => async () => {
  const { openRankingsDialog, Tab } = await import('../rankings/Rankings');
  void openRankingsDialog(room, Tab[tab]);
};

/** How the room stands among others, and what its guests have given this week, in turn; `brief` beside two hosts. */
export function RoomFigures({ room, brief }: { room: Room; brief: boolean }) {
  const isSecond = useSignal(false);
  // Stands above the early returns because hooks must run in the same order on each render. The
  // timer starts once and is cleared when the component goes.
  useEffect(() => {
    const timer = setInterval(() => {
      isSecond.value = !isSecond.value;
    }, TURN_MS);
    return () => clearInterval(timer);
  }, []);
  // The empty span keeps the automatic margin that pushes what follows towards the end of the row.
  if (room.isClean.value) return <span class="me-auto" />;
  if (room.info.has('hire'))
    return (
      <div class="me-auto flex items-center gap-1.5">
        <ContributionFigure room={room} />
        {room.roles.isManager.value && <OwnRank room={room} />}
      </div>
    );
  return (
    <div class={`@container me-auto min-w-0 overflow-x-clip ${brief ? 'w-20' : 'w-36 @max-[375px]:w-32'}`}>
      {/* Slid by the browser alone: in a full room every step of the page's own would cost a frame. */}
      <div class={`flex transition-transform duration-1000 ease-in-out ${isSecond.value ? '-translate-x-full rtl:translate-x-full' : ''}`}>
        <div class="w-full shrink-0" inert={isSecond.value}>
          <HourFigure room={room} brief={brief} />
        </div>
        <div class="w-full shrink-0" inert={!isSecond.value}>
          <ContributionFigure room={room} />
        </div>
      </div>
    </div>
  );
}

const pill = 'touch-target flex h-6 w-fit max-w-full items-center gap-1.25 rounded-card-small px-1.75 font-bold text-white';

/** For those who look after the room: its place among all */
function OwnRank({ room }: { room: Room }) {
  const rank = room.hourRank.rank.value;
  // A rank of 0 draws nothing. Below, 99 is shown as it is and 100 as 99+, while the label keeps
  // the exact number.
  if (!rank) return null;
  return (
    <TapGuard
      label={`${lookupMessage('channel_hourly_ranking_no')} ${rank}`}
      onTap={openRankings(room, 'hour')}
      class={`${pill} bg-white/30 text-2xs`}
    >
      <Picture name="assets/ladder_players/ico_room_boss_rank.webp" class="size-5" />
      <bdi>{rank < 100 ? rank : '99+'}</bdi>
    </TapGuard>
  );
}

function HourFigure({ room, brief }: { room: Room; brief: boolean }) {
  const place = room.hourRank.rank.value;
  // Place 50 is shown as 50, and 51 as 50+. A place of 0 also becomes 50+, so this figure never
  // stays empty.
  const rank = place > 0 && place <= LAST_TOLD ? place : `${LAST_TOLD}+`;
  const title = lookupMessage('channel_hourly_ranking_no');
  return (
    <TapGuard label={`${title} ${rank}`} onTap={openRankings(room, 'hour')} class={`${pill} bg-black/20 text-2xs`}>
      <Picture name="assets/channel/hours_rank_1.webp" class="size-4" />
      {!brief && <span class="truncate @max-[126px]:hidden">{title}</span>}
      <bdi class="-ms-0.5 shrink-0">{rank}</bdi>
    </TapGuard>
  );
}

/** What the room's guests have given this week. */
function ContributionFigure({ room }: { room: Room }) {
  const total = room.info.contribution.value;
  // Without a total the pill remains with its picture alone, so the strip keeps its second half
  // and the ranking can still be opened.
  const shown = total ? formatCompactNumber(total) : '';
  return (
    <TapGuard
      label={`${lookupMessage('channel_ranking_help_title')} ${shown}`}
      onTap={openRankings(room, 'contribution')}
      class={`${pill} max-w-22.5 text-xs bg-gradient-warm deepened`}
    >
      <Picture name="assets/channel/ico_roon_contribution.webp" class="size-4" />
      {shown}
    </TapGuard>
  );
}
