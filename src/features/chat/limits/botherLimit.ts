import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { runWhenOnline, unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { BotherLimit, type LimitReason } from '#proto/friendship/botherlimit/botherlimit_pb';
import type { Conversation } from '../conversation/conversation';
import { isContact } from './chatLimit';

/** Why a much better player isn't to be written to out of the blue; nothing once they have written themselves. */
export function createBotherLimit({ peer, messages }: Conversation, scope: Scope) {
  const reason = signal<LimitReason | undefined>(undefined);
  const ask = () =>
    runWhenOnline(() => unaryCall(BotherLimit.method.botherLimit, { uid: peer.id }, { silent: true }), scope).then(
      (answer) => {
        reason.value = answer.isLimit ? answer.reason : undefined;
      },
      (error) => logWarn('chat_limit', 'whether this player may be written to is not known', error),
    );
  void ask();
  return { reason: computed(() => (messages.value.some(isContact) ? undefined : reason.value)), ask };
}
