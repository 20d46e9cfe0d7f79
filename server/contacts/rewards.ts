import type { MessageInitShape } from '@bufbuild/protobuf';
import { OfficialChatMessageOfficialType as Official, type OfficialChatMessageSchema } from '#proto/messenger/notices_pb';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { userInfoOf } from '#server/profile/people';
import { hasMoved, moveCoins } from '#server/wallet/wallet';

/** Somebody who takes a newcomer along gets diamonds for each step of closeness that the two reach. */
const diamondsFor = new Map([
  [1, 2],
  [2, 10],
  [3, 20],
  [6, 30],
]);
const ALL = [...diamondsFor.values()].reduce((sum, diamonds) => sum + diamonds);
/** What a companion gets when somebody hires them a second time */
export const RETURN_DIAMONDS = 5;

export const inDiamonds = (count: number): string => `${count} 💎`;
/** What a newcomer can bring whoever takes them along */
export const wholeReward = inDiamonds(ALL);
export const rewardFor = (level: number): number => diamondsFor.get(level) ?? 0;

const requestFor = (mentor: bigint, uid: bigint, level: number) => `confidant ${mentor} ${uid} ${level}`;

/** Tells one of two people something in their conversation. */
function tellOne(service: Service, to: bigint, about: bigint, value: MessageInitShape<typeof OfficialChatMessageSchema>): void {
  const payload = { content: { case: 'officialChatMessage', value } } as const;
  sendMessage(service, { sender: user(about), receiver: user(to), owners: [user(to)], payload, isRead: true });
}

const extension = { case: 'closeFriendNewUserIm', value: { imListAwardHtml: { value: wholeReward } } } as const;

/** Shows beside a conversation what the newcomer there can bring. */
export const markNewcomer = (service: Service, mentor: bigint, uid: bigint): void =>
  tellOne(service, mentor, uid, { officialType: Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_SHOW_MARK, extension });

/** Takes that away again: somebody takes them along now. Who it isn't reads so. */
export function unmarkNewcomer(service: Service, mentor: bigint, uid: bigint, isTaken: boolean): void {
  const text = { id: 'im_close_friend_title_has_been_bound', defaultValue: 'Sorry, they already are somebody else’s confidant.' };
  const body = isTaken ? ({ case: 'text', value: text } as const) : undefined;
  tellOne(service, mentor, uid, { officialType: Official.TYPE_CLOSE_FRIEND_NEW_USER_IM_HIDE_MARK, body });
}

/** Pays for the steps that two have reached, each once, if one of them takes the other along. */
export function rewardSteps(service: Service, one: bigint, other: bigint, reached: number): void {
  const { database } = service;
  const bond = database.get<{ mentor: bigint; uid: bigint }>(
    `SELECT mentor, uid FROM confidant WHERE since IS NOT NULL AND ((mentor = ?1 AND uid = ?2) OR (mentor = ?2 AND uid = ?1))`,
    [one, other],
  );
  if (!bond) return;
  const { mentor, uid } = bond;
  let sum = 0;
  for (const [level, amount] of diamondsFor) {
    const requestId = requestFor(mentor, uid, level);
    if (level > reached || hasMoved(service, requestId)) continue;
    moveCoins(service, { requestId, to: mentor, amount, currency: 'blueDiamond', reason: 'confidant' });
    sum += amount;
  }
  if (!sum) return;
  const args = { name: userInfoOf(service, uid).nickname ?? '', diamonds: inDiamonds(sum) };
  const text = {
    id: 'confidant_reward',
    defaultValue: 'You got {diamonds} for taking {name} along',
    arguments: { case: 'namedArguments', value: { args } },
  } as const;
  tellOne(service, mentor, uid, { officialType: Official.TYPE_INTIMACY, body: { case: 'text', value: text } });
}

/** What somebody has got for all whom they have taken along */
export const earnedWithConfidants = ({ database }: Service, uid: bigint): number =>
  Number(
    database.get<{ sum: bigint }>(`SELECT coalesce(sum(amount), 0) AS sum FROM payment WHERE to_uid = ? AND reason = 'confidant'`, [uid])!
      .sum,
  );

/** What one of them has brought so far */
export const earnedWith = (service: Service, mentor: bigint, uid: bigint): number =>
  [...diamondsFor].reduce((sum, [level, diamonds]) => sum + (hasMoved(service, requestFor(mentor, uid, level)) ? diamonds : 0), 0);

/** A companion gets something extra, once, for a customer who has come back. */
export function rewardReturn(service: Service, companion: bigint, customer: bigint): void {
  const requestId = `customer ${companion} ${customer}`;
  if (hasMoved(service, requestId)) return;
  moveCoins(service, { requestId, to: companion, amount: RETURN_DIAMONDS, currency: 'blueDiamond', reason: 'customer' });
}
