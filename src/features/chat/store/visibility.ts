import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { type ImCallVideoRecordMessage, CallVideoRecordPeerStatus as Outcome } from '#proto/messenger/basic_contents_pb';
import type { Payload } from '#proto/messenger/message_pb';
import {
  GroupSystemMessageGroupMessageType as GroupNotice,
  OfficialChatMessageOfficialType as Official,
} from '#proto/messenger/notices_pb';
import { type ChatMessage, isCommand, isForMe, isMine, MessageStatus } from './message';

/** Whether a conversation shows a message: commands, deleted ones and what concerns others alone stay out of sight. */
export function isShown(message: ChatMessage): boolean {
  const { payload, status, kind } = message;
  if (status === MessageStatus.deleted || isCommand(message) || !isForMe(message)) return false;
  if (kind === 'notShowMessage' || kind === 'welcomeMessage') return false;
  if (payload.content.case !== 'groupSystemMessage') return true;
  const { groupMessageType, target } = payload.content.value;
  const isMuting = [GroupNotice.MESSAGE_GROUP_MEMBER_MUTE, GroupNotice.MESSAGE_GROUP_MEMBER_MUTE_CANCEL].includes(groupMessageType);
  return !isMuting || target === currentUserId.peek();
}

/** Whether a message tells this person that they were put out of a group. */
export const tellsOfRemoval = ({ content }: Payload): boolean =>
  content.case === 'groupSystemMessage' &&
  content.value.groupMessageType === GroupNotice.MESSAGE_KICKED_OUT &&
  content.value.target === currentUserId.peek();

/** Whether who was called has to hear of a call: they know of one that they answered or refused. */
export const wasMissed = ({ receiver }: ImCallVideoRecordMessage): boolean =>
  receiver?.status === Outcome.STATUS_NOT_CONNECTED || receiver?.status === Outcome.STATUS_OTHER_PARTY_CANCELLED;

/** Whether a message waits for this person until they have seen it. */
export function countsAsUnread(message: ChatMessage): boolean {
  if (message.isLocal || message.hasRead || isMine(message) || !isShown(message)) return false;
  const { content } = message.payload;
  if (content.case === 'callRecord') return wasMissed(content.value);
  if (content.case === 'officialChatMessage')
    return content.value.body.case !== 'htmlText' && content.value.officialType !== Official.TYPE_FOLLOW;
  if (content.case !== 'groupSystemMessage') return true;
  return content.value.operator !== currentUserId.peek() && content.value.groupMessageType !== GroupNotice.MESSAGE_GROUP_DELETE_MESSAGE;
}

/** A time stands over a message that comes more than five minutes after the one before; over the first one, once it is that old. */
export const startsNewTime = (message: ChatMessage, before: ChatMessage | undefined): boolean =>
  Math.abs(message.time - (before?.time ?? correctedNow())) > 300_000;
