/*
 * Draws a card whose button releases downloaded files and shows how far that has come. A press
 * clears the room's gift effects and then releases the downloads, whose callback moves the ring;
 * the amount that comes back is shown at the end.
 */
import { useSignal } from '@preact/signals';
import { releaseDownloads } from '#core/files/download';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { ProgressRing } from '#ui/tell/ProgressRing';

/** Makes room on the device for the game that somebody plays elsewhere. */
export function GameBoost({ room }: { room: Room }) {
  // Undefined means that nobody has pressed yet: the ring stands at 0 and no percentage is
  // printed, while a started run prints 0%.
  const progress = useSignal<number | undefined>(undefined);
  // Counted in bytes: 5242880 / 2 ** 20 is shown as 5.0MB.
  const released = useSignal<number | undefined>(undefined);
  const part = progress.value ?? 0;
  async function boost() {
    // Takes the amount of an earlier run off the card before the ring starts again.
    released.value = undefined;
    progress.value = 0;
    room.gifts.effects.clear();
    released.value = await releaseDownloads((done) => {
      progress.value = done;
    });
    // The picture for a finished run needs a part of 1, whatever the last callback reported.
    progress.value = 1;
  }
  return (
    <section class="flex items-center gap-4 rounded-card bg-white/5 p-4">
      <ProgressRing part={part} class="size-20 text-[#41D1FF]">
        <span class="flex flex-col items-center">
          <Picture name={part >= 1 ? 'assets/channel/img_speed_up_ok.webp' : 'assets/channel/img_rocket.webp'} class="size-8" />
          {progress.value !== undefined && <b class="text-ink-quiet text-xs tabular-nums">{Math.min(100, Math.trunc(part * 100))}%</b>}
        </span>
      </ProgressRing>
      <div class="min-w-0 flex-1">
        <h3 class="font-semibold text-sm">{lookupMessage('game_speed_up_title')}</h3>
        <p role="status" class="text-ink-quiet text-xs">
          {released.value !== undefined && (
            <>
              <b dir="ltr" class="text-ink">
                {(released.value / 2 ** 20).toFixed(1)}MB
              </b>{' '}
              {lookupMessage('game_speed_up_desc_suffix')}
            </>
          )}
        </p>
      </div>
      <CapsuleButton size="small" onPress={boost}>
        {lookupMessage('playmate_register_info_start')}
      </CapsuleButton>
    </section>
  );
}
