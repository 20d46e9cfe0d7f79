import { formatIgnoringPound } from '#l10n/serverText';
import { Picture } from '#ui/pictures/Picture';
import type { SurveyQuestion } from './survey';

interface SurveyQuestionCardProps {
  question: SurveyQuestion;
  onToggle: (index: number) => void;
}

/** A question with its answers to tick. */
export function SurveyQuestionCard({ question: { number, ask, choices, isMultiple, chosen }, onToggle }: SurveyQuestionCardProps) {
  return (
    <fieldset class="flex flex-col gap-4 rounded-card bg-fill px-4 py-6 text-start text-sm">
      <legend class="contents font-medium">
        <span>
          {number}. {formatIgnoringPound(ask)}
        </span>
      </legend>
      {choices.map((choice, index) => {
        const text = formatIgnoringPound(choice);
        const isChosen = chosen.value.includes(index);
        return (
          <div key={choice.id} class="flex min-h-5 items-start gap-1.5">
            <button
              type="button"
              aria-pressed={isChosen}
              aria-label={text}
              class="pressable touch-target shrink-0 rounded-full pt-0.5"
              onClick={() => onToggle(index)}
            >
              {isMultiple ? <RoundMark on={isChosen} /> : <CircleMark on={isChosen} />}
            </button>
            <span aria-hidden="true">{text}</span>
          </div>
        );
      })}
    </fieldset>
  );
}

const RoundMark = ({ on }: { on: boolean }) => (
  <Picture name={on ? 'assets/question/ic_round_check_on.webp' : 'assets/question/ic_round_check_off.webp'} class="size-4" />
);
const CircleMark = ({ on }: { on: boolean }) => (
  <Picture name={on ? 'assets/question/ic_circle_check_on.webp' : 'assets/question/ic_circle_check_off.webp'} class="size-4" />
);
