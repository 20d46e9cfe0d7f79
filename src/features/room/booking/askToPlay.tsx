import type { Scope } from '#core/scope';
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { showAppDialog } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { clockTime, dayName } from './times';

/** Asks the person whether they want to play with somebody at this time, as long as they are in the room. */
export const askToPlay = (uid: bigint, gender: Gender | undefined, time: Date, room: Scope): Promise<boolean | undefined> =>
  showAppDialog<boolean>(
    (dialog) => (
      <div class="relative flex w-74 flex-col items-center gap-4 rounded-sheet bg-surface px-6 pt-12 pb-6 text-sm">
        <AvatarImage
          uid={uid}
          size={64}
          class={`absolute! -top-8 rounded-full border-2 ${gender === Gender.MALE ? 'border-link' : 'border-pink'}`}
        />
        <CompactIconButton
          label={lookupMessage('gang_up_booking_receiver_dialog_negative_button')}
          class="absolute! inset-e-2 top-2"
          onPress={() => dialog.close(false)}
        >
          <Picture name="assets/channel/ic_search_close1.webp" class="size-5 text-ink-faint" />
        </CompactIconButton>
        <h2 class="font-semibold">{lookupMessage('gang_up_booking_receiver_dialog_title')}</h2>
        <p class="flex w-full flex-col items-center gap-2 rounded-card-small bg-gold/5 py-3 text-center">
          {lookupMessage('gang_up_booking_receiver_dialog_desc')}
          <b class="flex items-center gap-1 font-semibold text-base text-gold">
            <Picture name="assets/channel/ic_channel_gang_up_booking_alarm.webp" class="size-4" />
            {dayName(time)} {clockTime(time)}
          </b>
        </p>
        <CapsuleButton wide look="dark" class="mt-2" onPress={() => dialog.close(true)}>
          {lookupMessage('gang_up_booking_receiver_dialog_positive_button')}
        </CapsuleButton>
        <button type="button" class="pressable touch-target text-ink-quiet" onClick={() => dialog.close(false)}>
          {lookupMessage('gang_up_booking_receiver_dialog_negative_button')}
        </button>
      </div>
    ),
    { name: 'GangUpBookingReceiverDialog', dismissible: false, about: room, label: lookupMessage('gang_up_booking_receiver_dialog_title') },
  );
