/*
 * Draws the treasure box in two places: as a small entrance with its progress, and as the
 * animation in which it opens. Both read the signals of room.boxes, so news redraws them without
 * any call from outside. The opening passes from a countdown to the open box with its opener, and
 * then clears itself through boxes.endOpening.
 */
import { useEffect, useMemo } from 'preact/hooks';
import { correctedNow } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import { Animation } from '#ui/animation/Animation';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { formatShort } from '#ui/tell/compactNumber';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import type { Room } from '../room';

export function boxPicture(level: number, isOpen = false) {
  // There are pictures for levels 1 to 5 only, so 0 shows the first and 7 the fifth.
  const shown = Math.min(Math.max(level, 1), 5) as 1 | 2 | 3 | 4 | 5;
  return isOpen
    ? (`assets/channel/channel_box_img_level_${shown}_open.png` as const)
    : (`assets/channel/channel_box_img_level_${shown}.png` as const);
}

/** The box that fills now, with how full it is, and how full the gifts would make it that the person is choosing. */
export function BoxEntrance({ room }: { room: Room }) {
  const box = room.boxes.current();
  if (!room.boxes.isEnabled.value || !box) return null;
  const [value, most] = [Number(box.progressBarVal), Number(box.progressBarMax)];
  // Slid by the browser alone: gifts come all the time, and a width that grows would cost a new layout in every frame.
  const filledWith = (coins: number) => ({ translate: `calc(var(--way) * ${100 - Math.min(100, (100 * coins) / Math.max(1, most))}%)` });
  // With 20 of 100 coins and gifts worth 30 chosen, the pale bar is slid back by 50% and the solid
  // one by 80%. The solid one comes later in the markup and so lies on top.
  const worth = room.gifts.choice.worth.value;
  const [full, whole] = [formatShort(value), formatShort(most)];
  return (
    <TapGuard
      label={`${lookupMessage('channel_treasure_box_dialog_title')} ${full}/${whole}`}
      onTap={async () => void (await import('./BoxSheet')).openBoxes(room)}
      class="touch-target flex w-9 flex-col items-center gap-0.5"
    >
      <Picture name={boxPicture(box.level)} class="size-7" />
      <span class="relative h-1 w-full overflow-hidden rounded-full bg-white/20 [--way:-1] *:absolute *:inset-0 *:rounded-full *:transition-[translate] *:duration-1000 rtl:[--way:1]">
        {worth > 0 && <span class="bg-[#FFEFA5]/50" style={filledWith(value + worth)} />}
        <span class="bg-linear-to-r from-[#FF5E1A] to-[#FFEFA5]" style={filledWith(value)} />
      </span>
      {/* Long numbers take two lines: the edge of the screen is near. */}
      <bdi class="w-11 text-center text-2xs text-white/80 leading-none">
        {full}/<wbr />
        {whole}
      </bdi>
    </TapGuard>
  );
}

const OPENING_MS = 5_000;

/** A box opens, for all to see. */
export function BoxOpening({ room: { boxes } }: { room: Room }) {
  const opening = boxes.opening.value;
  useEffect(() => {
    if (!opening) return undefined;
    // An opening that begins in 3 s ends after 8 s; one that began before this was shown still
    // gets its full 5 s.
    const timer = setTimeout(boxes.endOpening, Math.max(0, opening.beginsAt - correctedNow()) + OPENING_MS);
    return () => clearTimeout(timer);
  }, [opening]);
  // beginsAt is in server time, so the difference to correctedNow is added to the device's own
  // clock. The memo keeps that moment fixed for one opening instead of working it out anew in
  // every render.
  const seconds = useSecondsLeft(useMemo(() => (opening ? Date.now() + opening.beginsAt - correctedNow() : 0), [opening]));
  // Must stay below the hooks, which have to run in the same order whether a box opens or not.
  if (!opening) return null;
  if (seconds > 0) {
    return (
      <div role="timer" class="pointer-events-none absolute inset-0 grid place-content-center justify-items-center">
        <Animation name="assets/lottie/channel/treasure_box_count_down/data.json" class="size-40" />
        <b key={seconds} class="animate-pop-in text-6xl text-gift italic drop-shadow-lg">
          {seconds}
        </b>
      </div>
    );
  }
  return (
    <div role="status" class="pointer-events-none absolute inset-0 grid animate-pop-in place-content-center justify-items-center gap-2">
      <span class="relative">
        <Picture name={boxPicture(opening.level, true)} class="size-40 drop-shadow-lg" />
        <AvatarImage uid={opening.uid} size={48} class="absolute inset-x-0 -bottom-4 mx-auto rounded-full border-2 border-gold" />
      </span>
      <p class="max-w-70 rounded-full bg-black/60 px-4 py-1.5 text-center text-sm text-white">
        <b dir="auto" class="text-gold">
          {opening.nickname}
        </b>{' '}
        {lookupMessage('world_banner_treasure_box_open_desc')}
      </p>
    </div>
  );
}
