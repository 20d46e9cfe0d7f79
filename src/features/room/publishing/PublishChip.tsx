/*
 * Shows one of four states of a room's call for company: nothing, the running call, the pause
 * after it, or the button that opens the sheet. All of it hangs on the signals of room.publishing,
 * so the chip changes by itself as the seconds run out.
 */
import { clockText } from '#core/clock';
import { lookupMessage } from '#l10n';
import { showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TapGuard } from '#ui/press/TapGuard';
import type { Room } from '../room';

/** Lets the owner of a room for a game call for company, and shows how long that lasts. */
export function PublishChip({ room }: { room: Room }) {
  const { mayPublish, shownFor, pausedFor } = room.publishing;
  if (!mayPublish.value) return null;
  // Comes before the pause, because both countdowns can run at once and the call that is still
  // shown matters more.
  if (shownFor.value) return <Finding room={room} />;
  if (pausedFor.value) {
    return (
      <span class="flex min-h-6 shrink-0 items-center gap-1 rounded-card-small bg-white/10 px-2 font-black text-2xs text-white/80 italic">
        <Picture name="assets/channel/ic_publish_channel_flash_freeze.webp" class="size-4.5" />
        {lookupMessage('channel_publish_channel_cooling', { seconds: pausedFor.value })}
      </span>
    );
  }
  // The code of the sheet is loaded on the first tap.
  return (
    <TapGuard
      onTap={() => import('./publishSheet').then(({ openPublishSheet }) => openPublishSheet(room))}
      class="touch-target flex min-h-5.25 shrink-0 items-center rounded-card-small border-accent border-[1.5px] bg-linear-to-r from-deep to-[#067A50] ps-5.5 pe-2 font-bold text-[#FFFBEA] text-2xs italic rtl:bg-linear-to-l"
    >
      <Picture name="assets/channel/ic_publish_channel_flash.webp" class="absolute -inset-s-0.5 size-4.5" />
      {lookupMessage('channel_publish_channel_publish')}
    </TapGuard>
  );
}

function Finding({ room: { publishing } }: { room: Room }) {
  async function cancel() {
    // Taken at the moment of the press, so the alert names the seconds left just then.
    const seconds = publishing.pausedFor.peek();
    // Without a pause nothing is lost by cancelling, so no question is asked.
    if (!seconds) return publishing.cancel().catch(showRequestError);
    await showTwoButtonDialog({
      message: lookupMessage('channel_publish_channel_cooling_alert', { seconds }),
      // Cancelling sets shownFor to 0 but leaves the pause: with 40 seconds of it remaining, the
      // chip goes over to the cooling text.
      onConfirm: () => publishing.cancel(),
    });
  }
  return (
    <span class="relative flex min-h-6 shrink-0 items-center gap-1 rounded-card-small border-accent border-[1.5px] bg-deep ps-1 pe-0.5 font-bold text-[#FFFBEA] text-2xs tabular-nums">
      <Picture name="assets/channel/ic_publish_channel_flash.webp" class="size-4.5 animate-pulse" />
      {lookupMessage('channel_publish_channel_publishing')} ({clockText(publishing.shownFor.value)})
      <CompactIconButton label={lookupMessage('cancel')} onPress={cancel}>
        <Picture name="assets/channel/icon_line_Close.webp" class="size-3.5" />
      </CompactIconButton>
    </span>
  );
}
