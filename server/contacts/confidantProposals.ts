/*
 * Finds out whether two people could become mentor and newcomer, and hints at it to the mentor.
 * proposeConfidant takes the two in either order, works out the roles, and leaves a row in
 * confidant that points to the hint. The same row later carries the invitation and the time of the
 * answer, so there is one row for a pair from the hint to the bond. The other functions are the
 * checks that sending and answering an invitation rely on too.
 */
import { OfficialChatMessageOfficialType as Official } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { isNew } from '#server/profile/people';
import { markNewcomer } from './rewards';

/**
 * Counted over both sides together. The refusal in sendInvitation spells the number out, so change
 * both.
 */
const LEAST_MESSAGES = 3;

/**
 * A row of confidant. since is null until the newcomer accepts, message_id is the invitation that
 * waits for an answer, and proposal_id is the hint to the mentor. A row with all three null is
 * left after a rejected invitation.
 */
export interface Bond {
  mentor: bigint;
  uid: bigint;
  message_id: bigint | null;
  proposal_id: bigint | null;
  since: bigint | null;
}

/**
 * Grouping by sender gives one row for each side that has written, so two rows mean that both
 * have. Two messages and one back are enough; three without a reply give one row and fail, and one
 * from each side makes only 2.
 */
export function haveTalked({ database }: Service, one: bigint, other: bigint): boolean {
  const counts = database.all<{ count: bigint }>(
    `SELECT count(*) AS count FROM message WHERE receiver_kind = ?3 AND sender_kind = ?3 AND status = 0
       AND ((sender = ?1 AND receiver = ?2) OR (sender = ?2 AND receiver = ?1)) GROUP BY sender`,
    [one, other, PeerType.USER],
  );
  return counts.length === 2 && counts.reduce((sum, { count }) => sum + Number(count), 0) >= LEAST_MESSAGES;
}

export const bondOf = ({ database }: Service, mentor: bigint, uid: bigint) =>
  database.get<Bond>('SELECT * FROM confidant WHERE mentor = ? AND uid = ?', [mentor, uid]);

export const hasConfidant = ({ database }: Service, uid: bigint) =>
  database.get('SELECT 1 FROM confidant WHERE uid = ? AND since IS NOT NULL', [uid]) !== undefined;

/** Proposes to who has been here for a while, once, to take a newcomer along with whom they have begun to talk. */
export function proposeConfidant(service: Service, one: bigint, other: bigint): void {
  // If the first is new, the roles are swapped. The next line then drops pairs that don't fit:
  // with two newcomers the mentor is new, and with two old hands the uid isn't.
  const [mentor, uid] = isNew(service, one) ? [other, one] : [one, other];
  // Any row for the pair ends it here, a rejected one too, which is what keeps the hint from
  // coming twice.
  if (!isNew(service, uid) || isNew(service, mentor) || bondOf(service, mentor, uid) || hasConfidant(service, uid)) return;
  if (!haveTalked(service, mentor, uid)) return;
  markNewcomer(service, mentor, uid);
  const body = { id: 'confidant_proposal', defaultValue: 'New here! Offer to take them along.' };
  // The hint stands in the conversation as if from the newcomer, but the mentor is named as its
  // one owner.
  const { messageId } = sendMessage(service, {
    sender: user(uid),
    receiver: user(mentor),
    owners: [user(mentor)],
    isRead: true,
    payload: {
      content: {
        case: 'officialChatMessage',
        value: { officialType: Official.TYPE_SEND_CLOSE_FRIEND_INVITATION, body: { case: 'text', value: body } },
      },
    },
  });
  // The id is kept so that the hint can be taken away once an invitation is sent or the newcomer
  // chooses somebody else.
  service.database.run('INSERT INTO confidant (mentor, uid, proposal_id) VALUES (?, ?, ?)', [mentor, uid, messageId]);
}
