/*
 * Lets somebody give a gift to one person in a private conversation. The wish is read and checked,
 * then paid, recorded and left as a message, and if the two are in a call, both see it there at
 * once. All of this is one transaction, so a refusal at any step also takes back the payment. Only
 * gifts from `surprises` are offered and accepted, which leaves out those with a special type or a
 * VIP rank.
 */
import { Code } from '@connectrpc/connect';
import { GiftSrv, SendGiftCode } from '#proto/gift/gift_srv_pb';
import { OvoRecommendNotifyMessageSchema } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { languageOf, requestOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { blocks, needNoBlock } from '#server/contacts/follows';
import { needPerson, userInfoOf } from '#server/profile/people';
import { moveCoins } from '#server/wallet/wallet';
import { surprises } from './giftList';
import { type Gift, keepRecord, leaveInChat, readWish } from './giving';
import { giftRecordOf } from './lists';

/** Two who talk with each other see at once what one gives the other. */
function showInCall(service: Service, { data, amount, sender, receivers }: Gift, receiver: bigint): void {
  // A call counts once it is answered and until it ends, whichever of the two began it; one that
  // still rings doesn't.
  const isTalking = service.database.get(
    'SELECT 1 FROM call WHERE ended_at IS NULL AND answered_at IS NOT NULL AND ((caller = ?1 AND callee = ?2) OR (caller = ?2 AND callee = ?1))',
    [sender, receiver],
  );
  if (!isTalking) return;
  const names = Object.fromEntries(receivers.map(({ uid, nickname }) => [String(uid), nickname]));
  const { nickname: senderNickname } = userInfoOf(service, sender);
  // The same value goes to both, so the gift's record is made without the language of either.
  const value = { gift: giftRecordOf(data), amount, receivers: names, senderId: sender, senderNickname };
  for (const uid of [sender, receiver])
    service.pushToUser(uid, OvoRecommendNotifyMessageSchema, { event: { case: 'ovoChatSendGift', value } });
}

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.getImGiftList, (_request, context) => ({
    giftList: surprises.map((gift) => giftRecordOf(gift, languageOf(context))),
  }));

  // The gift itself is a message in the conversation of the two.
  router.rpc(GiftSrv.method.givingImGift, ({ receiver, ...wish }, context) => {
    // Goes with the payment, so that `moveCoins` can tell a repeated request from a second gift.
    const requestId = requestOf(context);
    return service.database.transaction(() => {
      needPerson(service, receiver);
      const gift = readWish(service, context, { ...wish, receivers: [receiver] });
      const { data, sender, price } = gift;
      // `includes` compares objects, not numbers, so `data` must be the very entry of the gift
      // list; a copy of it would be refused.
      if (!surprises.includes(data)) throw refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
      // Blocks are checked both ways: here whether the receiver blocks the sender, which has its
      // own answer, and on the next line between the sender and the receiver.
      if (blocks(service, receiver, sender)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take your gifts');
      needNoBlock(service, sender, receiver);
      moveCoins(service, { requestId, from: sender, amount: price, reason: `gift ${data.id}` });
      keepRecord(service, gift);
      leaveInChat(service, gift, receiver);
      // Comes last, so nobody is shown a gift that an earlier step has refused.
      showInCall(service, gift, receiver);
      return { code: SendGiftCode.SEND_GIFT_CODE_OK };
    });
  });
}
