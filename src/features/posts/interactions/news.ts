/*
 * Holds one shared set of counts for unseen likes, comments and mentions, and derives their sum
 * from it. The counts are filled from two sides: a request made through `whenHeard`, and
 * `syncInteractive` notices pushed by the service. Either one replaces all three numbers at once,
 * so nothing is added up locally. Marking as read leaves the counts untouched here; they change
 * when the service sends new ones.
 */
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import type { MsgType } from '#proto/core/enums_pb';
import { ImNotifyMessageSchema, type InteractiveMessage } from '#proto/messenger/notify_pb';
import { Ugc } from '#proto/ugc/ugc_pb';

type Counts = Pick<InteractiveMessage, 'newAttitudeCount' | 'newCommentCount' | 'newAtCount'>;
const none: Counts = { newAttitudeCount: 0, newCommentCount: 0, newAtCount: 0 };
const counts = signal(none);

/** How many likes, comments and mentions the person hasn't looked at yet. */
export const newInteractions: ReadonlySignal<Counts> = counts;
export const newInteractionCount = computed(() => {
  const { newAttitudeCount, newCommentCount, newAtCount } = counts.value;
  return newAttitudeCount + newCommentCount + newAtCount;
});

/** The person has looked at these up to `lastReadId`; the service then tells what is left to all their devices. */
export function markInteractionsRead(msgType: MsgType, lastReadId: string): void {
  // A failure is only logged, so callers have nothing to await or catch.
  unaryCall(Ugc.method.markRead, { msgType, lastReadId }, { silent: true }).catch((error) =>
    logWarn('interactions', 'they stay new', error),
  );
}

export function keepInteractionNews(session: Scope): void {
  session.own(() => {
    counts.value = none;
  });
  whenHeard(async () => {
    const { info } = await unaryCall(Ugc.method.getInteractiveInfo, {}, { silent: true });
    // The answer can arrive after the session has ended, and must not then overwrite the counts.
    // An answer without `info` means zero of each.
    if (!session.ended) counts.value = info ?? none;
  }, session);
  subscribePush(
    ImNotifyMessageSchema,
    ({ notice }) => {
      if (notice.case === 'syncInteractive') counts.value = notice.value;
    },
    session,
  );
}
