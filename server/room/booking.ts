/*
 * Checks an invitation to play, or the answer to one, before it goes on, and rebuilds it from what
 * the server knows. An invitation leaves one row in booking for each receiver; an answer removes
 * the answering person's row. The sender, nickname and gender come from the caller's profile and
 * never from the message.
 */
import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { type ChannelGangUpBooking, ChannelGangUpBookingSchema } from '#proto/channel/chat_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import type { Room } from './rooms';
import { seatsOf } from './seats';

/** Whoever hasn't answered by then has left the app, or the game is over. */
const OPEN_MS = 3 * DAY_MS;

/**
 * Covers both directions: invitations the person got and those they sent.
 */
export const forgetPerson = ({ database }: Service, uid: bigint): void =>
  void database.run('DELETE FROM booking WHERE receiver = ?1 OR sender = ?1', [uid]);

/** An invitation to play at some time, for others on seats alone, or the person's own answer to one. */
export function soundBooking(service: Service, room: Room, uid: bigint, booking: ChannelGangUpBooking): ChannelGangUpBooking {
  const { nickname, gender: known } = userInfoOf(service, uid);
  const gender = Number(known);
  const { step, inviteTime } = booking;
  const about = { tabId: Number(room.tab_id), inviteTime };
  const { database, now } = service;
  if (step.case === 'accept' || step.case === 'reject') {
    // The deletion is also the check: if no row goes, there was no such invitation. So each one
    // can be answered once, and only with the same sender, room and time.
    const wasAsked = database.run('DELETE FROM booking WHERE receiver = ? AND sender = ? AND room_id = ? AND time = ?', [
      uid,
      booking.senderUid,
      room.id,
      inviteTime,
    ]);
    if (!wasAsked) throw refusal(Code.NotFound, 'INVITATION_NOT_FOUND', 'This invitation isn’t there any more');
    const answer = { uid, nickname, gender };
    const given = step.case === 'accept' ? ({ case: 'accept', value: answer } as const) : ({ case: 'reject', value: answer } as const);
    return create(ChannelGangUpBookingSchema, { ...about, senderUid: booking.senderUid, step: given });
  }
  // Empty seats have no micUid and drop out, as does the caller.
  const others = seatsOf(service, room.id).flatMap(({ micUid }) => (micUid && micUid !== uid ? [micUid] : []));
  // Keeps only the requested people who are on seats. A message without a step has no list, so it
  // ends in the refusal below.
  const receiverList = others.filter((other) => step.value?.receiverList.includes(other));
  if (!receiverList.length) throw refusal(Code.FailedPrecondition, 'NOBODY_ON_MIC', 'Nobody is on the mic');
  // Old invitations of all rooms are cleared here, whenever somebody sends a new one.
  database.run('DELETE FROM booking WHERE asked_at < ?', [now() - OPEN_MS]);
  for (const receiver of receiverList) {
    // Inviting again for the same key replaces the row and renews its time instead of failing.
    database.run('INSERT OR REPLACE INTO booking VALUES (?, ?, ?, ?, ?)', [receiver, uid, room.id, inviteTime, now()]);
  }
  return create(ChannelGangUpBookingSchema, {
    ...about,
    senderUid: uid,
    step: { case: 'invite', value: { senderUid: uid, receiverList, gender } },
  });
}
