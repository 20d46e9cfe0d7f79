import { Code } from '@connectrpc/connect';
import { GiftSrv, SendGiftCode } from '#proto/gift/gift_srv_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { languageOf, requestOf } from '#server/caller';
import { sendMessage } from '#server/chat/messages';
import { blocks } from '#server/contacts/follows';
import { pictureUrl } from '#server/pictures/pictures';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { moveCoins } from '#server/wallet/wallet';
import { surprises } from './giftList';
import { keepRecord, readWish } from './giving';
import { giftRecordOf } from './lists';

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.getImGiftList, (_request, context) => ({
    giftList: surprises.map((gift) => giftRecordOf(gift, languageOf(context))),
  }));

  // The gift itself is a message in the conversation of the two.
  router.rpc(GiftSrv.method.givingImGift, ({ receiver, ...wish }, context) => {
    const requestId = requestOf(context);
    return service.database.transaction(() => {
      const gift = readWish(service, context, { ...wish, receivers: [receiver] });
      const { data, amount, sender, price } = gift;
      if (!surprises.includes(data)) throw refusal(Code.InvalidArgument, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
      if (blocks(service, receiver, sender)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take your gifts');
      moveCoins(service, { requestId, from: sender, amount: price, reason: `gift ${data.id}` });
      keepRecord(service, gift);
      const value = {
        giftId: BigInt(data.id),
        giftName: { defaultValue: data.name },
        imageUri: pictureUrl(data.icon),
        amount,
        valueIcon: pictureUrl('coin'),
        valueCount: price,
      };
      sendMessage(service, {
        sender: { type: PeerType.USER, id: sender },
        receiver: { type: PeerType.USER, id: receiver },
        payload: { content: { case: 'imGiftMessage', value } },
      });
      return { code: SendGiftCode.SEND_GIFT_CODE_OK };
    });
  });
}
