import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Ugc } from '#proto/ugc/ugc_pb';

const ATTEMPTS = 3;
const PAUSE_MS = 500;

/** Has the service tell others what a new person plays, since they wrote nothing themselves. */
export async function createFirstPost(tagCollectionId: string): Promise<void> {
  const uid = currentUserId.value;
  for (let attempt = 1; uid && uid === currentUserId.value; attempt++) {
    try {
      await unaryCall(Ugc.method.createNewAutoPost, { tagCollectionId }, { silent: true });
      return;
    } catch (error) {
      logWarn('register', 'createAutoPostRetry error: ', error);
      if (attempt === ATTEMPTS) return;
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
  }
}
