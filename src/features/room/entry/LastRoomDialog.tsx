/*
 * Shows a room's picture, name, number and head count in a dialog with two buttons, and opens the
 * room if the person agrees.
 */
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { openRoomByLink } from '..';

/** Asks whether the person wants to go back to the room in which they were last. */
export async function showLastRoom({ channelInfo, avatarObjectKey }: TopicChannelItem): Promise<void> {
  // Without this there is neither a room to show nor an id to open, so nothing is asked.
  if (!channelInfo) return;
  // The two numbers have different uses: displayId is the one people read in the dialog, channelId
  // finds the picture and opens the room.
  const { channelId, displayId, name, personCount } = channelInfo;
  const wantsTo = await showTwoButtonDialog({
    title: lookupMessage('channel_live_wakelock_title'),
    message: (
      <span class="flex items-center gap-2 rounded-card bg-fill p-4 text-start text-ink">
        <NetworkImageView address={avatarUrl('channel', channelId, avatarObjectKey)} class="size-14 shrink-0 rounded-full" />
        <span class="flex min-w-0 flex-1 flex-col gap-1">
          <b dir="auto" class="line-clamp-2 text-base">
            {name}
          </b>
          {lookupMessage('channel_live_wakelock_room_id', { content: `${displayId}` })}
        </span>
        <span class="flex items-center gap-1 font-semibold">
          <Picture name="assets/channel/channel_wakelock_people.webp" class="size-4" />
          {personCount}
        </span>
      </span>
    ),
    cancelLabel: lookupMessage('channel_live_wakelock_no'),
    confirmLabel: lookupMessage('channel_live_wakelock_yes'),
    name: 'LastRoomDialog',
  });
  // Awaited, so the caller's promise lasts until the opening has settled and a failure of it
  // reaches the caller.
  if (wantsTo) await openRoomByLink(channelId);
}
