import { subscribeEvent } from '#core/events';
import { sessionScope } from '#core/session';
import { sendMessage, sessionIdOf } from '#features/chat';
import { sendFailed } from '#features/chat/sending/sending';
import { showRequestError } from '#ui/overlay';
import { type ShareContent, sharePayload } from './content';
import { startRest } from './countdown';
import type { Target } from './targets';

/** Sends it to all, and some words with it. Gives those whom it has reached; why it didn't reach others is told. */
export async function sendToAll(content: ShareContent, targets: readonly Target[], note = ''): Promise<readonly Target[]> {
  const way = sessionScope().child('sharing');
  const sessions = new Set(targets.map(({ peer }) => sessionIdOf(peer)));
  let failure: unknown;
  subscribeEvent(
    sendFailed,
    ({ message, error }) => {
      if (sessions.has(message.sessionId)) failure ??= error;
    },
    way,
  );
  const payload = sharePayload(content);
  const arrived = await Promise.all(
    targets.map(async ({ peer }) => {
      if (!(await sendMessage(peer, payload))) return false;
      if (note) void sendMessage(peer, { content: { case: 'textMessage', value: { content: note } } });
      // What somebody said can be passed on line by line.
      if (content.kind !== 'message' && !way.ended) startRest(content.kind, sessionIdOf(peer));
      return true;
    }),
  ).finally(way.end);
  if (failure) showRequestError(failure);
  return targets.filter((_, position) => arrived[position]);
}
