/*
 * Lets the person pick a day and a half hour on two wheels and sends the proposal to the others on
 * the seats. The chosen `Date` is the only state: the day wheel's position and the list of times
 * are derived from it on each render. It must therefore always be one of the times in `days`,
 * which both wheels ensure by picking from that list.
 */
import { useSignal } from '@preact/signals';
import { useState } from 'preact/hooks';
import { DAY_MS, isSameDay } from '#core/clock';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Wheel } from '#ui/write/Wheel';
import type { Room } from '../room';
import { bookingTimes, clockTime, closestTime, dayName } from './times';

/** Proposes those on the seats to play together again at another time, a day after `last`. */
export const openBookingSheet = (room: Room, last = new Date()): Promise<void> =>
  showSheet((sheet) => <BookingSheet room={room} last={last} close={() => sheet.close()} />, {
    label: 'gang_up_booking_sender_dialog_title',
    name: 'GangUpBookingDialog',
  });

function BookingSheet({ room, last, close }: { room: Room; last: Date; close: () => void }) {
  // Taken once, when the sheet opens. If the offered days were worked out again on a later render,
  // the chosen time could drop out of them and `place` would become -1.
  const [now] = useState(() => new Date());
  const [days] = useState(() => bookingTimes(now));
  // After a game at 20:10 today, the wish is 20:10 tomorrow and 20:00 is preselected, as 19:30
  // lies 40 minutes off. If the wish is outside the offered days, it is the first time of all.
  const chosen = useSignal(closestTime(days, new Date(last.getTime() + DAY_MS)));
  const place = days.findIndex(({ day }) => isSameDay(day, chosen.value));
  const { times } = days[place]!;

  async function send() {
    // Seats are read when the button is pressed, since people may have left while the sheet was
    // open. An empty seat has no `micUid`, and one's own doesn't count.
    const others = room.seats.all.peek().filter(({ micUid }) => micUid && micUid !== currentUserId.peek());
    if (!others.length) return showLocalizedToast('gang_up_booking_send_invite_fail_no_users');
    try {
      await room.booking.invite(chosen.peek());
      // The sheet closes only after the invitation went out; on an error it stays open with the
      // choice intact, for another try.
      showLocalizedToast('gang_up_booking_send_invite_success');
      close();
    } catch (error) {
      showRequestError(error);
    }
  }

  return (
    <div class="flex flex-col items-center gap-4 px-6 pb-6">
      <Picture name="assets/channel/ic_channel_gang_up_booking_sender.webp" class="size-24" />
      <h2 class="text-center font-semibold text-base">{lookupMessage('gang_up_booking_sender_dialog_title')}</h2>
      <div class="flex w-full">
        <Wheel
          label={lookupMessage('gang_up_booking_sender_dialog_title')}
          values={days.map((_, index) => index)}
          value={place}
          nameOf={(index) => dayName(days[index]!.day, now)}
          onChange={(index) => {
            // Changing the day keeps the clock time where possible. Times are compared as text
            // because the dates differ: 09:00 tomorrow has no match today at 18:45, so today's
            // first, 19:00, is taken.
            const same = days[index]!.times.find((time) => clockTime(time) === clockTime(chosen.peek()));
            chosen.value = same ?? days[index]!.times[0]!;
          }}
        />
        <Wheel
          label={lookupMessage('gang_up_booking_receiver_dialog_desc')}
          values={times.map((time) => time.getTime())}
          value={chosen.value.getTime()}
          nameOf={(time) => clockTime(new Date(time))}
          onChange={(time) => {
            chosen.value = new Date(time);
          }}
        />
      </div>
      <CapsuleButton wide look="dark" onPress={send}>
        {lookupMessage('gang_up_booking_sender_dialog_submit_button')}
      </CapsuleButton>
    </div>
  );
}
