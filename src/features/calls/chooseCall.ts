/*
 * Asks the service for the terms of a call and refreshes the coins, then offers voice and, where
 * the terms allow it, video in a sheet whose actions lead to `startCall`.
 */
import { unaryCall } from '#core/rpc';
import { balances, refreshCoinsQuietly } from '#features/wallet/balances';
import { lookupMessage } from '#l10n';
import { OvoRecommend } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { runWithLoading, showActionSheet, showRequestError } from '#ui/overlay';
import { startCall } from './calling';

/** Lets the person call somebody, and tells before what it costs. The service says why it isn't possible. */
export async function chooseCall(uid: bigint): Promise<void> {
  const ask = () => Promise.all([unaryCall(OvoRecommend.method.ovoChatImEnter, { targetUid: uid }), refreshCoinsQuietly()]);
  // A failed request is shown to the person, and the fallback array leaves `terms` undefined, so
  // no sheet opens.
  const [terms] = (await runWithLoading(ask).catch(showRequestError)) ?? [];
  if (!terms) return;
  const { price, showEnter: hasVideo } = terms;
  // With a price of 30 a minute and 100 coins this says enough for 3, as a part of a minute
  // doesn't count. A price of 0 leaves the plain label.
  const costs = price
    ? [lookupMessage('call_price', { n: price }), lookupMessage('call_enough_for', { n: Math.floor(balances.peek().coins / price) })].join(
        ' · ',
      )
    : undefined;
  const voice = {
    label: lookupMessage('home_paid_voice_call_entrance_title'),
    action: () => startCall(uid, price ? 'pay' : 'free', price),
  };
  const video = { label: lookupMessage('call_video'), action: () => startCall(uid, 'video', price) };
  await showActionSheet(hasVideo ? [voice, video] : [voice], {
    name: 'choose_call',
    ...(costs ? { title: costs } : { label: 'home_paid_voice_call_entrance_title' }),
  });
}
