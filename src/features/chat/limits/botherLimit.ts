/*
 * Asks the service whether this peer may be written to and gives the reason against it as a
 * signal. The question goes out on creation, and the returned ask repeats it.
 */
import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { runWhenOnline, unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { BotherLimit, type LimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import type { Conversation } from '../conversation/conversation';
import { kinds } from '../store/kinds';
import { type ChatMessage, isMine } from '../store/message';
import { isContact } from './chatLimit';

/**
 * Own messages count by the flag of their kind, whatever became of sending them. For the other
 * side isContact decides.
 */
const isWord = (message: ChatMessage) => isContact(message) || (isMine(message) && kinds[message.kind].isSaid);

/** Why a much better player isn't to be written to out of the blue; nothing once one of the two has written. */
export function createBotherLimit({ peer, messages }: Conversation, scope: Scope) {
  const reason = signal<LimitReason | undefined>(undefined);
  const ask = () =>
    runWhenOnline(() => unaryCall(BotherLimit.method.botherLimit, { uid: peer.id }, { silent: true }), scope).then(
      (answer) => {
        // An answer without a limit clears an earlier reason, whereas a failed call leaves it
        // standing.
        reason.value = answer.isLimit ? answer.reason : undefined;
      },
      (error) => logWarn('chat_limit', 'whether this player may be written to is not known', error),
    );
  void ask();
  return { reason: computed(() => (messages.value.some(isWord) ? undefined : reason.value)), ask };
}
