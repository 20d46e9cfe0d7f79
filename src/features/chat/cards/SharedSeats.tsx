import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';

const SHOWN = 5;

const circle = 'grid size-6 shrink-0 place-items-center overflow-hidden rounded-full';

interface SharedSeatsProps {
  /** Who sits there, as far as it is known, and how many they are */
  people?: readonly bigint[] | undefined;
  taken?: number | undefined;
  seats: number;
}

/** Who sits in a room that was shared, and which seats are free. The places stand at once, so that nothing moves. */
export function SharedSeats({ people = [], taken = 0, seats }: SharedSeatsProps) {
  return (
    <span class="mt-2 flex justify-between" aria-hidden="true">
      {Array.from({ length: Math.min(SHOWN, seats) }, (_, place) => {
        const uid = people[place];
        return uid ? (
          <img
            key={place}
            src={avatarUrl('user', uid, '', { size: 'small' })}
            alt=""
            draggable={false}
            class={`${circle} border border-white`}
          />
        ) : (
          <span key={place} class={`${circle} bg-white/30`}>
            <Picture name="assets/home/ic_home_vacancy_add_light.webp" class="size-2.5" />
          </span>
        );
      })}
      {seats > SHOWN && (
        <b class="grid h-6 min-w-6 place-items-center rounded-full bg-deep px-1 text-2xs leading-none">
          {taken}/{seats}
        </b>
      )}
    </span>
  );
}
