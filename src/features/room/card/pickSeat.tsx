import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';

/** Asks for a free seat for somebody. Nothing when there is none, or the person leaves. */
export const pickSeat = (room: Room, name: string): Promise<number | undefined> =>
  showSheet<number>(
    (sheet) => (
      <div class={`grid gap-4 px-4 pb-6 ${room.seats.all.value.length < 9 ? 'grid-cols-4' : 'grid-cols-5'}`}>
        {room.seats.all.value.map(({ micId, micUid }, position) => (
          <button
            key={micId}
            type="button"
            disabled={micUid > 0n}
            class="pressable flex flex-col items-center gap-1 text-xs"
            onClick={() => sheet.close(micId)}
          >
            <span class="grid size-12 place-items-center rounded-full bg-white/10">
              <Picture name="assets/channel/ic_28_mic_add_new_v2.png" class="size-6" />
            </span>
            {position === 0 ? lookupMessage('am_fix_translation_67') : position}
          </button>
        ))}
      </div>
    ),
    { name: 'channel_pick_seat', title: lookupMessage('channel_get_mic_title_prefix', { name }), inRoom: true },
  );
