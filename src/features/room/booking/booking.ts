import type { MessageInitShape } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelGangUpBookingSchema } from '#proto/channel/chat_pb';
import { showRequestError } from '#ui/overlay';
import type { Ground } from '../ground';

const SECOND = 1000;

/** Agreeing on a time to play together again: invitations to those on the seats, and what the person answers. */
export function createBooking({ id: channelId, on, scope, seats }: Pick<Ground, 'id' | 'on' | 'scope' | 'seats'>) {
  const send = (value: MessageInitShape<typeof ChannelGangUpBookingSchema>) =>
    unaryCall(
      Channel.method.sendImMessage,
      { channelId, message: { content: { case: 'gangupBooking', value } } },
      { signal: scope.signal },
    );

  on('channelImMessage', ({ sender, message }) => {
    if (message?.content.case !== 'gangupBooking') return;
    const { step, inviteTime, senderUid } = message.content.value;
    const me = currentUserId.peek();
    if (step.case !== 'invite' || senderUid === me || !step.value.receiverList.includes(me)) return;
    import('./askToPlay')
      .then(({ askToPlay }) => askToPlay(senderUid, sender?.gender, new Date(Number(inviteTime) * SECOND)))
      .then((accepts) => {
        if (scope.ended) return undefined;
        const answer = { uid: me };
        return send({ inviteTime, senderUid, step: accepts ? { case: 'accept', value: answer } : { case: 'reject', value: answer } });
      })
      .catch((error) => {
        logWarn('booking', 'the answer was not sent', error);
        showRequestError(error);
      });
  });

  return {
    /** Asks everybody else on a seat. */
    async invite(time: Date): Promise<void> {
      const receiverList = seats.all.peek().flatMap(({ micUid }) => (micUid && micUid !== currentUserId.peek() ? [micUid] : []));
      await send({ inviteTime: BigInt(time.getTime() / SECOND), step: { case: 'invite', value: { receiverList } } });
    },
  };
}
