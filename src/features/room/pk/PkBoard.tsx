/*
 * Draws the parts of a team contest on the room screen: the score bar, the remaining time, the big
 * countdown and the top givers of both teams. Each component reads what it needs from the room's
 * pk object and holds no state of its own. The two time displays share secondsLeft and vanish when
 * it is empty or 0. A tap on a team's givers opens the full list from PkGivers.
 */
import { clockText, twoDigits } from '#core/clock';
import type { PkSide } from '#core/pkSides';
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { ScoreBar } from './ScoreBar';

/** Blue and red */
export const teamColours = ['bg-linear-to-b from-team-blue to-team-blue-deep', 'bg-linear-to-b from-team-red to-team-red-deep'] as const;

/** The points of both teams. */
export function PkScores({ room: { pk } }: { room: Room }) {
  // Scores, changes and teamColours are all pairs in the order left, right; ScoreBar gets them
  // side by side, so the order must stay the same in each.
  const scores = [pk.scoreOf('left'), pk.scoreOf('right')] as const;
  // True only in the closing phase and while the scores differ. It widens the first of the two
  // edges from 8 to 26; a draw keeps both at 8.
  const isTight = pk.isClosing.value && scores[0] !== scores[1];
  const changed = [pk.changed.value.includes('left'), pk.changed.value.includes('right')] as const;
  return (
    <div class="relative mx-[calc((100%-100cqw)/2)]">
      <ScoreBar scores={scores} changed={changed} colours={teamColours} least={86} edges={[isTight ? 26 : 8, 8]} class="h-5 text-xs">
        <span class="absolute -inset-e-11.25 -top-1.25 grid w-22.5 place-items-center">
          <Picture name="assets/channel/progress_center_light.webp" class="absolute h-5 w-2" />
          <Picture name="assets/lottie/in_channel_pk_fight/data.json" class="h-7.5 w-auto" />
        </span>
      </ScoreBar>
      <Picture
        name="assets/channel/in_channel_pk_top_cover_progress.webp"
        fit="fill"
        class="pointer-events-none absolute inset-0 size-full"
      />
    </div>
  );
}

/** "02:05", and "05s" in the last minute. */
function pkClock(seconds: number): string {
  // Exactly 60 still goes to clockText; 59 is the first to read "59s", and 5 is padded to "05s".
  return seconds < 60 ? `${twoDigits(seconds)}s` : clockText(seconds);
}

/**
 * In the closing phase the key changes with every second, so the text is mounted anew and its
 * pop-in animation plays again. Before that the key is undefined: the element stays and just its
 * text changes.
 */
export function PkTime({ room: { pk } }: { room: Room }) {
  const seconds = pk.secondsLeft.value;
  if (!seconds) return null;
  return (
    <span role="timer" class="relative flex min-h-5 w-19.75 items-center justify-center gap-1 text-white text-xs tabular-nums">
      <Picture name="assets/channel/in_channel_pk_time_remain_bg.webp" fit="fill" class="absolute inset-0 size-full" />
      <Picture name="assets/channel/in_channel_pk_time_remain_ic.webp" class="relative size-4.5" />
      <span key={pk.isClosing.value ? seconds : undefined} class={`relative ${pk.isClosing.value ? 'animate-pop-in' : ''}`}>
        {pkClock(seconds)}
      </span>
    </span>
  );
}

/** The last seconds, for all to see. */
export function PkCountdown({ room: { pk } }: { room: Room }) {
  const seconds = pk.secondsLeft.value;
  // Shows 9 down to 1 and nothing at 0. The number is keyed by the second so that each one pops in
  // afresh, and it is hidden from screen readers, as PkTime already carries the timer.
  if (!seconds || seconds >= 10) return null;
  return (
    <div aria-hidden class="pointer-events-none absolute inset-x-0 top-8.5 z-1 grid place-items-center">
      <b key={seconds} class="animate-pop-in text-[96px] text-white leading-none drop-shadow-lg">
        {seconds}
      </b>
    </div>
  );
}

/**
 * In order of rank. The first place has no empty picture of its own, because its frame lies
 * beneath the avatar and already shows an empty seat; the frames of the other two lie on top. "as
 * const satisfies" checks the picture names yet keeps the exact types, so that 'empty' in place
 * tells the entries apart.
 */
const places = [
  { frame: 'assets/channel/in_channel_pk_boss_cont_empty_1.webp', width: 60 },
  {
    frame: 'assets/channel/in_channel_pk_boss_cont_border_2.webp',
    empty: 'assets/channel/in_channel_pk_boss_cont_empty_2.webp',
    width: 40,
  },
  {
    frame: 'assets/channel/in_channel_pk_boss_cont_border_3.webp',
    empty: 'assets/channel/in_channel_pk_boss_cont_empty_3.webp',
    width: 40,
  },
] as const satisfies readonly { frame: PictureName; empty?: PictureName; width: number }[];

/** The three who gave most to each team, from the middle outwards. A tap shows all of them. */
export const PkTopGivers = ({ room }: { room: Room }) => (
  <div class="flex h-13.5">
    <TeamGivers room={room} side="left" />
    <TeamGivers room={room} side="right" />
  </div>
);

/**
 * Both teams are drawn from the same places in the same order. The left one is reversed by
 * flex-row-reverse, so the first giver of each team stands next to the middle. The list behind the
 * tap is imported only when it is needed.
 */
function TeamGivers({ room, side }: { room: Room; side: PkSide }) {
  const givers = room.pk.giversOf(side);
  return (
    <button
      type="button"
      aria-label={`${lookupMessage('in_channel_pk_contribution_list_title')}: ${teamName(side)}`}
      class={`pressable flex min-w-0 flex-1 gap-1.5 @max-[350px]:gap-0.5 ${side === 'left' ? 'flex-row-reverse pe-5.25 @max-[350px]:pe-2.5' : 'ps-5.25 @max-[350px]:ps-2.5'}`}
      onClick={() => void import('./PkGivers').then(({ openPkContribution }) => openPkContribution(room, side))}
    >
      {places.map((place, index) => {
        // Fewer than three givers, a giver without user info and a uid of 0 all come out falsy
        // here, and the place is drawn as empty.
        const uid = givers[index]?.userInfo?.uid;
        return (
          <span key={place.frame} class="relative h-13.5" style={{ width: place.width }}>
            {index === 0 && <Picture name={place.frame} class="absolute inset-0 size-full" />}
            <span class="absolute inset-x-0 top-4 flex justify-center">
              {uid ? (
                <AvatarImage uid={uid} size={30} class={`rounded-full ${index ? '' : 'border border-gold-pale'}`} />
              ) : (
                'empty' in place && <Picture name={place.empty} class="size-7.5" />
              )}
            </span>
            {index > 0 && <Picture name={place.frame} class="absolute inset-0 size-full" />}
          </span>
        );
      })}
    </button>
  );
}

/**
 * Left and right are the sides as the contest names them, not screen positions, so the name
 * doesn't depend on the direction of the layout.
 */
export const teamName = (side: PkSide): string =>
  lookupMessage(side === 'left' ? 'in_channel_pk_left_team_name' : 'in_channel_pk_right_team_name');
