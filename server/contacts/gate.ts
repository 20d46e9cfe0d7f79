import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { PeerType } from '#proto/messenger/peer_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { needPerson } from '#server/profile/people';
import { messagePrivacy } from '#server/profile/privacy';
import { isBlockBetween, needNoBlock } from './follows';

/** So many times a day somebody may turn to a person who doesn't answer. */
const UNANSWERED = 10;

const closedTo = {
  FRIENDS_PRIVACY_LIMIT: 'Not sent: this user only takes private messages from friends',
  FOLLOWING_PRIVACY_LIMIT: 'Not sent: this user only takes private messages from people they follow',
} as const;

/**
 * Whether `to` knows who turns to them: they follow them, have written themselves, or got a gift, or there was an order
 * between the two. What only the stranger does, such as to follow, opens nothing.
 */
export function isKnown({ database }: Service, uid: bigint, to: bigint): boolean {
  return Boolean(
    database.get(
      `SELECT 1 WHERE EXISTS (SELECT 1 FROM follow WHERE uid = ?2 AND target = ?1 AND NOT ended)
         OR EXISTS (SELECT 1 FROM message WHERE receiver = ?1 AND sender = ?2 AND receiver_kind = ?3 AND said)
         OR EXISTS (SELECT 1 FROM gift_record WHERE sender = ?1 AND receiver = ?2)
         OR EXISTS (SELECT 1 FROM companion_order WHERE uid = ?1 AND companion_uid = ?2 AND paid_at IS NOT NULL)
         OR EXISTS (SELECT 1 FROM companion_order WHERE uid = ?2 AND companion_uid = ?1 AND paid_at IS NOT NULL)`,
      [uid, to, PeerType.USER],
    ),
  );
}

/** Whether somebody has turned often enough for today to a person who doesn't know them. */
export function isTooMuch(service: Service, uid: bigint, to: bigint): boolean {
  const { count } = service.database.get<{ count: bigint }>(
    // What somebody tells their own devices, such as that they have deleted something, doesn't reach the other.
    `SELECT count(*) AS count FROM message WHERE receiver = ?1 AND sender = ?2 AND receiver_kind = ?3 AND sent_at > ?4
       AND EXISTS (SELECT 1 FROM message_stream WHERE message_id = id AND kind = ?3 AND owner = ?1)`,
    [to, uid, PeerType.USER, service.now() - DAY_MS],
  )!;
  return count >= UNANSWERED && !isKnown(service, uid, to);
}

export function needPatience(service: Service, uid: bigint, to: bigint): void {
  if (isTooMuch(service, uid, to)) throw refusal(Code.ResourceExhausted, 'SEND_IM_LIMIT', 'Sent too soon, please try again later');
}

/**
 * The gate for all that reaches a person by another's doing: words, calls, invitations, offers. Refuses what goes across
 * a block, what the person takes from friends alone, and too much from a stranger.
 */
export function needWay(service: Service, uid: bigint, to: bigint): void {
  needPerson(service, to);
  needNoBlock(service, uid, to);
  const privacy = messagePrivacy(service, to, uid);
  if (privacy) throw refusal(Code.PermissionDenied, privacy, closedTo[privacy]);
  needPatience(service, uid, to);
}

/** The same as a question, for what goes to many at once and leaves out who doesn't want it. */
export const hasWay = (service: Service, uid: bigint, to: bigint): boolean =>
  !isBlockBetween(service, uid, to) && !messagePrivacy(service, to, uid) && !isTooMuch(service, uid, to);
