import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { App } from '#proto/app/app_pb';
import { ConfigType, FeedbackConfigSchema } from '#proto/app/configuration_pb';
import { useFetched } from '#ui/lists/useFetched';

/** Without the service one can still say what is wrong. */
const other = { id: 'my_feedback_topic_other' };
const settings = signal(
  create(FeedbackConfigSchema, {
    questionGroupList: [{ groupKey: 'other', localizableGroupName: other }],
    feedbackTopicList: [{ feedbackTopicKey: 'other', localizableTopicName: other }],
  }),
);

/** The common questions, and what one can report. They stay for the next page that wants them. */
export function useFeedbackSettings() {
  useFetched(async () => {
    const { feedbackConfig } = await unaryCall(App.method.getConfig, { type: ConfigType.FEEDBACK }, { silent: true });
    if (feedbackConfig) settings.value = feedbackConfig;
  });
  return settings.value;
}
