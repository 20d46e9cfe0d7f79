/*
 * Draws a button for each gender and reports a tap through `onChange`. It keeps no choice itself,
 * so the parent must pass the new `value` back before the mark moves.
 */
import { lookupMessage } from '#l10n';
import { Gender } from '#proto/core/enums_pb';
import { Picture } from '#ui/pictures/Picture';

interface GenderSelectorProps {
  value: Gender;
  onChange: (gender: Gender) => void;
}

/**
 * The class names stand here in full because Tailwind finds classes by scanning the source; names
 * put together from parts would get no styles.
 */
const choices = [
  { gender: Gender.MALE, label: 'login_gender_boy', icon: 'assets/login/ico_male.webp', chosen: 'bg-link text-white' },
  { gender: Gender.FEMALE, label: 'login_gender_girl', icon: 'assets/login/ico_female.webp', chosen: 'bg-pink text-white' },
] as const;

/**
 * `GENDER_UNDEFINED` matches neither choice, so no button is pressed and the notice below stays
 * hidden. Tapping the chosen gender reports it again and does not clear it.
 */
export function GenderSelector({ value, onChange }: GenderSelectorProps) {
  return (
    <div>
      <div class="flex gap-[15px]">
        {choices.map(({ gender, label, icon, chosen }) => (
          <button
            key={gender}
            type="button"
            aria-pressed={value === gender}
            class={`pressable flex h-12 flex-1 items-center justify-center gap-2 rounded-card-small font-semibold text-base transition-colors ${value === gender ? chosen : 'bg-fill text-ink-quiet'}`}
            onClick={() => onChange(gender)}
          >
            <Picture name={icon} class="size-5" />
            {lookupMessage(label)}
          </button>
        ))}
      </div>
      {value !== Gender.GENDER_UNDEFINED && (
        <p class="flex items-center justify-center gap-1 pt-3.5 text-danger text-xs">
          <Picture name="assets/common/report.webp" class="size-5 shrink-0" />
          {lookupMessage('login_gender_limit')}
        </p>
      )}
    </div>
  );
}
