import { subscribePush } from '#core/push';
import type { Scope } from '#core/scope';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { showInTurn } from '#ui/overlay';

/** Somebody has given what only couples give: asks both of them whether they mean it. */
export function keepCoupleInvitations(session: Scope): void {
  subscribePush(
    ChannelNotifyMessageSchema,
    async ({ event }) => {
      if (event.case !== 'coupleInvitations') return;
      const { askWhetherCouple } = await import('./coupleDialog');
      const when = () => !session.ended;
      for (const invitation of event.value.invitations) await showInTurn(() => askWhetherCouple(invitation), { kind: 'request', when });
    },
    session,
  );
}
