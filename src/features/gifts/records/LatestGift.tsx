/*
 * Shows the first of the room's gift records as a small button that opens the page of records.
 */
import { useComputed } from '@preact/signals';
import { openPage } from '#core/pages';
import type { Room } from '#features/room/room';
import { lookupMessage } from '#l10n';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';

/** The last gift that was given in the room, and the way to all others. */
export function LatestGift({ room: { gifts } }: { room: Room }) {
  // Going through a computed value means that a change further down the list doesn't render this
  // again; only another first record does.
  const record = useComputed(() => gifts.records.value[0]).value;
  // An empty list gives undefined here, and then nothing is drawn.
  if (!record) return null;
  const { senderName, receiverName, giftImg, giftAmount } = record;
  return (
    <div class="flex shrink-0 px-4 pb-1">
      <button
        type="button"
        class="pressable relative flex min-h-5 items-center after:absolute after:inset-x-0 after:top-0 after:-bottom-6 gap-1 rounded-full bg-black/20 px-2 text-2xs text-white/60"
        onClick={() => void openPage('channel_live/channel_gift_record')}
      >
        <bdi class="max-w-15 truncate">{senderName}</bdi>
        {lookupMessage('present_giving')}
        <bdi class="max-w-15 truncate">{receiverName}</bdi>
        <NetworkImageView address={giftImg} fit="contain" class="size-4.25" />
        <span dir="ltr">X{giftAmount}</span>
      </button>
    </div>
  );
}
