import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import type { AccompanyOrderSystemMessage } from '#proto/messenger/notices_pb';

/** How the texts name the states of an order, in the order of their numbers. */
const states = [
  'undefined_order_status',
  'need_pay',
  'need_accept',
  'transaction',
  'need_confirm',
  'invalid_unpaid',
  'invalid_refused',
  'invalid_cancelled',
  'invalid_timeout',
  'finished_timeout',
  'finished_by_user',
  'finished_by_companion',
  'invalid_companion',
] as const;

type OrderNews = Pick<AccompanyOrderSystemMessage, 'accompanyOrderStatus' | 'companionUid' | 'blueDiamond'>;

/** What has become of an order with a companion, told to each of the two their way. */
export function orderTexts({ accompanyOrderStatus, companionUid, blueDiamond }: OrderNews): { title: string; description: string } {
  const state = states[accompanyOrderStatus];
  if (!state) return { title: '', description: '' };
  const isCompanion = companionUid === currentUserId.value;
  const title = lookupMessage(`ladder_order_im_title_${isCompanion ? 'provider' : 'consumer'}_${state}`);
  if (!isCompanion) return { title, description: lookupMessage(`ladder_order_im_desc_consumer_${state}`) };
  const isPaid = state === 'finished_by_user' || state === 'finished_by_companion';
  const description = isPaid
    ? lookupMessage(`ladder_order_im_desc_provider_${state}`, { count: blueDiamond })
    : lookupMessage(`ladder_order_im_desc_provider_${state}`);
  return { title, description };
}
