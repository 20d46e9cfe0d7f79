/*
 * Handles sending, syncing and marking as read for chats between two people and in groups. A sent
 * message passes the permission checks of receiverOf, then the follower check for media, then the
 * steps that settle its sound and link preview, before sendMessage stores it. Notices, closeness
 * and the confidant proposal follow only for a message that is new. The sync routes check
 * membership where it is needed and leave the reading to syncStream, which works on the stream of
 * one person or one group.
 */
import { Code } from '@connectrpc/connect';
import { GroupAttribute } from '#proto/group/enums_pb';
import { MessageScene, type Payload } from '#proto/messenger/message_pb';
import { Messenger, ReadTargetType, SendMessageSource, type SyncMode } from '#proto/messenger/messenger_pb';
import { type Peer, PeerType } from '#proto/messenger/peer_pb';
import { callerOf, deviceOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { proposeConfidant } from '#server/contacts/confidantProposals';
import { follows } from '#server/contacts/follows';
import { needWay } from '#server/contacts/gate';
import { bringCloser } from '#server/contacts/intimacy';
import { groupOf, memberOf, needMember, needVoice } from '#server/groups/groups';
import { announceMentions, announceMessage } from './announcing';
import { withPreview } from './linkPreview';
import { type End, group, markGroupRead, markRead, messageOf, sendMessage, user } from './messages';
import { soundPayload } from './payloads';
import { maxSequence, syncStream } from './streams';

/** The other side, when the sender may write there. */
export function receiverOf(service: Service, uid: bigint, receiver: Pick<Peer, 'id' | 'type'> | undefined): End {
  // A group asks whether the sender may speak there, a person whether there is a way to write to
  // them. Any other or absent receiver type becomes user 0 and goes through needWay as well.
  if (receiver?.type === PeerType.GROUP) {
    needVoice(service, receiver.id, uid);
    return group(receiver.id);
  }
  const to = receiver?.type === PeerType.USER ? receiver.id : 0n;
  needWay(service, uid, to);
  return user(to);
}

export const notShown = () => refusal(Code.PermissionDenied, 'NOT_FOLLOWED', 'Pictures and voice messages go to people who follow you');

/** What nobody gets to see or hear from somebody whom they don't follow */
const shown: readonly Payload['content']['case'][] = ['imageMessage', 'audioMessage', 'videoMessage'];

/** What only the service can tell in full */
const completed: readonly Payload['content']['case'][] = ['linkContentMessage', 'question', 'gifEmojiMessage', 'channelShareMessage'];

/** How much of a public group's talk others may see */
const PREVIEW = { mode: { case: 'limit', value: 30 } } as SyncMode;

export function routes(router: Router, service: Service) {
  router.rpc(Messenger.method.sendMessage, ({ receiver, payload, clientMessageId, clientTime, source }, context) => {
    const sender = user(callerOf(context));
    const to = receiverOf(service, sender.id, receiver);
    // The direction matters: it is the receiver who must follow the sender. Groups are exempt, as
    // membership and voice were settled by receiverOf.
    if (to.type === PeerType.USER && shown.includes(payload?.content.case) && !follows(service, to.id, sender.id)) throw notShown();
    const sound = soundPayload(service, payload, sender, to);
    // Who can be hired sees that a customer writes.
    const isCustomer = source === SendMessageSource.GAME_ACCOMPANY;
    const messageScene = isCustomer ? MessageScene.MESSAGE_SCENE_FROM_ACCOMPANY : MessageScene.MESSAGE_SCENE_UNDEFINED;
    // When there is a preview, the content is stored as a link message in place of what was sent;
    // otherwise it stays as soundPayload returned it.
    const link = withPreview(service, sound, sender.id);
    const content = link ? ({ case: 'linkContentMessage', value: link } as const) : sound.content;
    // isNew is kept out of the reply and only steers what happens next.
    const { isNew, ...sent } = sendMessage(service, {
      sender,
      receiver: to,
      payload: { ...sound, content, messageScene },
      device: deviceOf(context),
      clientId: clientMessageId,
      clientTime,
    });
    // When sendMessage reports that the message isn't new, the sender still gets its details back,
    // but nobody is notified again and closeness doesn't grow a second time.
    if (isNew && to.type === PeerType.USER) {
      announceMessage(service, sender.id, to.id, sound);
      bringCloser(service, sender.id, to.id, 1);
      proposeConfidant(service, sender.id, to.id);
    }
    if (isNew && to.type === PeerType.GROUP) announceMentions(service, sender.id, to.id, sound);
    // The stored payload is read back only for the cases in the list above. For other content the
    // field stays undefined.
    return { ...sent, payload: completed.includes(content.case) ? messageOf(service, sent.messageId)?.payload : undefined };
  });

  router.rpc(Messenger.method.sync, ({ sequenceId, mode, reverse }, context) =>
    syncStream(service, user(callerOf(context)), sequenceId, mode, reverse),
  );
  router.rpc(Messenger.method.syncGroupMessage, ({ group: asked }, context) => {
    // A request without a group falls back to id 0 and sequence 0, and still has to pass the
    // checks below.
    const { groupId = 0n, sequenceId = 0n, mode, reverse = false, external } = asked ?? {};
    const uid = callerOf(context);
    // Who thinks about joining a public group may look at the latest messages.
    if (external && Number(groupOf(service, groupId).attribute) === GroupAttribute.PUBLIC)
      return { result: syncStream(service, group(groupId), 0n, PREVIEW, true, uid) };
    // Everybody else has to be a member, and only then do the caller's own position, mode and
    // direction count. The uid goes along as the reader because read marks and hidden messages in
    // a group differ from person to person.
    needMember(service, groupId, uid);
    return { result: syncStream(service, group(groupId), sequenceId, mode, reverse, uid) };
  });
  router.rpc(Messenger.method.getMaxImSequences, ({ conversations }, context) => {
    const uid = callerOf(context);
    // Somebody without a membership row gives undefined, and somebody who left has a gone value
    // other than 0, so both fail this test.
    const isIn = (groupId: bigint) => memberOf(service, groupId, uid)?.gone === 0n;
    // Groups that the caller isn't in are left out silently rather than refused. Without a list of
    // groups, the answer covers the caller's own stream, which holds their personal chats.
    const peers = conversations.case === 'groups' ? conversations.value.ids.filter(isIn).map(group) : [user(uid)];
    return { seqs: peers.map((peer) => ({ peer, sequence: maxSequence(service, peer) })) };
  });

  router.rpc(Messenger.method.read, ({ target, msgid, targetType }, context) => {
    const uid = callerOf(context);
    // For a group, target is the group's id and membership is checked first; otherwise it is the
    // id of the other person.
    if (targetType === ReadTargetType.Group) {
      needMember(service, target, uid);
      markGroupRead(service, uid, target, msgid);
    } else markRead(service, uid, target, msgid);
    return {};
  });
}
