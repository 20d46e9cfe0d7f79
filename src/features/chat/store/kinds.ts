import type { MessageKind } from './message';

interface Traits {
  /** Somebody has said or shown it themselves, and it isn't only told in their name. */
  readonly isSaid: boolean;
  /** It is words, which can be copied. */
  readonly isWritten?: true;
  /** One can answer it, so that it stands above the answer. */
  readonly mayAnswer?: true;
  /** It can go on to others. */
  readonly mayForward?: true;
  /** One can take it out of one's own sight. */
  readonly mayDelete?: true;
  /** Who keeps order in a group can take it away from everybody. */
  readonly mayWithdraw?: true;
}

const shown = { isSaid: true, mayAnswer: true, mayForward: true, mayDelete: true, mayWithdraw: true } as const;
const written = { ...shown, isWritten: true } as const;
const shared = { isSaid: true, mayForward: true, mayWithdraw: true } as const;
const proposed = { isSaid: true } as const;
const told = { isSaid: false } as const;

/** What each kind of message is to people. */
export const kinds: { readonly [Kind in MessageKind]: Traits } = {
  textMessage: written,
  atMessage: written,
  replyMessage: written,
  linkContentMessage: written,

  imageMessage: shown,
  audioMessage: shown,
  videoMessage: shown,
  powerEmoji: shown,
  gifEmojiMessage: { ...shown, mayForward: undefined }, // the throw counts only where it was made

  commonShareMessage: shared,
  commonShareMessageV2: shared,
  linkMessage: proposed,
  gameTagMessage: proposed,
  imGiftMessage: proposed,
  question: proposed,
  trueWord: proposed,

  channelShareMessage: { isSaid: true, mayWithdraw: true },
  gameInviteMessage: { isSaid: true, mayWithdraw: true },
  groupGameInviteMessage: proposed,
  groupInviteMessage: proposed,
  followInviteMsg: proposed,
  closeFriendInvitationMessage: proposed,
  relationBindMsg: proposed,
  championGameInvite: proposed,
  championTeamApply: proposed,
  championMatch: told,
  tapWantedMessage: proposed,

  imageText: { isSaid: false, isWritten: true, mayDelete: true, mayWithdraw: true },
  imageTextV2: told,
  localizableMessage: told,
  localizableHtmlMessage: told,
  officialChatMessage: told,
  newFollowerMessage: told,
  newMemberMessage: told,
  welcomeMessage: told,
  coupleMessage: told,
  accompanyOrderSystemMessage: told,
  callRecord: told,
  ovoChat: told,
  groupSystemMessage: told,
  groupClubMessage: told,
  tip: told,

  delete: told,
  deleted: told,
  updateMessages: told,
  pullLogMessage: told,
  notShowMessage: told,
  unknown: told,
};
