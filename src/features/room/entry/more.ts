/*
 * Fetches a room's further information in the background and keeps the latest answer in a signal
 * that callers may only read. The request is fixed at creation and sent at once, then again
 * through `whenHeard` and on `channelBackground`. Failures are retried on a timer until the scope
 * ends.
 */
import { type ReadonlySignal, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { Channel } from '#proto/channel/channel_pb';
import type { AsyncQueryInfoAfterJoinChannelResp } from '#proto/channel/joining_pb';
import type { Ground } from '../ground';
import { joinTypeOf } from './sources';

const RETRIES = 5;
const RETRY_MS = 2_000;

type Needed = 'id' | 'source' | 'followUid' | 'on' | 'whenHeard' | 'scope';

/** What the service tells of a room beyond the first moment. The person doesn't wait for it. */
export function createMore({ id: channelId, source, followUid, on, whenHeard, scope }: Pick<Ground, Needed>) {
  const more = signal<AsyncQueryInfoAfterJoinChannelResp | undefined>();
  const request = { channelId, type: joinTypeOf(source), followUid };
  let cancelRetry = () => {};

  // Dropping the pending retry first lets a new trigger start over with a full count instead of
  // running beside the old one. With 5 retries, a lasting failure means 6 calls, with a 2 s wait
  // before each repeat. Meanwhile `more` keeps its last answer.
  async function refresh(retries = RETRIES): Promise<void> {
    cancelRetry();
    try {
      more.value = await unaryCall(Channel.method.asyncQueryInfoAfterJoinChannel, request, { silent: true, signal: scope.signal });
    } catch (error) {
      // The call carries the scope's signal, so an error after the end needs neither a log line
      // nor a retry.
      if (scope.ended) return;
      if (!retries) return logWarn('channel_live_manager', 'the room keeps its further information to itself', error);
      logInfo('channel_live_manager', `retryAsyncQueryInfoAfterJoinChannel retryCount ${retries}`);
      cancelRetry = setScopedTimeout(scope, () => void refresh(retries - 1), RETRY_MS);
    }
  }
  void refresh();
  whenHeard(() => refresh());
  on('channelBackground', () => void refresh()); // perhaps it is for another game now
  return more as ReadonlySignal<AsyncQueryInfoAfterJoinChannelResp | undefined>;
}
