import { Gender } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';

/** The sign of a gender, beside a name or on a face; nothing for who hasn't told theirs. */
export const GenderSign = ({ gender, class: className }: { gender: Gender | undefined; class: string }) =>
  gender ? (
    <Picture
      name={gender === Gender.FEMALE ? 'assets/im/ico_list_gender_women.webp' : 'assets/im/ico_list_gender_men.webp'}
      class={`shrink-0 ${className}`}
    />
  ) : null;
