/*
 * Draws one numbered question and a round button before each answer. It keeps no ticks itself: it
 * reads them from the question's chosen signal and reports a press to its owner, whose change to
 * the signal then shows here.
 */
import { formatIgnoringPound } from '#l10n/serverText';
import { Picture } from '#ui/pictures/Picture';
import type { SurveyQuestion } from './survey';

/**
 * The callback gets the position of the answer within choices, not its id.
 */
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
        // Used twice: as the button's label and as the visible text, which is hidden from screen
        // readers so that they don't say it twice.
        const text = formatIgnoringPound(choice);
        // Ticks are stored as positions, so the choices must keep their order while the card is
        // shown.
        const isChosen = chosen.value.includes(index);
        // The picture name is put together from two facts: a ticked answer of a single-choice
        // question gives ic_circle_check_on.webp.
        return (
          <div key={choice.id} class="flex min-h-5 items-start gap-1.5">
            <button
              type="button"
              aria-pressed={isChosen}
              aria-label={text}
              class="pressable touch-target shrink-0 rounded-full pt-0.5"
              onClick={() => onToggle(index)}
            >
              <Picture
                name={`assets/question/ic_${isMultiple ? 'round' : 'circle'}_check_${isChosen ? 'on' : 'off'}.webp`}
                class="size-4"
              />
            </button>
            <span aria-hidden="true">{text}</span>
          </div>
        );
      })}
    </fieldset>
  );
}
