/*
 * Lets a mentor invite a newcomer as confidant, and the newcomer accept or reject. Sending checks
 * the pair, closes an earlier invitation, sends a message and stores its id in the row of the
 * pair; an answer has to name that same id. Accepting sets since, which makes the bond count,
 * brings the two closer, pays the mentor for steps already reached, and closes what other mentors
 * have asked. Changes to the messages and to the row happen in one transaction, so that they don't
 * drift apart.
 */
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { CloseFriendInvitationMessageInvitationStatus as Status } from '#proto/messenger/invitations_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { deleteForOneself } from '#server/chat/deleting';
import { changeContent, sendMessage, user } from '#server/chat/messages';
import { receiverOf } from '#server/chat/sending';
import { isNew } from '#server/profile/people';
import { type Bond, bondOf, hasConfidant, haveTalked } from './confidantProposals';
import { bringCloser, closenessOf, levelFor } from './intimacy';
import { rewardSteps, unmarkNewcomer } from './rewards';

/** What it is worth to two people that one takes the other along */
const CLOSER = 50;
/**
 * The refusal below names this number in its text, so change both together.
 */
const MOST_A_DAY = 3;

/**
 * Rewrites the content of the invitation message in place. A bond that has only a hint has no
 * message_id, and then nothing happens.
 */
const setStatus = (service: Service, { mentor, uid, message_id }: Bond, invitationStatus: Status) =>
  message_id &&
  changeContent(service, message_id, {
    case: 'closeFriendInvitationMessage',
    value: { invitationStatus, invitationSender: mentor, invitationReceiver: uid },
  });

/**
 * The hint is deleted for the mentor alone, who is its owner. Without a hint nothing happens.
 */
const withdrawProposal = (service: Service, { mentor, proposal_id }: Bond) => proposal_id && deleteForOneself(service, mentor, proposal_id);

export function answerConfidant(service: Service, uid: bigint, mentor: bigint, messageId: bigint, accept: boolean): void {
  const { database, now } = service;
  // Only the latest invitation can be answered, and once: a newer one replaces message_id, a
  // rejection empties it, and acceptance sets since. An answer to an older message therefore ends
  // in INVITE_NOT_FOUND.
  const bond = bondOf(service, mentor, uid);
  if (!bond || bond.message_id !== messageId || bond.since)
    throw refusal(Code.NotFound, 'INVITE_NOT_FOUND', 'This invitation isn’t there any more');
  receiverOf(service, uid, { type: PeerType.USER, id: mentor });
  database.transaction(() => {
    setStatus(service, bond, accept ? Status.ACCEPT : Status.REJECT);
    // The row stays after a rejection. It keeps proposeConfidant from hinting at the same pair
    // again, while the mentor is still free to send another invitation.
    if (!accept) return database.run('UPDATE confidant SET message_id = NULL WHERE mentor = ? AND uid = ?', [mentor, uid]);
    // This has to come first: the mentor is paid only for a confidant, and that is who has since
    // set. It also keeps this row out of the open ones that are closed below.
    database.run('UPDATE confidant SET since = ? WHERE mentor = ? AND uid = ?', [now(), mentor, uid]);
    unmarkNewcomer(service, mentor, uid, false);
    bringCloser(service, mentor, uid, CLOSER);
    // They may have been close before.
    rewardSteps(service, mentor, uid, levelFor(closenessOf(service, mentor, uid)));
    // One is enough: what others have asked is answered with it.
    const others = database.all<Bond>('SELECT * FROM confidant WHERE uid = ? AND since IS NULL', [uid]);
    // The messages are reached through the ids in the rows, so this has to run before the rows are
    // deleted.
    for (const other of others) {
      setStatus(service, other, Status.INVALID);
      withdrawProposal(service, other);
      unmarkNewcomer(service, other.mentor, uid, true);
    }
    database.run('DELETE FROM confidant WHERE uid = ? AND since IS NULL', [uid]);
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(CloseFriend.method.sendInvitation, ({ receiverUid }, context) => {
    // The mentor is whoever calls. Everything up to the transaction only checks, so a refusal
    // leaves neither a message nor a changed row behind.
    const mentor = callerOf(context);
    const { id: uid } = receiverOf(service, mentor, { type: PeerType.USER, id: receiverUid });
    if (!haveTalked(service, mentor, uid))
      throw refusal(Code.FailedPrecondition, 'TOO_FEW_MESSAGES', 'Talk first: at least three messages, from both sides');
    if (hasConfidant(service, uid)) throw refusal(Code.AlreadyExists, 'HAS_CONFIDANT', 'They have a confidant already');
    if (!isNew(service, uid)) throw refusal(Code.FailedPrecondition, 'NOT_NEW', 'They are not new here any more');
    // Counts bonds accepted within the last day, not invitations sent. With two of them another
    // invitation goes out; with three it is refused until the oldest is more than a day old.
    const taken = database.all('SELECT 1 FROM confidant WHERE mentor = ? AND since > ?', [mentor, now() - DAY_MS]);
    if (taken.length >= MOST_A_DAY) throw refusal(Code.ResourceExhausted, 'CONFIDANTS_TODAY', 'You can take up to 3 newcomers along a day');
    const before = bondOf(service, mentor, uid);
    database.transaction(() => {
      // An accepted bond can't get here, as hasConfidant has refused it above. What is left is a
      // hint, an open invitation or a rejected one; closing it leaves one invitation to answer.
      if (before) {
        setStatus(service, before, Status.INVALID);
        withdrawProposal(service, before);
      }
      const { messageId } = sendMessage(service, {
        sender: user(mentor),
        receiver: user(uid),
        payload: {
          content: { case: 'closeFriendInvitationMessage', value: { invitationSender: mentor, invitationReceiver: uid } },
        },
      });
      // A row may exist from a hint or an earlier invitation, and is then reused. Its proposal_id
      // is emptied because that hint has just been withdrawn.
      database.run(
        'INSERT INTO confidant (mentor, uid, message_id) VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET message_id = ?3, proposal_id = NULL',
        [mentor, uid, messageId],
      );
    });
    return {};
  });

  router.rpc(CloseFriend.method.replyInvitation, ({ senderUid, isAccepted, messageId }, context) => {
    // The caller stands for the newcomer and senderUid for the mentor. A mentor who calls this
    // with their own invitation looks for a row with the roles reversed, and so can't accept for
    // the other.
    answerConfidant(service, callerOf(context), senderUid, messageId, isAccepted);
    return {};
  });
}
