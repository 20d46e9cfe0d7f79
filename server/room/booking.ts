import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { type ChannelGangUpBooking, ChannelGangUpBookingSchema } from '#proto/channel/chat_pb';
import { userInfoOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Service } from '#server/service';
import type { Room } from './rooms';
import { seatsOf } from './seats';

/** An invitation to play at some time, for others on seats alone, or the person's own answer to one. */
export function soundBooking(service: Service, room: Room, uid: bigint, booking: ChannelGangUpBooking): ChannelGangUpBooking {
  const { nickname, gender: known } = userInfoOf(service, uid);
  const gender = Number(known);
  const { step, inviteTime } = booking;
  const about = { tabId: Number(room.tab_id), inviteTime };
  if (step.case === 'accept' || step.case === 'reject') {
    const answer = { uid, nickname, gender };
    const given = step.case === 'accept' ? ({ case: 'accept', value: answer } as const) : ({ case: 'reject', value: answer } as const);
    return create(ChannelGangUpBookingSchema, { ...about, senderUid: booking.senderUid, step: given });
  }
  const others = seatsOf(service, room.id).flatMap(({ micUid }) => (micUid && micUid !== uid ? [micUid] : []));
  const receiverList = others.filter((other) => step.value?.receiverList.includes(other));
  if (!receiverList.length) throw refusal(Code.FailedPrecondition, 'NOBODY_ON_MIC', 'Nobody is on the mic');
  return create(ChannelGangUpBookingSchema, {
    ...about,
    senderUid: uid,
    step: { case: 'invite', value: { senderUid: uid, receiverList, gender } },
  });
}
