import { useEffect } from 'preact/hooks';
import { correctedNow } from '#core/serverClock';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/TapGuard';
import type { Room } from '../room';

export const boxPicture = (level: number) =>
  `assets/channel/channel_box_img_level_${Math.min(Math.max(level, 1), 5) as 1 | 2 | 3 | 4 | 5}.png` as const;

/** The box that fills now, with how full it is. */
export function BoxEntrance({ room }: { room: Room }) {
  const box = room.boxes.current();
  if (!room.boxes.isEnabled.value || !box) return null;
  const filled = (100 * Number(box.progressBarVal)) / Math.max(1, Number(box.progressBarMax));
  return (
    <TapGuard
      label={lookupMessage('channel_treasure_box_dialog_title')}
      onTap={() => void import('./BoxSheet').then(({ openBoxes }) => openBoxes(room))}
      class="touch-target relative flex w-9 flex-col items-center gap-0.5"
    >
      <Picture name={boxPicture(box.level)} class="size-7" />
      <span class="h-1 w-full overflow-hidden rounded-full bg-white/20">
        <span class="block h-full rounded-full bg-linear-to-r from-[#FF5E1A] to-[#FFEFA5]" style={{ width: `${filled}%` }} />
      </span>
    </TapGuard>
  );
}

const OPENING_MS = 5_000;

/** A box opens, for all to see. */
export function BoxOpening({ room: { boxes } }: { room: Room }) {
  const opening = boxes.opening.value;
  useEffect(() => {
    if (!opening) return undefined;
    const timer = setTimeout(boxes.endOpening, Math.max(0, opening.beginsAt - correctedNow()) + OPENING_MS);
    return () => clearTimeout(timer);
  }, [opening]);
  if (!opening) return null;
  return (
    <div role="status" class="pointer-events-none absolute inset-0 grid animate-pop-in place-content-center justify-items-center gap-2">
      <Picture name="assets/lottie/channel/treasure_box_count_down/data.json" class="size-40 drop-shadow-lg" />
      <p class="max-w-70 rounded-full bg-black/60 px-4 py-1.5 text-center text-sm text-white">
        <b dir="auto" class="text-gold">
          {opening.nickname}
        </b>{' '}
        {lookupMessage('world_banner_treasure_box_open_desc')}
      </p>
    </div>
  );
}
