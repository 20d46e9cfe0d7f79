import { logInfo } from '#core/log';
import { setScopedTimeout } from '#core/scope';
import { createNewMark } from '#core/store/newMark';
import type { Room } from '#features/room/room';
import type { ChannelOnlineEvent_Enter_EnterWelcome as Welcome } from '#proto/channel/presence_pb';
import type { Gift } from '#proto/gift/gift_pb';

const offerMark = createNewMark('new_user_gift_offered');

/** What a new person can give to those on the seats without paying. Nothing once it was offered. */
export function firstGiftFrom(welcome: Welcome | undefined): Welcome | undefined {
  return welcome?.newUserDialogShow && offerMark.isDue() ? welcome : undefined;
}

/** Whether it is still to be offered. */
export const isFirstGiftDue = offerMark.isDue;
/** It is offered only once. */
export const noteFirstGift = offerMark.clear;

const ANSWER_MS = 2000;
const APPLAUSE_MS = 3000;

export interface FirstGift {
  gift: Gift;
  receivers: readonly bigint[];
  /** Gives it, and shows how the room takes it. Whether it could be given. */
  give(): Promise<boolean>;
}

type Proposal = Pick<Welcome, 'giftId' | 'welcomeUserMic'> & Partial<Pick<Welcome, 'powerEmojiList' | 'micEmojiUrl'>>;

/** The gift that the service proposes, unless the app doesn't know it, or those who would get it are gone. */
export async function firstGift({ gifts, chat, seats, seatEmojis, scope }: Room, proposal: Proposal): Promise<FirstGift | undefined> {
  const { giftId, welcomeUserMic, powerEmojiList = [], micEmojiUrl } = proposal;
  if (gifts.shop.state.peek() !== 'ready') await gifts.shop.reload();
  const gift = gifts.shop.giftOf(giftId);
  if (!gift) {
    logInfo('gifts', `local do not contain giftId:${giftId}`);
    return undefined;
  }
  /** Who was on a seat when the person came in may have left before they heard of anything. */
  const isThere = (uid: bigint) =>
    gifts.mayGet(uid) && (!welcomeUserMic[`${uid}`] || !seats.isLoaded.peek() || seats.all.peek().some(({ micUid }) => micUid === uid));
  // By their seats, from the host on
  const receivers = Object.entries(welcomeUserMic)
    .sort(([, one], [, other]) => one - other)
    .map(([uid]) => BigInt(uid))
    .filter(isThere);
  if (!receivers.length) return undefined;
  const applaud = () => {
    for (const uid of receivers.filter(isThere)) if (micEmojiUrl) seatEmojis.celebrate(uid, micEmojiUrl);
  };
  return {
    gift,
    receivers,
    async give() {
      const present = receivers.filter(isThere);
      // Where nobody is left, they find it in their chats.
      if ((await gifts.giveFirst(gift, present.length ? present : receivers)) !== 'success') return false;
      const answer = () => powerEmojiList.filter(({ sender }) => sender && isThere(sender.uid)).forEach(chat.hear);
      setScopedTimeout(scope, answer, ANSWER_MS);
      setScopedTimeout(scope, applaud, APPLAUSE_MS);
      return true;
    },
  };
}
