/*
 * Shows those who can get the gift and passes taps on to the shared receivers object, which
 * decides what a tap means. Nothing is kept here: the row reads its signals while it renders, so
 * it follows people who sit down or get up as well as changes of the choice. The button for
 * everybody appears only where there are several people and the gift can go to more than one.
 */
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import type { Receivers } from '../receivers';

/** The people who can get the gift. A tap chooses them or leaves them out. */
export function ReceiverRow({ receivers }: { receivers: Receivers }) {
  const { chosen, isSingle, areAllChosen } = receivers;
  const people = receivers.people.value;
  if (!people.length) {
    // With nobody to give to there is nothing to tap, so the row says so in words.
    return <p class="flex min-h-12 items-center px-6.25 text-white/50 text-xs">{lookupMessage('present_no_one_send_to_toast')}</p>;
  }
  // When everybody is chosen, the button at the end leads back to the earlier choice, if it still
  // fits, or else to the first person. It is left out for a single receiver, where setAll would do
  // nothing.
  return (
    <div class="flex h-12 items-center gap-3 px-6.25">
      <div class="scrollbar-none flex min-w-0 flex-1 items-center gap-3 overflow-x-auto py-1.5">
        {people.map(({ uid, name, position }) => {
          const isChosen = chosen.value.includes(uid);
          // With A, B and C chosen, a tap on B leaves A and C; while isSingle is set it leaves B
          // alone. The badge depends on position: 0 is falsy and gets the picture, 3 shows "3",
          // and undefined, as for somebody who was not taken from the seats, gets no badge. The
          // name is written out only when one person stands here.
          return (
            <button
              key={uid}
              type="button"
              aria-pressed={isChosen}
              aria-label={name}
              class="pressable touch-target flex shrink-0 items-center gap-2"
              onClick={() => receivers.toggle(uid)}
            >
              <span
                class={`relative flex rounded-full border-2 transition-colors ${isChosen ? 'border-gift' : 'border-transparent opacity-60'}`}
              >
                <AvatarImage uid={uid} url={avatarUrl('user', uid, '')} size={32} />
                {position !== undefined && (
                  <span
                    class={`absolute inset-x-0 -bottom-1 mx-auto grid h-3.5 w-5 place-items-center rounded-full font-semibold text-2xs ${isChosen ? 'bg-gift text-on-accent' : 'bg-[#3A3B47]'}`}
                  >
                    {position || <Picture name="assets/channel/ico_room_homeowners.webp" class="size-2" />}
                  </span>
                )}
              </span>
              {people.length === 1 && (
                <span dir="auto" class="max-w-50 truncate font-semibold text-sm">
                  {name}
                </span>
              )}
            </button>
          );
        })}
      </div>
      {people.length > 1 && !isSingle.value && (
        <button
          type="button"
          aria-pressed={areAllChosen.value}
          aria-label={lookupMessage('present_all_mic')}
          class="pressable touch-target grid h-6 w-9 shrink-0 place-items-center rounded-card-small bg-deep"
          onClick={() => receivers.setAll(!areAllChosen.peek())}
        >
          <Picture
            name={areAllChosen.value ? 'assets/channel/btn_gift_allmic_open.webp' : 'assets/channel/btn_gift_allmic_close.webp'}
            class="size-4"
          />
        </button>
      )}
    </div>
  );
}
