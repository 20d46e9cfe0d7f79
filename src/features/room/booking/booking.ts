/*
 * Carries proposals for another round as chat messages in the room, all of one kind with a step:
 * invite, accept or reject. `invite` sends the first step to the others on the seats; the listener
 * picks out invitations meant for this person, asks them, and sends back the second. Everything is
 * bound to the room's scope, which aborts requests under way and keeps an answer from being sent
 * after the room has ended.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { currentUserId } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import type { ChannelGangUpBooking, ChannelGangUpBookingSchema } from '#proto/channel/chat_pb';
import type { Gender } from '#proto/core/enums_pb';
import { showInTurn, showRequestError } from '#ui/overlay';
import type { Ground } from '../ground/ground';
import { keepInCalendar } from './calendar';
import { timeOf } from './times';

/** Agreeing on a time to play together again: invitations to those on the seats, and what the person answers. */
export function createBooking({ id: channelId, on, scope, seats }: Pick<Ground, 'id' | 'on' | 'scope' | 'seats'>) {
  const send = (value: MessageInitShape<typeof ChannelGangUpBookingSchema>) =>
    unaryCall(
      Channel.method.sendImMessage,
      { channelId, message: { content: { case: 'gangupBooking', value } } },
      { signal: scope.signal },
    );

  // Runs from the invitation to the reply; errors are left to the caller, which logs and shows
  // them.
  async function answer(invitation: ChannelGangUpBooking, gender?: Gender) {
    const { inviteTime, senderUid } = invitation;
    const time = timeOf(invitation);
    const { askToPlay } = await import('./askToPlay');
    const ask = async () => {
      const accepts = await askToPlay(senderUid, gender, time, scope);
      // Must come before sending: a dialog that closes without an answer gives undefined, which
      // would otherwise go out as a rejection.
      if (scope.ended) return;
      const mine = { uid: currentUserId.peek() };
      // The time and the sender are repeated from the invitation, so that the reply tells which
      // proposal it belongs to.
      await send({ inviteTime, senderUid, step: accepts ? { case: 'accept', value: mine } : { case: 'reject', value: mine } });
      // Reached only if the reply was sent; a failed one leaves the calendar untouched.
      if (accepts) keepInCalendar(time, channelId);
    };
    // The question is void once the room has ended or the proposed time has come.
    await showInTurn(ask, { kind: 'request', when: () => !scope.ended && Date.now() < time.getTime() });
  }

  on('channelImMessage', ({ sender, message }) => {
    if (message?.content.case !== 'gangupBooking') return;
    const { step, senderUid } = message.content.value;
    const me = currentUserId.peek();
    // Replies pass through the same channel and are ignored here, as are one's own invitations and
    // those addressed to others.
    if (step.case !== 'invite' || senderUid === me || !step.value.receiverList.includes(me)) return;
    answer(message.content.value, sender?.gender).catch((error) => {
      logWarn('booking', 'the answer was not sent', error);
      showRequestError(error);
    });
  });

  return {
    /** Asks everybody else on a seat. */
    async invite(time: Date): Promise<void> {
      const receiverList = seats.all.peek().flatMap(({ micUid }) => (micUid && micUid !== currentUserId.peek() ? [micUid] : []));
      // The message counts in seconds. BigInt throws on a fraction, so the time must lie on a
      // whole second, as the offered half hours do.
      await send({ inviteTime: BigInt(time.getTime() / 1000), step: { case: 'invite', value: { receiverList } } });
    },
  };
}
