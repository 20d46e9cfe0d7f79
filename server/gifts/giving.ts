import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { GiftPayType } from '#proto/gift/enums_pb';
import { AnimationLevel, GiftComboType, GiftLevel, type GiftSchema, GiftType } from '#proto/gift/gift_pb';
import { GiftSrv, SendGiftCode } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { callerOf, requestOf } from '#server/caller';
import { effectUrl } from '#server/effects';
import { pictureUrl } from '#server/pictures';
import { userInfoOf, userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import { addCharm } from '#server/room/charm';
import { needPresence } from '#server/room/rooms';
import type { Router, Service } from '#server/service';
import { moveCoins } from '#server/wallet/wallet';
import { type GiftData, giftCategories, giftOf } from './giftList';

const presets = [1, 10, 66, 99, 520, 1314].map((count) => ({ count, desc: '' }));

export const giftRecordOf = ({
  id,
  name,
  icon,
  price,
  level,
  type = GiftType.GIFT_TYPE_DEFAULT,
}: GiftData): MessageInitShape<typeof GiftSchema> => ({
  giftId: BigInt(id),
  name: { defaultValue: name },
  localizedName: name,
  imageUri: pictureUrl(icon),
  // Small gifts fly by without an effect of their own.
  resourceUri: level === GiftLevel.LOW ? '' : effectUrl(icon, level === GiftLevel.HIGH ? 'full' : 'middle'),
  price,
  level,
  version: 1,
  payType: GiftPayType.COIN,
  comboType: level === GiftLevel.HIGH ? GiftComboType.NOT_SUPPORTED : GiftComboType.COMMON,
  giftType: type,
  multiPreset: presets,
});

const animationOf: Record<GiftLevel, AnimationLevel> = {
  [GiftLevel.FREE]: AnimationLevel.NO_ANIMATION,
  [GiftLevel.LOW]: AnimationLevel.LV1,
  [GiftLevel.MIDDLE]: AnimationLevel.LV2,
  [GiftLevel.HIGH]: AnimationLevel.LV3,
};

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(GiftSrv.method.getGiftListV2, () => ({
    category: giftCategories.map(({ name, gifts }) => ({ name: { defaultValue: name }, list: gifts.map(giftRecordOf) })),
  }));
  router.rpc(GiftSrv.method.getGiftConfig, () => ({ giftList: giftCategories.flatMap(({ gifts }) => gifts.map(giftRecordOf)) }));

  router.rpc(GiftSrv.method.givingGiftV2, ({ receivers, giftId, amount, channelId, isAll, comboEnd }, context) => {
    const uid = callerOf(context);
    const gift = giftOf(giftId);
    const people = userInfosOf(service, [...new Set(receivers)]);
    if (!gift || !people.length || !amount) throw refusal(Code.InvalidArgument, 'GIFT_NOT_FOUND', 'This gift isn’t there any more');
    needPresence(service, channelId, uid);
    const price = gift.price * amount;
    const given = database.transaction(() => {
      const paid = moveCoins(service, {
        requestId: requestOf(context),
        from: uid,
        amount: price * people.length,
        reason: `gift ${gift.id}`,
      });
      if (!paid) return false;
      for (const receiver of people) {
        database.run('INSERT INTO gift_record (gift_id, amount, price, sender, receiver, room_id, at) VALUES (?, ?, ?, ?, ?, ?, ?)', [
          gift.id,
          amount,
          price,
          uid,
          receiver.uid,
          channelId,
          now(),
        ]);
      }
      return true;
    });
    if (given) {
      const value = {
        gift: giftRecordOf(gift),
        amount,
        receivers: Object.fromEntries(people.map((person) => [`${person.uid}`, person.nickname ?? ''])),
        gender: Object.fromEntries(people.map((person) => [`${person.uid}`, Number(person.gender)])),
        senderId: uid,
        senderNickname: userInfoOf(service, uid).nickname,
        isAll,
        comboEnd,
        animationLevel: animationOf[gift.level],
      };
      service.pushToRoom(channelId, GiftPushMessageSchema, { event: { case: 'givingGift', value } });
      addCharm(service, channelId, receivers, price);
    }
    return { code: SendGiftCode.SEND_GIFT_CODE_OK };
  });
}
