import type { Payload } from '#proto/messenger/message_pb';

export type Kind = NonNullable<Payload['content']['case']>;

/** What people say and show themselves, and what somebody who has closed the app reads of it where it has no words. */
export const personal = {
  atMessage: 'New message',
  audioMessage: '[Voice]',
  championGameInvite: 'Play the tournament',
  channelShareMessage: 'Come to my room',
  commonShareMessage: 'New message',
  commonShareMessageV2: 'New message',
  gameTagMessage: 'New message',
  gifEmojiMessage: '[Sticker]',
  imageMessage: '[Photo]',
  powerEmoji: '[Sticker]',
  question: 'New message',
  replyMessage: 'New message',
  textMessage: 'New message',
  videoMessage: '[Video]',
} as const satisfies { readonly [Name in Kind]?: string };
export type Personal = keyof typeof personal;

export const isPersonal = (kind: Kind | undefined): kind is Personal => kind !== undefined && Object.hasOwn(personal, kind);

/** The same for what comes from the service alone. Most of it is told in another way, or waits until it is seen. */
export const official: Readonly<Record<Exclude<Kind, Personal>, string | undefined>> = {
  gameInviteMessage: 'Shall we play?',
  imGiftMessage: 'Gift',
  accompanyOrderSystemMessage: undefined,
  callRecord: undefined,
  championMatch: undefined,
  championTeamApply: undefined,
  closeFriendInvitationMessage: undefined,
  coupleMessage: undefined,
  delete: undefined,
  deleted: undefined,
  followInviteMsg: undefined,
  groupClubMessage: undefined,
  groupGameInviteMessage: undefined,
  groupInviteMessage: undefined,
  groupSystemMessage: undefined,
  imageText: undefined,
  imageTextV2: undefined,
  linkContentMessage: undefined,
  linkMessage: undefined,
  localizableHtmlMessage: undefined,
  localizableMessage: undefined,
  newFollowerMessage: undefined,
  newMemberMessage: undefined,
  notShowMessage: undefined,
  officialChatMessage: undefined,
  ovoChat: undefined,
  pullLogMessage: undefined,
  relationBindMsg: undefined,
  tapWantedMessage: undefined,
  trueWord: undefined,
  updateMessages: undefined,
  welcomeMessage: undefined,
};
