/*
 * Asks the survey that follows an order in a sheet, at most once. The limit is checked before the
 * sheet opens; inside, a survey object holds the ticks, chips toggle them, and submitting sends
 * them and closes the sheet.
 */
import { useMemo } from 'preact/hooks';
import { takeTurn } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { CapsuleButton } from '#ui/CapsuleButton';
import { Chip } from '#ui/chips';
import { runWithLoading, showLocalizedToast, showRequestError, showSheet } from '#ui/overlay';
import { afterOrder, createSurvey } from './survey';

/** Asks customers about playmates, once. */
export async function askCustomer(): Promise<void> {
  // The turn is used up here, before anything is shown, so a customer who closes the sheet without
  // answering is not asked again.
  if (!takeTurn({ key: 'companion_questionnaire', inAll: 1 })) return;
  await showSheet((sheet) => <SurveySheet close={sheet.close} />, { title: lookupMessage('questionnaire_title'), name: 'questionnaire' });
}

function SurveySheet({ close }: { close: () => void }) {
  // Made once per sheet, since the ticks live in it and would be lost with a new survey at each
  // render.
  const survey = useMemo(() => createSurvey(afterOrder), []);
  async function send() {
    // Closing comes last, so it happens only after a successful send. On failure the error is
    // shown and the sheet stays open with its ticks, ready for another try.
    try {
      await runWithLoading(survey.send);
      showLocalizedToast('questionnaire_submit_succeed');
      close();
    } catch (error) {
      showRequestError(error);
    }
  }
  return (
    <div class="flex flex-col gap-4 px-5 pt-2 pb-6">
      <p class="text-center text-sm">{lookupMessage('questionnaire_desc')}</p>
      {survey.questions.map((question, place) => (
        <fieldset key={place}>
          <legend class="pb-2 font-semibold text-sm">{formatIgnoringPound(question.ask)}</legend>
          <div class="flex flex-wrap gap-2">
            {question.choices.map((choice, index) => (
              <Chip key={choice.id} selected={question.chosen.value.includes(index)} onPress={() => survey.toggle(question, index)}>
                {formatIgnoringPound(choice)}
              </Chip>
            ))}
          </div>
        </fieldset>
      ))}
      <CapsuleButton wide disabled={!survey.isComplete.value} onPress={send}>
        {lookupMessage('my_submit')}
      </CapsuleButton>
    </div>
  );
}
