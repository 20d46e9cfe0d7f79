/*
 * Shows a person's beans, the rewards that bring more and the gifts that they buy, and carries out
 * both taking and spending. A page names only an id: what a reward brings and what a gift costs
 * are looked up here again. Spending goes through the wallet's payments under the currency "bean",
 * with the house as receiver.
 */
import { Code } from '@connectrpc/connect';
import type { Question } from '#server/base/json';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { addToBackpack } from '#server/gifts/backpack';
import { giftOf } from '#server/gifts/giftList';
import { nameIn } from '#server/gifts/lists';
import { pictureUrl } from '#server/pictures/pictures';
import { beanRewardsOf, giveBeans } from '#server/room/beans';
import { balanceOf, moveCoins } from '#server/wallet/wallet';

/** What beans are good for: gifts for the backpack, at a thousand beans for a coin. */
const goods = [1, 2, 4, 5].map((id) => giftOf(id)!);
const BEANS_PER_COIN = 1000;

const texts = ['Golden beans', 'Take', 'Taken', 'Gifts for beans', 'Network error'] as const;

/** "Daily visit", "15 minutes in rooms", "First turn of the lucky wheel" */
function nameOf({ id, minutes }: { id: string; minutes?: number }, language: string): string {
  // The number goes in after the translation, since the text with its placeholder is the key. A
  // reward without minutes is told apart by its id.
  if (minutes) return named('{count} minutes in rooms', language).replace('{count}', `${minutes}`);
  return named(id.endsWith('first bet') ? 'First turn of the lucky wheel' : 'Daily visit', language);
}

export const describeBeans = (service: Service, uid: bigint, { language }: { language: string }) => ({
  texts: textsIn(language, texts),
  beans: Number(balanceOf(service, uid, 'bean')),
  rewards: beanRewardsOf(service, uid).map((reward) => ({ ...reward, name: nameOf(reward, language) })),
  goods: goods.map(({ id, name, icon, price }) => ({
    id,
    name: nameIn(language, name),
    picture: pictureUrl(icon),
    beans: price * BEANS_PER_COIN,
  })),
});

export function takeBeans(service: Service, uid: bigint, { id }: Question<'id'>) {
  const reward = beanRewardsOf(service, uid).find((one) => one.id === id);
  // An unknown id ends here too, since nothing was found that could be ready.
  if (!reward?.isReady) throw refusal(Code.FailedPrecondition, 'TASK_NOT_DONE', 'This isn’t done yet');
  giveBeans(service, uid, reward.id, reward.beans);
  return {};
}

export function spendBeans(service: Service, uid: bigint, { id, requestId }: Question<'id'>) {
  const gift = goods.find((one) => one.id === id);
  if (!gift) throw refusal(Code.NotFound, 'GIFT_NOT_FOUND', 'This gift isn’t there any more');
  // Payment and gift share a transaction: if the backpack can't be filled, the beans come back.
  return service.database.transaction(() => {
    // A gift of 5 coins costs 5 * 1000 = 5000 beans.
    const amount = gift.price * BEANS_PER_COIN;
    // The id holds person and request, so the same request repeated is refused as paid already,
    // while two people may use equal request ids.
    moveCoins(service, { requestId: `spend beans ${uid} ${requestId}`, from: uid, amount, currency: 'bean', reason: `gift ${gift.id}` });
    addToBackpack(service, uid, gift.id, 1);
    return {};
  });
}
