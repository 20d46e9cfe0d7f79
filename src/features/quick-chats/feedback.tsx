/*
 * Asks for the wished length, the style and a free suggestion, one step after another in one
 * dialog, and sends the answers as a single feedback text. The step and all answers are signals
 * held by the outer component; the parts for radio buttons and text get these signals and write
 * into them. Each write renders the dialog anew, which decides whether the button may be pressed.
 * Steps only go forward, and closing the dialog early sends nothing.
 */
import { type Signal, useSignal } from '@preact/signals';
import { sendFeedback } from '#features/profile/report/report';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { showAppDialog, showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { TextField } from '#ui/write/TextField';

/**
 * These are endings of message keys as well as values: "too_short" is shown with the text of
 * quick_chat_setting_answer_too_short. A new entry here or in styles needs such a message.
 */
const lengths = ['too_short', 'suitable', 'too_long'] as const;
/**
 * "other" is more than a label: the component compares with it to show the text field and to ask
 * for words of the person's own.
 */
const styles = ['girl_cute_voice', 'man_manly_voice', 'famous_streamer_quotes', 'other'] as const;
const answerText = (answer: (typeof lengths | typeof styles)[number]) => lookupMessage(`quick_chat_setting_answer_${answer}`);

/** Asks in three steps which quick chats the person would like. */
export const openQuickChatFeedback = (): Promise<void> =>
  showAppDialog((dialog) => <Questions onClose={dialog.close} />, { name: 'QuickChatFeedbackDialog', label: lookupMessage('my_feedback') });

function Questions({ onClose }: { onClose: () => void }) {
  const step = useSignal(0);
  const length = useSignal<(typeof lengths)[number] | undefined>(undefined);
  const style = useSignal<(typeof styles)[number] | undefined>(undefined);
  // Held here and not in the field, so the text is still there when the person picks another style
  // and then "other" again. It is sent only while "other" is chosen.
  const otherStyle = useSignal('');
  const suggestion = useSignal('');
  const isOther = style.value === 'other';
  // One condition for each step, picked by its number. With "other" chosen and only spaces typed,
  // step 1 gives false, since the trimmed text is empty. The last step is always true, so the
  // suggestion may stay empty.
  const isAnswered = [Boolean(length.value), Boolean(style.value) && (!isOther || Boolean(otherStyle.value.trim())), true][step.value];

  async function goOn() {
    if (step.value < 2) {
      step.value++;
      return;
    }
    // The assertions hold because the button is disabled at steps 0 and 1 until length and style
    // are chosen, and no step leads back. For "other" with " calm " typed, the second answer is
    // the label of "other" followed by " + calm".
    const answers: [PlainMessageKey, string][] = [
      ['quick_chat_setting_ques_one', answerText(length.value!)],
      ['quick_chat_setting_ques_two', `${answerText(style.value!)}${isOther ? ` + ${otherStyle.value.trim()}` : ''}`],
      ['quick_chat_setting_ques_three', suggestion.value.trim()],
    ];
    // Each question stands on a line above its answer, with a blank line between the pairs. An
    // empty suggestion still leaves its question in the text.
    const description = answers.map(([question, answer]) => `${lookupMessage(question)}\n${answer}`).join('\n\n');
    // Awaited before the toast and the closing: if sending rejects, neither happens and the
    // answers stay in the open dialog.
    await sendFeedback({ topic: 'voice-ball-topic', description, occurredAt: new Date(), files: [], contact: '' });
    showLocalizedToast('quick_chat_setting_ques_submit_success');
    onClose();
  }

  return (
    <div class="relative mx-8 w-80 max-w-[calc(100%-64px)] overflow-hidden rounded-sheet bg-surface">
      <Picture name="assets/channel/img_quick_chat_feedback_header.webp" class="h-28 w-full" />
      <div class="absolute inset-e-3 top-3">
        <CompactIconButton label={lookupMessage('close')} onPress={onClose}>
          <Picture name="assets/channel/ic_search_close4.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <div class="flex flex-col gap-4 p-6">
        {step.value === 0 && <Choices question="quick_chat_setting_ques_one" answers={lengths} chosen={length} />}
        {step.value === 1 && (
          <>
            <Choices question="quick_chat_setting_ques_two" answers={styles} chosen={style} />
            {isOther && <Answer value={otherStyle} longest={100} />}
          </>
        )}
        {step.value === 2 && (
          <>
            <h2 class="font-semibold text-base">{lookupMessage('quick_chat_setting_ques_three')}</h2>
            <Answer value={suggestion} longest={500} lines={3} />
          </>
        )}
        <CapsuleButton disabled={!isAnswered} onPress={goOn}>
          {lookupMessage(step.value < 2 ? 'quick_chat_setting_ques_next' : 'quick_chat_setting_ques_submit')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/**
 * Answer is a type parameter here, unrelated to the component of that name below.
 */
interface ChoicesProps<Answer> {
  question: PlainMessageKey;
  answers: readonly Answer[];
  /**
   * Asks only for a readable and writable value, which the signals for length and style both have.
   */
  chosen: { value: Answer | undefined };
}

/**
 * The question's key is also the name of the radio group, which makes the browser treat its
 * buttons as one choice.
 */
function Choices<Answer extends (typeof lengths | typeof styles)[number]>({ question, answers, chosen }: ChoicesProps<Answer>) {
  return (
    <fieldset class="flex flex-col">
      <legend class="pb-2 font-semibold text-base">{lookupMessage(question)}</legend>
      {answers.map((answer) => (
        <label key={answer} class="flex min-h-11 items-center gap-2 text-ink-quiet text-sm">
          <input
            type="radio"
            name={question}
            checked={chosen.value === answer}
            class="size-4 accent-accent"
            onChange={() => {
              chosen.value = answer;
            }}
          />
          {answerText(answer)}
        </label>
      ))}
    </fieldset>
  );
}

/**
 * Takes the signal itself rather than its text, so that the field and the dialog share one value.
 */
const Answer = ({ value, longest, lines }: { value: Signal<string>; longest: number; lines?: number }) => {
  const hint = lookupMessage('quick_chat_setting_answer_input_hint');
  return <TextField label={hint} hint={hint} value={value} maxLength={longest} lines={lines} />;
};
