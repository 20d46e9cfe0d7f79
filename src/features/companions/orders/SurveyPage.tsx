/*
 * Shows a survey as a page: a header with a close button, a card for each question, and a submit
 * button that sticks to the bottom. The survey object holds the questions and the ticks; cards
 * report a tick by index, and the button opens up once the survey says it is complete.
 */
import { useMemo } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { runWithLoading, showLocalizedToast } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { SurveyQuestionCard } from './SurveyQuestionCard';
import { afterOrder, createSurvey } from './survey';

/** Some short questions; what is asked after an order, when nothing else is given. */
export default function SurveyPage({ parameters: { model = afterOrder }, page }: PageProps<'questionnaire'>) {
  // Kept between renders because the survey holds the ticks; making it anew each time would lose
  // them. Another model starts a fresh survey.
  const survey = useMemo(() => createSurvey(model), [model]);
  // The steps run strictly in turn. If sending fails, the function ends at the first await, so
  // there is no thanks and the page stays open with its answers.
  async function send() {
    await runWithLoading(survey.send);
    showLocalizedToast('questionnaire_submit_succeed');
    page.close();
  }
  return (
    <div class="flex flex-col gap-4 px-4 pt-1">
      <header class="-mx-4 flex items-center gap-2 border-ink/10 border-b px-4 pb-3">
        <h2 class="flex-1 ps-10 text-center font-bold text-base">{lookupMessage('questionnaire_title')}</h2>
        <CompactIconButton label={lookupMessage('close')} class="size-8" onPress={() => page.close()}>
          <Picture name="assets/order/ic_popup_close.webp" class="size-6" />
        </CompactIconButton>
      </header>
      <p class="text-center text-sm">{lookupMessage('questionnaire_desc')}</p>
      {survey.questions.map((question) => (
        <SurveyQuestionCard key={question.number} question={question} onToggle={(index) => survey.toggle(question, index)} />
      ))}
      <div class="sticky bottom-0 -mx-4 bg-linear-to-t from-surface from-60% px-4 pt-4 pb-6">
        <CapsuleButton wide disabled={!survey.isComplete.value} onPress={send}>
          {lookupMessage('my_submit')}
        </CapsuleButton>
      </div>
    </div>
  );
}
