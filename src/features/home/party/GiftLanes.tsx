/*
 * Lets gifts drift across a card as decoration, hidden from screen readers and transparent to
 * taps. The list is cut into consecutive shares, one per lane, and each `Lane` goes round its
 * share on its own, driven by the end of its CSS animation and not by a timer. Nothing is drawn
 * for people who want stillness.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import type { GiftBarrage } from '#proto/topic_channel/room_pb';
import { wantsStillness } from '#ui/motion';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { GradientText } from '#ui/tell/GradientText';
import './giftLanes.css';

/**
 * The number of entries sets the number of lanes. The durations differ so that the lanes don't
 * move in step.
 */
const laneSeconds = [7, 6, 6.5];

/** The latest gifts pass over a card in three lanes, each with one gift after the other. */
export function GiftLanes({ gifts }: { gifts: readonly GiftBarrage[] }) {
  if (wantsStillness()) return null;
  // Rounded up so that no gift is dropped: seven gifts give shares of 3, 3 and 1, four give 2, 2
  // and 0.
  const perLane = Math.ceil(gifts.length / laneSeconds.length);
  return (
    <span aria-hidden="true" class="pointer-events-none absolute inset-0 overflow-hidden">
      {laneSeconds.map((seconds, lane) => (
        <span key={lane} class="absolute inset-x-0 flex h-12.5 items-center" style={{ top: 42 + 40 * lane }}>
          <Lane gifts={gifts.slice(lane * perLane, (lane + 1) * perLane)} seconds={seconds} />
        </span>
      ))}
    </span>
  );
}

function Lane({ gifts, seconds }: { gifts: readonly GiftBarrage[]; seconds: number }) {
  const turn = useSignal(0);
  // With three gifts, turn 3 comes back to the first. An empty lane yields index NaN, hence no
  // gift, and draws nothing.
  const gift = gifts[turn.value % gifts.length];
  if (!gift) return null;
  return (
    <span
      key={turn.value}
      class="gift-lane flex min-h-8.5 w-35 shrink-0 items-center gap-1 rounded-s-full bg-linear-to-r from-70% from-[#3b0a63]/90 to-transparent ps-3.5 pe-2 font-medium text-2xs rtl:bg-linear-to-l"
      style={{ animationDuration: `${seconds}s` }}
      onAnimationEnd={() => {
        // The turn is also the key, so each step builds a new element and its animation starts
        // afresh, even when a lane has a single gift.
        turn.value++;
      }}
    >
      <AvatarImage uid={gift.sender} size={26} class="rounded-full ring-1 ring-white" />
      {lookupMessage('send')}
      <NetworkImageView address={gift.giftIcon} class="size-6 shrink-0" />
      <b class="text-gold">x</b>
      <GradientText colors={['#FFFCBF', '#FFBC36']} class="shrink-0 font-bold text-xl">
        {String(gift.num)}
      </GradientText>
    </span>
  );
}
