/*
 * Draws a flag beside a small coloured badge with gender and age, from three fields of a user, so
 * that any object with those fields will do.
 */
import { flagOf } from '#l10n/countries';
import { Gender } from '#proto/core/enums_pb';
import type { UserInfo } from '#proto/core/user_pb';
import { Picture } from '#ui/pictures/Picture';

/** Where somebody is from, and their gender and age. */
export function PersonFacts({ person }: { person: Pick<UserInfo, 'country' | 'gender' | 'age'> }) {
  // Whatever is not MALE, an unset gender included, gets the pink badge and the female picture.
  const isMan = person.gender === Gender.MALE;
  // The flag needs exactly two capital letters: EG passes, eg and EGY show none. An age of 0 is
  // left out, but the badge stays.
  return (
    <span class="flex items-center gap-1.5">
      {/^[A-Z]{2}$/.test(person.country) && <span class="text-sm">{flagOf(person.country)}</span>}
      <span class={`flex h-4 items-center rounded-full pe-1 text-[11px] text-white leading-none ${isMan ? 'bg-link' : 'bg-pink'}`}>
        <Picture name={isMan ? 'assets/home/ico_me_gender_male.webp' : 'assets/home/ico_me_gender_female.webp'} class="size-4 p-0.5" />
        {person.age > 0 && person.age}
      </span>
    </span>
  );
}
