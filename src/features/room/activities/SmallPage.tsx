import { useSignal, useSignalEffect } from '@preact/signals';
import { topPage } from '#core/pages';
import { track } from '#core/tracking/track';
import { PageFrame } from '#features/web/PageFrame';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Room } from '../room';
import { smallPageOf } from './activities';

/** A small web page that lives at the edge of the room. The person may close it for as long as they stay, where the service lets them. On a short screen there is no place for it. */
export default function SmallPage({ room }: { room: Room }) {
  const { page, isPageClosed, changed } = room.activities;
  // Who comes back from what it leads to may have changed it.
  const returns = useSignal(-1);
  useSignalEffect(() => {
    if (topPage.value?.name === 'channel_live') returns.value = returns.peek() + 1;
  });
  const address = smallPageOf(page.value, room.id);
  if (isPageClosed.value || !address) return null;
  return (
    <div class="relative h-26.5 w-22.5 self-end [@media(height<724px)]:hidden">
      <PageFrame
        address={address}
        changes={changed.value + returns.value}
        class="absolute inset-s-0 bottom-0 h-24 w-20 overflow-hidden rounded-[5px]"
      >
        {page.value?.canClose && (
          <CompactIconButton
            label={lookupMessage('close')}
            class="absolute! inset-e-0 top-0"
            onPress={() => {
              track('close_web_activity_entrance', { room_id: Number(room.id) });
              isPageClosed.value = true;
            }}
          >
            <Picture name="assets/channel/channel_activity_close_ic.png" class="size-6" />
          </CompactIconButton>
        )}
      </PageFrame>
    </div>
  );
}
