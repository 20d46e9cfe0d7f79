/*
 * Shows the form for feedback and sends it with the chosen topic, a description, a time, files and
 * a contact. Topics come from shared settings that start with a built-in entry and may be replaced
 * once the service answers. Each field writes into a signal of its own, and submit reads them all
 * at the moment of sending. The page closes only after success, so a failure leaves the form as it
 * was.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { ServiceError } from '#core/rpc';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { isDataCostly } from '#platform/connection/network';
import { FileTiles } from '#ui/media/FileTiles';
import { isVideo } from '#ui/media/mediaPicker';
import { runWithLoading, showLocalizedToast, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Chip } from '#ui/press/chips';
import { DateField } from '#ui/write/DateField';
import { TextField } from '#ui/write/TextField';
import { useFeedbackSettings } from './feedbackSettings';
import { LONGEST_DESCRIPTION, sendFeedback } from './report';

const MOST_FILES = 4;
const VIDEO_MEGABYTES = 50;
const LONGEST_CONTACT = 100;
/**
 * A page opened with this value of from starts with this topic chosen, provided the list of topics
 * has it.
 */
const voiceBall = { from: '1', topic: 'voice-ball-topic' };

/** Now, as the phone's own picker of a day and a time writes it */
const localNow = () => new Date(Date.now() - new Date().getTimezoneOffset() * 60_000).toISOString().slice(0, 16);

/** Tells those who look after Vemo what does not work. */
export default function FeedbackPage({ parameters: { from }, page }: PageProps<'mySettingFeedback'>) {
  const topics = useFeedbackSettings().feedbackTopicList;
  const topic = useSignal('');
  const description = useSignal('');
  // The signal keeps its first value, although localNow runs with each render. The text is local
  // time without a zone, and submit reads it back as local. At two hours ahead of UTC the offset
  // is -120 minutes, so 12:00 UTC is written as 14:00.
  const occurredAt = useSignal(localNow());
  const files = useSignal<readonly File[]>([]);
  const contact = useSignal('');
  // Runs again when the topics change, because the list that is there at first has only the
  // built-in topic and the wanted one can come later.
  useEffect(() => {
    if (from === voiceBall.from && topics.some(({ feedbackTopicKey }) => feedbackTopicKey === voiceBall.topic))
      topic.value = voiceBall.topic;
  }, [topics]);

  // Relies on the button being disabled until topic, description and time are filled in. An empty
  // time would give an invalid date, which sendFeedback can not turn into a BigInt.
  async function submit() {
    // Videos can be large, so on a costly connection the person is asked first. Declining returns
    // before anything is sent and keeps the form; the notice about videos appears on a connection
    // of either kind.
    if (files.value.some(isVideo)) {
      if (isDataCostly() && !(await showTwoButtonDialog({ message: lookupMessage('my_feedback_remind_has_videos') }))) return;
      showLocalizedToast('my_feedback_loading_with_videos');
    }
    // Loading ends before the outcome is told. A service error that brings localized messages is
    // shown with them, while other failures get one general text.
    try {
      await runWithLoading(() =>
        sendFeedback({
          topic: topic.value,
          description: description.value.trim(),
          occurredAt: new Date(occurredAt.value),
          files: files.value,
          contact: contact.value.trim(),
        }),
      );
      showLocalizedToast('my_feedback_successfully');
      page.close();
    } catch (error) {
      // What was written stays for another try.
      if (error instanceof ServiceError && error.localizedMessages.length) showRequestError(error);
      else showLocalizedToast('my_feedback_fail');
    }
  }

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('my_feedback')} />
      <div class="flex min-h-0 flex-1 flex-col overflow-y-auto px-4 pb-8">
        <Title text="my_feedback_question_type" isNeeded />
        <div class="flex min-h-20 flex-wrap content-start gap-2">
          {topics.map(({ feedbackTopicKey: key, localizableTopicName }) => (
            <Chip
              key={key}
              selected={key === topic.value}
              onPress={() => {
                // One signal holds the only choice, so choosing a topic unselects the one before,
                // and pressing the chosen one again keeps it.
                topic.value = key;
              }}
            >
              {formatIgnoringPound(localizableTopicName)}
            </Chip>
          ))}
        </div>
        <Title text="my_feedback_describe" isNeeded />
        <TextField
          value={description}
          label={lookupMessage('my_feedback_describe')}
          hint={lookupMessage('my_feedback_describe_hint')}
          lines={5}
          maxLength={LONGEST_DESCRIPTION}
        />
        <Title text="my_feedback_occurred_at" isNeeded />
        <DateField value={occurredAt} label={lookupMessage('my_feedback_occurred_at')} time />
        <Title text="my_feedback_pick_screenshot_or_video" />
        <FileTiles files={files} max={MOST_FILES} videos="beside" videoMegabytes={VIDEO_MEGABYTES} />
        <Title text="my_feedback_contact" />
        <TextField
          value={contact}
          label={lookupMessage('my_feedback_contact')}
          hint={lookupMessage('my_feedback_contact_hint')}
          maxLength={LONGEST_CONTACT}
        />
      </div>
      <div class="shrink-0 px-4 pt-2 pb-[max(12px,env(safe-area-inset-bottom))]">
        <CapsuleButton wide disabled={!topic.value || !description.value.trim() || !occurredAt.value} onPress={submit}>
          {lookupMessage('my_feedback_submit_btn')}
        </CapsuleButton>
      </div>
    </div>
  );
}

/**
 * The star is only a mark. What is really required is decided by the condition on the submit
 * button, so the two have to be changed together.
 */
const Title = ({ text, isNeeded }: { text: PlainMessageKey; isNeeded?: boolean }) => (
  <h2 class="pt-5 pb-2 font-semibold text-sm">
    {isNeeded && <span class="text-danger">* </span>}
    {lookupMessage(text)}
  </h2>
);
