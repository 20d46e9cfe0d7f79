/*
 * Shows the questions of one group from the feedback settings at a time, with a row of chips to
 * change the group. A tap on a question opens its answer in a sheet, and the last row leads to the
 * feedback form. The button at the bottom depends on a fetched address, which it hands to
 * openCustomerService. Its red dot reads the same signal as the dot on the help row of MeTab, and
 * openCustomerService clears both at once.
 */
import { useSignal } from '@preact/signals';
import { openPage, type PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { QuestionAndAnswer } from '#proto/app/feedback_pb';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { useFetched } from '#ui/lists/useFetched';
import { showSheet } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { RedDot } from '#ui/tell/badges';
import { useFeedbackSettings } from '../report/feedbackSettings';
import { customerServiceAddress, isHelpAnswerNew, openCustomerService } from './customerService';

const showAnswer = ({ localizableQuestion, localizableAnswer }: QuestionAndAnswer) =>
  showSheet(
    () => (
      <div class="flex flex-col gap-2.5 px-4 pb-8">
        <h3 dir="auto" class="font-bold text-base">
          {formatIgnoringPound(localizableQuestion)}
        </h3>
        <p dir="auto" class="text-sm">
          {formatIgnoringPound(localizableAnswer)}
        </p>
      </div>
    ),
    { name: 'AnswerContent', title: lookupMessage('my_feedback_faq_answer') },
  );

/** Answers what many people ask, before one writes to somebody. */
export default function HelpPage(_: PageProps<'mySettingHelpAndFeedback'>) {
  // An empty string, which customerServiceAddress returns when the reply carries no client
  // entrance, hides the button just as a missing value does.
  const address = useFetched(customerServiceAddress);
  const groups = useFeedbackSettings().questionGroupList;
  // Holds a position in groups, not a groupKey. If no group stands at that position, as with an
  // empty list, no questions are drawn and only the row for the feedback form remains.
  const chosen = useSignal(0);
  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_feedback_faq_title')} />
      <div class="flex min-h-0 flex-1 flex-col overflow-y-auto pb-8">
        <div class="flex min-h-16 flex-wrap gap-2 px-4 py-3">
          {groups.map(({ groupKey, localizableGroupName }, index) => (
            <Chip
              key={groupKey}
              selected={index === chosen.value}
              onPress={() => {
                // The page reads this signal while it draws, so one write moves both the marked
                // chip and the rows: index 2 shows the questions of groups[2].
                chosen.value = index;
              }}
            >
              {formatIgnoringPound(localizableGroupName)}
            </Chip>
          ))}
        </div>
        <SectionList>
          {groups[chosen.value]?.questionsAndAnswers.map((one) => (
            <SettingRow key={one.questionKey} title={formatIgnoringPound(one.localizableQuestion)} onTap={() => void showAnswer(one)} />
          ))}
          <SettingRow title={lookupMessage('my_feedback_faq_to_feedback_btn')} onTap={() => void openPage('mySettingFeedback')} />
        </SectionList>
      </div>
      {address && (
        <div class="shrink-0 px-4 pt-2 pb-[max(12px,env(safe-area-inset-bottom))]">
          <CapsuleButton wide onPress={() => void openCustomerService(address)}>
            <Picture name="assets/my/icon_customer_service.png" class="size-6" />
            {lookupMessage('feed_back_custom_service')}
            {isHelpAnswerNew.value && <RedDot size={12} />}
          </CapsuleButton>
        </div>
      )}
    </div>
  );
}
