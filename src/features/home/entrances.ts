import { signal } from '@preact/signals';
import { isSameDay } from '#core/clock';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { serviceUrl } from '#core/rpc/serviceUrl';
import type { Scope } from '#core/scope';
import { createNewMark } from '#core/store/newMark';
import { preferenceStore } from '#core/store/settings';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';

const rankingMark = createNewMark('KEY_IS_SHOW_RANKING_RED_DOT');
const tasksSeen = 'KEY_IS_SHOW_TASK_CENTER_RED_DOT';

/** Whether the tasks of today wait to be seen. `seenAt` is in seconds, 0 for never. */
function hasUnseenTasks(seenAt: number, now: number): boolean {
  return !seenAt || (seenAt * 1000 < now && !isSameDay(seenAt * 1000, now));
}

/** The ways out of the home's top bar, and whether something new waits there. */
export function createEntrances(scope: Scope) {
  /** The address of the task centre; empty while there is none. */
  const taskCentre = signal('');
  const hasNewTasks = signal(false);

  async function refresh() {
    const entrance = await unaryCall(TopicChannel.method.getUserTaskEntrance, {}, { silent: true });
    if (scope.ended) return;
    taskCentre.value = entrance.isShow ? entrance.redirectUrl : '';
    hasNewTasks.value = entrance.isShow && (entrance.redDot || hasUnseenTasks(preferenceStore.get(tasksSeen, 0), Date.now()));
  }

  function openTasks() {
    preferenceStore.set(tasksSeen, Math.floor(Date.now() / 1000));
    hasNewTasks.value = false;
    void openPage('webview', { url: serviceUrl(taskCentre.value) });
  }
  function openRanking() {
    rankingMark.clear();
    void openPage('webview', { url: serviceUrl('/omcCommonality/leaderboard/?fullScreen=2&tab=1') });
  }

  return { taskCentre, hasNewTasks, hasNewRanking: rankingMark.isDue, refresh, openTasks, openRanking };
}
