/*
 * Deletes messages for one person or for a whole group, and clears away what a person leaves
 * behind. A deletion is first recorded in the database and then sent on as a message of its own,
 * of the case "delete", so that devices learn of it through the same stream as of everything else.
 * The owners given to sendMessage decide who gets it: one person's devices, or the group when none
 * are given. The routes run both steps in one transaction.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { Group } from '#proto/group/group_pb';
import { type DeleteTargetSchema, MessageStatus } from '#proto/messenger/message_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { needMember, standsAbove } from '#server/groups/groups';
import { group, messageOf, sendMessage, user } from './messages';

const notThere = () => refusal(Code.NotFound, 'NO_MESSAGE', 'This message is not here any more');

/** Takes a message out of one person's own view, on all their devices. The other side keeps it. */
export function deleteForOneself(service: Service, uid: bigint, messageId: bigint) {
  const message = messageOf(service, messageId);
  if (message?.receiver.type === PeerType.GROUP) return hideInGroup(service, uid, message.receiver.id, messageId);
  // Only this person's own entry is matched, so the result also tells whether the message was ever
  // in their view. Somebody outside the conversation changes no row and gets the same answer as
  // for a message that does not exist.
  const hidden = service.database.run('UPDATE message_stream SET deleted = 1 WHERE message_id = ? AND kind = ? AND owner = ?', [
    messageId,
    PeerType.USER,
    uid,
  ]);
  if (!message || !hidden) throw notThere();
  // The conversation is named after the other side: for a message from 7 to 9 that is 9 when 7
  // deletes it, and 7 when 9 does.
  const other = message.sender.id === uid ? message.receiver : message.sender;
  return command(service, uid, other, { case: 'msgId', value: messageId });
}

/** The group's messages are the same for all, so who has hidden one is kept beside them, and told to their devices as a letter to themselves. */
function hideInGroup(service: Service, uid: bigint, groupId: bigint, msgId: bigint) {
  needMember(service, groupId, uid);
  // OR IGNORE lets somebody hide the same message twice without an error.
  service.database.run('INSERT OR IGNORE INTO group_message_hidden VALUES (?, ?)', [uid, msgId]);
  return command(service, uid, user(uid), { case: 'groupMsg', value: { msgId, groupId } });
}

/** Tells a person's own devices, in the conversation that it concerns, and nobody else. */
function command(
  service: Service,
  uid: bigint,
  other: { type: PeerType; id: bigint },
  target: MessageInitShape<typeof DeleteTargetSchema>['target'],
) {
  const payload = { content: { case: 'delete', value: { target: { target } } } } as const;
  // The receiver only says which conversation is meant; with this person as the sole owner, the
  // other side gets no entry.
  return sendMessage(service, { sender: user(uid), receiver: other, payload, owners: [user(uid)] });
}

/** Takes a message of a group back, for everybody. */
function withdraw(service: Service, uid: bigint, groupId: bigint, messageId: bigint) {
  needMember(service, groupId, uid);
  const message = messageOf(service, messageId);
  // The message must belong to the group named in the call, because rank is looked up in that
  // group. Otherwise, standing above somebody in one group would be enough to take back what they
  // wrote in another.
  if (message?.receiver.type !== PeerType.GROUP || message.receiver.id !== groupId) throw notThere();
  if (message.sender.id !== uid && !standsAbove(service, groupId, uid, message.sender.id))
    throw refusal(Code.PermissionDenied, 'NOT_YOURS', 'Only who wrote a message can take it back');
  // The row stays and only its status changes; the message sent next tells the group.
  service.database.run('UPDATE message SET status = ? WHERE id = ?', [MessageStatus.MESSAGE_STATUS_WITHDRAW, messageId]);
  const target = { target: { case: 'groupMsg', value: { msgId: messageId, groupId } } } as const;
  return sendMessage(service, { sender: user(uid), receiver: group(groupId), payload: { content: { case: 'delete', value: { target } } } });
}

/** What somebody has written to others stays with them. */
export function forgetPerson({ database }: Service, uid: bigint): void {
  // The person's own entries have to go first. The next statement deletes only messages that no
  // stream holds any more, and these entries would still hold them. A letter that the other side
  // still has in its stream is kept.
  database.run('DELETE FROM message_stream WHERE kind = ? AND owner = ?', [PeerType.USER, uid]);
  database.run(
    `DELETE FROM message WHERE (sender = ?1 OR receiver = ?1) AND NOT EXISTS (SELECT 1 FROM message_stream WHERE message_id = message.id)`,
    [uid],
  );
  database.run('DELETE FROM newcomer_call WHERE ? IN (newcomer, uid)', [uid]);
  database.run('DELETE FROM bother WHERE ? IN (uid, other)', [uid]);
  for (const table of ['greeting', 'greeting_choice', 'group_message_hidden', 'group_read'])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

export function routes(router: Router, service: Service) {
  // If sending the deletion fails, the change before it is undone too, so nothing is hidden or
  // withdrawn without the devices being told.
  const inOneGo = service.database.transaction;

  router.rpc(Messenger.method.deleteMessage, ({ target }, context) => {
    const uid = callerOf(context);
    const done = inOneGo(() => {
      switch (target?.target.case) {
        case 'msgId':
          return deleteForOneself(service, uid, target.target.value);
        case 'groupMsg':
          return withdraw(service, uid, target.target.value.groupId, target.target.value.msgId);
        case 'uid':
          return command(service, uid, user(target.target.value), target.target);
        default:
          throw notThere();
      }
    });
    // Both ids are those of the deletion that was sent, not of the message that was deleted.
    return { messageId: done.messageId, seqId: done.sequenceId };
  });

  router.rpc(Group.method.deleteGroupMessage, ({ groupId, msgId }, context) => {
    const done = inOneGo(() => withdraw(service, callerOf(context), groupId, msgId));
    return { msgId: done.messageId, seqId: done.sequenceId };
  });
}
