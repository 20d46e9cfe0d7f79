/*
 * Asks the service for topics once, when the component mounts, and gives an empty list until they
 * come or if the request fails.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { Ugc } from '#proto/ugc/ugc_pb';

/** What cards can be about. Without topics there is nothing to choose. */
export function useTopics(): readonly TopicInfo[] {
  const topics = useSignal<readonly TopicInfo[]>([]);
  useEffect(() => {
    unaryCall(Ugc.method.getTopicList, { count: 12 }, { silent: true }).then(
      (answer) => {
        // Keeps to twelve even if the answer brings more than was asked for.
        topics.value = answer.topics.slice(0, 12);
      },
      (error) => logWarn('team_wall', 'there are no topics', error),
    );
  }, []);
  return topics.value;
}
