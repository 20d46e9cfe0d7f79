/*
 * Sends a greeting from one group member to another who has joined, as an ordinary group message
 * that mentions the newcomer. The route only takes the caller and language from the context;
 * welcome checks both people, chooses the words and hands the message to sendMessage.
 */
import { Code } from '@connectrpc/connect';
import { mentionTag } from '#core/mentions';
import { Messenger } from '#proto/messenger/messenger_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { group, sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { userInfoOf } from '#server/profile/people';
import { isPresent, memberOf, needVoice } from './groups';

const words = ['Welcome! 👏', 'Good to have you here! 👋', 'Hello! What are you up to today? 😊'];

/** Says hello to a new member before everybody, once for each time that they come. */
export function welcome(service: Service, groupId: bigint, uid: bigint, toUid: bigint, language: string) {
  needVoice(service, groupId, uid);
  const newcomer = memberOf(service, groupId, toUid);
  if (!isPresent(newcomer)) throw refusal(Code.FailedPrecondition, 'HAS_LEFT_GROUP', 'This person is not here any more');
  // The same two people get the same greeting each time: uid 7 and toUid 9 make 16, and 16 % 3 = 1
  // picks the second one.
  const text = named(words[Number((uid + toUid) % BigInt(words.length))]!, language);
  const content = `${mentionTag(toUid, userInfoOf(service, toUid).nickname ?? '')} ${text}`;
  // Device, clientId and clientTime are made from the group, the newcomer and the time of joining.
  // A repeated welcome therefore carries the same three values, and joining again changes
  // clientTime.
  return sendMessage(service, {
    sender: user(uid),
    receiver: group(groupId),
    payload: { content: { case: 'atMessage', value: { content, atUidList: [toUid] } } },
    device: `welcome ${groupId}`,
    clientId: toUid,
    clientTime: newcomer.joined_at,
  });
}

export function routes(router: Router, service: Service) {
  router.rpc(Messenger.method.sendWelcomeMessage, ({ groupId, toUid }, context) =>
    welcome(service, groupId, callerOf(context), toUid, languageOf(context)),
  );
}
