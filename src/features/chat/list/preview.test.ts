/*
 * Checks the line under a chat's name, one table row per rule: the chat goes through previewOf
 * with a fixed time, and the whole result is compared. The English texts are expected word for
 * word, so the language has to be loaded before the rows run.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { beforeAll, expect, test } from 'vitest';
import { currentUserId } from '#core/session';
import { setLanguage } from '#l10n';
import { PayloadSchema } from '#proto/messenger/message_pb';
import { type ChatInfo, getChatInfo } from '../store/chats';
import { latestOf, previewOf } from './preview';

const ME = 7n;
/**
 * Milliseconds, while the times inside an invitation are seconds.
 */
const NOW = 1_000_000;
beforeAll(async () => {
  currentUserId.value = ME;
  await setLanguage('en');
});

type Content = NonNullable<MessageInitShape<typeof PayloadSchema>['content']>;
const chat = (sessionId: string, content: Content, more: Partial<ChatInfo> = {}): ChatInfo => ({
  ...getChatInfo(sessionId),
  title: 'Ben',
  senderUid: 8n,
  senderName: 'Cleo',
  payload: create(PayloadSchema, { content }),
  ...more,
});
const text = { case: 'textMessage', value: { content: 'Hi' } } as const;
/**
 * Created at second 900: with 200 seconds to live it ends at 1,100,000 ms, after NOW, and is open.
 * With 100 it ends at exactly 1,000,000, which is already over, as the end itself no longer
 * counts. An expireTime of 0 means no end.
 */
const invitation = (status: number, expireTime: number) =>
  ({ case: 'gameInviteMessage', value: { tabName: 'Ludo', createTime: 900n, expireTime, status } }) as const;
const answer = (writer: bigint) =>
  ({
    case: 'replyMessage',
    value: { originMessage: { sender: { id: writer } }, replyPayload: { content: text } },
  }) as const;

// The gift rows pair gift 4 with last read 3, so the gift is still unread. toEqual treats a key
// that is undefined like one that is absent, so the row with an undefined tag only demands that no
// tag shows.
test.each<[string, ChatInfo, ReturnType<typeof previewOf>]>([
  ['one person needs no name', chat('8_1', text), { text: 'Hi' }],
  ['in a group the writer is named', chat('5_3', text), { sender: 'Cleo', text: 'Hi' }],
  ['but not oneself', chat('5_3', text, { senderUid: ME }), { text: 'Hi' }],
  ['a draft goes before all', chat('8_1', text, { draft: 'So' }), { icon: 'draft', text: 'So' }],
  ['but is no news', latestOf(chat('8_1', text, { draft: 'So', giftMsgServerMsgId: 4n, lastReadMsgId: 3n })), { text: 'Hi' }],
  ['a gift that waits is newer than the text', chat('8_1', text, { giftMsgServerMsgId: 4n, lastReadMsgId: 3n }), { icon: 'gift' }],
  ['an answer to oneself is marked', chat('8_1', answer(ME)), { tag: '[Reply]', text: 'Hi' }],
  ['an answer to another is not', chat('5_3', answer(9n)), { tag: undefined, sender: 'Cleo', text: 'Hi' }],
  [
    'an open invitation waits',
    chat('8_1', invitation(1, 200)),
    { tag: '[Waiting for you to accept] Ben invited me to play Ludo', changesAt: 1_100_000 },
  ],
  ['and ends by itself', chat('8_1', invitation(1, 100)), { text: '[Expired] Ben invited me to play Ludo' }],
  ['one without an end never does', chat('8_1', invitation(1, 0)), { text: 'Ben invited me to play Ludo' }],
  ['what a newer app sent says so', chat('8_1', { case: undefined }), { text: 'Unsupported message type' }],
])('%s', (_, given, expected) => {
  expect(previewOf(given, NOW)).toEqual(expected);
});
