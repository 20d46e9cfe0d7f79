import { type ReadonlySignal, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { Channel } from '#proto/channel/channel_pb';
import type { AsyncQueryInfoAfterJoinChannelResp } from '#proto/channel/joining_pb';
import { PkEventSchema } from '#proto/topic_channel/pk_pb';
import type { Ground } from './ground';
import { joinTypeOf } from './sources';

const RETRIES = 5;
const RETRY_MS = 2_000;

type Needed = 'id' | 'source' | 'followUid' | 'on' | 'whenHeard' | 'scope';

/** What the service tells of a room beyond the first moment. The person doesn't wait for it. */
export function createMore({ id: channelId, source, followUid, on, whenHeard, scope }: Pick<Ground, Needed>) {
  const more = signal<AsyncQueryInfoAfterJoinChannelResp | undefined>();
  const request = { channelId, type: joinTypeOf(source), followUid };
  let cancelRetry = () => {};
  let asked = 0;

  /** What happens to a contest while an answer is on its way, makes that answer old. */
  let changes = 0;
  const noteChange = () => void changes++;
  on('channelPk', noteChange);
  on('onMicCharmCounterSettingChanged', noteChange);
  subscribePush(PkEventSchema, ({ event }) => void (event.case !== 'pkScoreUpdate' && noteChange()), scope);

  async function refresh(retries = RETRIES): Promise<void> {
    cancelRetry();
    const number = ++asked;
    const known = changes;
    try {
      const answer = await unaryCall(Channel.method.asyncQueryInfoAfterJoinChannel, request, { silent: true, signal: scope.signal });
      if (number !== asked) return; // a later one is on its way
      if (known !== changes) return refresh(retries);
      more.value = answer;
    } catch (error) {
      if (scope.ended || number !== asked) return;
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
