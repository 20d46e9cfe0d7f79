import { Code } from '@connectrpc/connect';
import { GiftSrv, SendGiftCode } from '#proto/gift/gift_srv_pb';
import { languageOf, requestOf } from '#server/caller';
import { blocks, needNoBlock } from '#server/contacts/follows';
import { needPerson } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { moveCoins } from '#server/wallet/wallet';
import { surprises } from './giftList';
import { keepRecord, leaveInChat, readWish } from './giving';
import { giftRecordOf } from './lists';

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.getImGiftList, (_request, context) => ({
    giftList: surprises.map((gift) => giftRecordOf(gift, languageOf(context))),
  }));

  // The gift itself is a message in the conversation of the two.
  router.rpc(GiftSrv.method.givingImGift, ({ receiver, ...wish }, context) => {
    const requestId = requestOf(context);
    return service.database.transaction(() => {
      needPerson(service, receiver);
      const gift = readWish(service, context, { ...wish, receivers: [receiver] });
      const { data, sender, price } = gift;
      if (!surprises.includes(data)) throw refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
      if (blocks(service, receiver, sender)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take your gifts');
      needNoBlock(service, sender, receiver);
      moveCoins(service, { requestId, from: sender, amount: price, reason: `gift ${data.id}` });
      keepRecord(service, gift);
      leaveInChat(service, gift, receiver);
      return { code: SendGiftCode.SEND_GIFT_CODE_OK };
    });
  });
}
