/*
 * Answers requests for the app's logs with a silent feedback call. A request arrives as a push or
 * is found by look, which is handed to whenHeard and also runs at an interval. Both ways end in
 * answer, whose stored mark for each id keeps them from sending the same logs twice. The
 * subscriptions and the interval are tied to the session's scope.
 */
import { uploadLogs } from '#core/files/upload';
import { logError, logInfo } from '#core/log';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval } from '#core/scope';
import { preferenceStore } from '#core/store/settings';
import { appVersion } from '#core/version';
import { currentRoom } from '#features/room/currentRoom';
import { deviceSystem } from '#platform/device';
import { isForeground } from '#platform/foreground';
import { App } from '#proto/app/app_pb';
import { type AskedFeedback, FeedbackType, MiscPushMessageSchema } from '#proto/app/feedback_pb';

const TAG = 'feedback';
const LOOK_EVERY_MS = 600_000;

/** Sends what the app has noted since a day, once, when those who look into somebody's trouble ask for it. */
async function answer({ id, comment, createdAt }: AskedFeedback): Promise<void> {
  const key = `asked_feed_back_id_${id}`;
  if (preferenceStore.get(key, false)) return;
  // Set before the first await, so that a push and a look that bring the same id close together
  // can not both pass the check above.
  preferenceStore.set(key, true);
  try {
    // A request without a time has 0 here, which is falsy, and counts as made now.
    const occurredAt = createdAt || BigInt(Math.floor(Date.now() / 1000));
    // Goes back to local midnight: a request made at 15:30 gets the logs from 00:00 of that day.
    const since = new Date(new Date(Number(occurredAt) * 1000).setHours(0, 0, 0, 0));
    const about = { comments: comment, occurredAt, version: appVersion, deviceName: deviceSystem() };
    const request = { askedId: id, feedbackType: FeedbackType.ASKED, ...about, debugEvidences: await uploadLogs(since) };
    await unaryCall(App.method.feedback, request, { silent: true });
  } catch (error) {
    preferenceStore.remove(key); // to be tried again
    throw error;
  }
}

async function look(): Promise<void> {
  const { rst } = await unaryCall(App.method.checkAskedFeedback, {}, { silent: true });
  logInfo(TAG, `check asked ${rst?.id ?? 'nothing'}`);
  if (rst) await answer(rst);
}
const noteFailure = (error: unknown) => logError(TAG, 'check asked feedback error:', error);

export function keepAskedLogs(session: Scope): void {
  subscribePush(MiscPushMessageSchema, ({ event }) => event.case === 'askedFeedback' && answer(event.value).catch(noteFailure), session);
  whenHeard(look, session);
  /** Who plays a game elsewhere needs the line for it. */
  const isPlaying = () => !isForeground.peek() && currentRoom.peek()?.info.has('outsideGame');
  // Looks every ten minutes, but skips a turn while the app is in the background and the current
  // room has an outside game.
  setScopedInterval(session, () => void (isPlaying() || look().catch(noteFailure)), LOOK_EVERY_MS);
}
