/*
 * Sends messages of many kinds through a test service and reads them back as their receiver would.
 * The synced messages are turned into stored ones, then checked twice: each must have a card of
 * its own, and each must give the expected line in the list of chats. A check in the other
 * direction finds kinds that have a card but were not sent, so that a new kind can't be forgotten
 * here.
 */
import { expect, test } from 'vitest';
import { mentionPlainText } from '#core/mentions';
import { currentUserId } from '#core/session';
import { setLanguage } from '#l10n';
import { Messenger } from '#proto/messenger/messenger_pb';
import { sendEveryKind } from '#server/chat/testing';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { cardOf } from './cards/MessageCard';
import { previewOf } from './list/preview';
import { getChatInfo } from './store/chats';
import { kinds } from './store/kinds';
import { type ChatMessage, type MessageKind, messageOfSync } from './store/message';
import { updateFromMessage } from './store/updateFromMessage';

const service = await connectToService();

/** What the list of chats and the notices say of a message: a mark for what it is, and words. */
function lineOf(message: ChatMessage): string {
  // A preview is made from a chat, not from a message, so the message is first worked into its
  // chat's info.
  const { icon, tag, sender, text = '' } = previewOf(updateFromMessage(getChatInfo(message.sessionId), message));
  // Parts that are missing drop out before joining: a sender Ana with the text Hi gives "Ana: Hi",
  // and without a sender neither a colon nor a spare space is left.
  return [icon, tag, sender && `${sender}:`, mentionPlainText(text)].filter(Boolean).join(' ');
}

test('every kind of message has a card, and reads in one line wherever it is told of', async () => {
  const [ana, ben] = [signedInPerson(service), signedInPerson(service, { nickname: 'Ben' }, { chat: Messenger })];
  await setLanguage('en');
  // From here on the messages are seen with Ben's eyes, so what Ana sent him counts as somebody
  // else's.
  currentUserId.value = ben.uid;
  const { groupId } = await sendEveryKind(service, ana.uid, ben.uid);
  const own = await ben.chat.sync({ sequenceId: 0n });
  const inGroup = await ben.chat.syncGroupMessage({ group: { groupId } });
  // Ben's own messages come before those of the group, and the long list below relies on that
  // order.
  const messages = [...own.syncMessages, ...(inGroup.result?.syncMessages ?? [])].map((each) => messageOfSync(each));

  // A made-up kind yields the view that stands in for missing cards; the checks below compare with
  // it by identity.
  const { view: unsupported } = cardOf({ ...messages[0]!, kind: 'unknown' });
  expect(messages.filter((message) => cardOf(message).view === unsupported)).toEqual([]);
  const sent = messages.map(({ kind }) => kind);
  const withCard = (Object.keys(kinds) as MessageKind[]).filter((kind) => cardOf({ ...messages[0]!, kind }).view !== unsupported);
  // A tip is exempt, as the device makes it itself and the service doesn't send it.
  expect(withCard.filter((kind) => kind !== 'tip' && !sent.includes(kind))).toEqual([]);
  // The whole list is compared in order, so another message sent by sendEveryKind needs its line
  // at the same place here.
  expect(messages.map((message) => `${message.kind}: ${lineOf(message)}`)).toEqual([
    'textMessage: Hi! See https://example.com',
    'textMessage: Hello',
    'newFollowerMessage: I follow you now!',
    "newFollowerMessage: We are friends now~ Let's chat",
    'linkContentMessage: [Link] Come! http://localhost:4000/#/channel_live?channel_id=1',
    'imageMessage: [Photo]',
    'audioMessage: [Voice]',
    'videoMessage: [Video]',
    'powerEmoji: [Sticker]',
    'gifEmojiMessage: [Game]',
    'question: [Q&A] Which do you like better?',
    'commonShareMessage: [Post] Tea time',
    'commonShareMessageV2: [Link] Ranking of the week',
    'gameTagMessage: [Game card]',
    'championGameInvite: Come join my 5V5 Classic team to win big prizes.',
    'championTeamApply: Hi, I want to join your team. Do you want to team up with me?',
    'championMatch: Match found',
    'imageText: Tea festival',
    'imageTextV2: [Tea for everybody]',
    'localizableMessage: The festival begins',
    'localizableHtmlMessage: [Link]',
    'channelShareMessage: Ana invited me into the room',
    'textMessage: Who comes?',
    'replyMessage: I do',
    'gameInviteMessage: [Waiting for you to accept] Ana invited me to play Ludo',
    'gameInviteMessage: Ana invited me to play Chat',
    'closeFriendInvitationMessage: Confidant invitation',
    'relationBindMsg: [You received an invitation]',
    'officialChatMessage: You two have come closer: level 5',
    'imGiftMessage: gift',
    'tapWantedMessage: Shall we play together?',
    'accompanyOrderSystemMessage: [Playmate order]',
    'ovoChat: You saw each other for the first time',
    'callRecord: [Video call]',
    'coupleMessage: [CP level up💗]',
    'groupInviteMessage: [You are invited to join Tea friends]',
    'groupSystemMessage: Ana created the group',
    'groupSystemMessage: Ben joined the group',
    'groupGameInviteMessage: Ana: [Team invitation] Chat',
    'groupClubMessage: Tea friends are a club now',
    'atMessage: Ana: @Ben are you there?',
  ]);
});
