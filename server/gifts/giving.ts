/*
 * Turns a request to give something into a checked Gift, and hands that gift over. readWish finds
 * the gift and its receivers, refuses what can't be given and works out the price, but takes no
 * coins. Whoever calls it takes the payment with moveCoins and then passes the gift to deliver,
 * which records it, leaves a message for those outside the room and tells the room. givingGiftV2
 * does all this in one transaction, so that payment, record and winnings belong together.
 */
import { create } from '@bufbuild/protobuf';
import { Code, type HandlerContext } from '@connectrpc/connect';
import {
  AnimationLevel,
  ChannelBannerLevel,
  GiftLevel,
  GiftType,
  type GivingGift,
  LuckyGiftWinSchema,
  SVIPGiftPopUpSchema,
} from '#proto/gift/gift_pb';
import { GiftSrv, SendGiftCode } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { callerOf, languageOf, requestOf } from '#server/base/caller';
import { refusal, refusalText } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { announceMessage } from '#server/chat/announcing';
import { sendMessage, user } from '#server/chat/messages';
import { proposeByGift } from '#server/contacts/coupleGifts';
import { isBlockBetween } from '#server/contacts/follows';
import { bringCloser } from '#server/contacts/intimacy';
import { pictureUrl } from '#server/pictures/pictures';
import { newcomerMedal, senderBadgesOf } from '#server/profile/badges';
import { isNew, userInfoOf, userInfosOf } from '#server/profile/people';
import { countGiven, standingOf } from '#server/profile/standing';
import { tellRoom } from '#server/room/news';
import { peopleIn } from '#server/room/presence';
import { isInRoom, needPresence } from '#server/room/rights';
import { ANNOUNCED, tellWorld } from '#server/room/worldBanners';
import { moveCoins } from '#server/wallet/wallet';
import { DRAWS, fortunes, pickByChance } from './chance';
import { weeklyContribution } from './contributions';
import { type GiftData, giftOf } from './giftList';
import { GIFT_VERSION, giftRecordOf, nameIn } from './lists';
import { addUp } from './totals';

/**
 * Holds for one receiver, not for all of them together.
 */
const MOST_AT_ONCE = 100_000;

/** What every request to give something says. */
interface Wish {
  receivers: readonly bigint[];
  giftId: bigint;
  amount: number;
  /**
   * 0 means that the request names no version, and then the price isn't checked.
   */
  giftVersion: number;
  /** None for a gift in a conversation. */
  channelId?: bigint;
}

export interface Gift {
  data: GiftData;
  amount: number;
  sender: bigint;
  /** The sender's, where it is known */
  language?: string;
  /**
   * As readWish leaves them: at least one, none twice, and without the sender or closed accounts.
   */
  receivers: { uid: bigint; nickname: string; gender: number }[];
  roomId?: bigint;
  /** In coins, for all receivers together. */
  price: number;
}

/**
 * readWish gives roomId the type of the request's channelId, so a request that must name a channel
 * yields a RoomGift, which deliver asks for. A gift in a conversation has no room and doesn't fit
 * there.
 */
export type RoomGift = Gift & { roomId: bigint };

/** Tells who has no rank for a gift, or has lost it since they chose it, where ranks come from. */
function needsRank(locale: string) {
  // The error goes back to the caller, who throws it. The same text travels twice, as the message
  // and in the detail with the link to the ranks.
  const error = refusal(Code.FailedPrecondition, 'VIP_LEVEL', 'Your VIP level doesn’t open this gift yet');
  const content = { locale, value: refusalText(error, locale) };
  error.details.push({ desc: SVIPGiftPopUpSchema, value: { refUrl: 'ombrel://vip_home?from=present_vip_gift', content } });
  return error;
}

/** The gift that somebody may give as they wish, or a refusal. */
export function readWish<W extends Wish>(service: Service, context: HandlerContext, wish: W): Gift & { roomId: W['channelId'] } {
  const sender = callerOf(context);
  const { receivers, giftId, amount, giftVersion, channelId } = wish;
  const data = giftOf(giftId);
  if (!data) throw refusal(Code.NotFound, 'GIFT_NOT_EXISTS', 'This gift isn’t there any more');
  if (giftVersion && giftVersion !== GIFT_VERSION) {
    throw refusal(Code.FailedPrecondition, 'GIFT_PRICE_ERROR', 'The price of this gift has changed');
  }
  if (data.vip && standingOf(service, sender).vipLevel < data.vip) throw needsRank(languageOf(context));
  // Naming somebody twice costs once, and the giver and closed accounts are dropped silently. It
  // becomes a refusal when nobody is left.
  const people = userInfosOf(service, [...new Set(receivers)]).filter(({ uid, isCancel }) => uid !== sender && !isCancel);
  if (!people.length || amount < 1 || amount > MOST_AT_ONCE) {
    throw refusal(Code.InvalidArgument, 'INVALID_GIFT', 'Please choose who gets how many');
  }
  // A gift in a conversation has no channelId and needs no presence. In a room, the sender must be
  // there, while receivers may have left.
  if (channelId !== undefined) needPresence(service, channelId, sender);
  // The price covers everybody: 3 roses at 1 coin for two people make 1 * 3 * 2 = 6.
  return {
    data,
    amount,
    sender,
    language: languageOf(context),
    receivers: people.map(({ uid, nickname = '', gender }) => ({ uid, nickname, gender: Number(gender) })),
    roomId: channelId,
    price: data.price * amount * people.length,
  };
}

/** Small gifts get an animation of their own when many come at once. */
function animationOf({ data, amount }: Gift): AnimationLevel {
  // The amount for one receiver decides: 66 to 519 give LV1, 520 to 1313 LV2, and from 1314 on
  // LV3. 40 each for two people give none, although 80 are given.
  if (data.level !== GiftLevel.LOW || amount < 66) return AnimationLevel.NO_ANIMATION;
  return amount >= 1314 ? AnimationLevel.LV3 : amount >= 520 ? AnimationLevel.LV2 : AnimationLevel.LV1;
}

/** Of more gifts than this, several share one draw. */
const MOST_DRAWS = 1000;

/** The coins that gifts of this kind have won for who gives them: each has its own luck. */
function winOf(service: Service, { data, amount, sender, receivers }: Gift, requestId: string): Details['luckyGiftWin'] {
  if (data.type !== GiftType.GIFT_TYPE_LUCKY) return undefined;
  const all = amount * receivers.length;
  // Keeps the loop to at most MOST_DRAWS rounds. For 2500 gifts the share is 3, which makes 833
  // draws for 3 gifts and a last one for the single gift left.
  const share = Math.ceil(all / MOST_DRAWS);
  let [times, level] = [0, 0];
  for (let left = all; left > 0; left -= share) {
    const fortune = pickByChance(fortunes, ({ chances }) => chances, DRAWS);
    if (!fortune) continue;
    // The last draw may stand for fewer gifts than a full share; without the minimum, it would pay
    // for gifts that nobody bought.
    times += fortune.times * Math.min(share, left);
    level = Math.max(level, fortune.level);
  }
  if (!times) return undefined;
  // times is already summed over the gifts, so the price of one is enough here: at 20 coins, two
  // gifts that win 2 and 5 times bring 7 * 20 = 140.
  const coins = data.price * times;
  // The price is booked under requestId itself, so the win needs another name. "won" stands in
  // front because the caller chooses how the name ends.
  moveCoins(service, { requestId: `won ${requestId}`, to: sender, amount: coins, reason: `won with gift ${data.id}` });
  return create(LuckyGiftWinSchema, { level, times, coins, isVibrate: level > 1 });
}

/**
 * Extra fields for the message to the room, all optional. deliver spreads them last, so they win
 * over its own values.
 */
type Details = Partial<Omit<GivingGift, '$typeName' | '$unknown'>>;

/** Remembers who gave what to whom, and what both have earned by it. */
export function keepRecord(service: Service, { data, amount, sender, language, receivers, roomId }: Gift): void {
  // What one receiver's share cost, unlike the price in Gift, which is for all. With the total
  // here, a gift to two people would count double for both.
  const price = data.price * amount;
  for (const { uid } of receivers) {
    service.database.run('INSERT INTO gift_record (gift_id, amount, price, sender, receiver, room_id, at) VALUES (?, ?, ?, ?, ?, ?, ?)', [
      data.id,
      amount,
      price,
      sender,
      uid,
      roomId,
      service.now(),
    ]);
    addUp(service, roomId, sender, uid, price);
    countGiven(service, sender, uid, price, language);
    // A block between the two doesn't stop the record or the counting, just their growing closer.
    if (!isBlockBetween(service, sender, uid)) bringCloser(service, sender, uid, price);
  }
}

/** Leaves a gift in the conversation of the two, where its receiver finds it from anywhere, under its name in their language. */
export function leaveInChat(service: Service, { data, amount, sender }: Gift, receiver: bigint): void {
  // Looked up for the receiver, since the language in Gift is the sender's.
  const { language = '' } = userInfoOf(service, receiver);
  const value = {
    giftId: BigInt(data.id),
    giftName: { defaultValue: nameIn(language, data.name) },
    imageUri: pictureUrl(data.icon),
    amount,
    valueIcon: pictureUrl('coin'),
    valueCount: data.price * amount,
  };
  const payload = { content: { case: 'imGiftMessage', value } } as const;
  sendMessage(service, { sender: user(sender), receiver: user(receiver), payload });
  announceMessage(service, sender, receiver, payload);
}

/** Hands over a gift in a room: counts it for those on seats and shows it to everybody. */
export function deliver(service: Service, gift: RoomGift, more: Details = {}): void {
  const { data, amount, sender, receivers, roomId, price } = gift;
  // Comes before the room is told, so that the weekly contribution sent below is worked out with
  // this gift already recorded.
  keepRecord(service, gift);
  // Who has just left the room gets it as well.
  for (const { uid } of receivers)
    if (!isInRoom(service, uid, roomId) && !isBlockBetween(service, sender, uid)) leaveInChat(service, gift, uid);
  const [giver] = userInfosOf(service, [sender]);
  const animationLevel = animationOf(gift);
  // The banner's level goes by the price for all receivers, whereas the animation, which decides
  // if a banner shows, goes by the amount for one.
  const value = {
    gift: giftRecordOf(data),
    amount,
    receivers: Object.fromEntries(receivers.map(({ uid, nickname }) => [`${uid}`, nickname])),
    gender: { [`${sender}`]: Number(giver?.gender) },
    senderId: sender,
    senderNickname: giver?.nickname,
    senderAwardTags: {
      decorationList: [
        ...(isNew(service, sender) ? [newcomerMedal] : []),
        ...(senderBadgesOf(sender, standingOf(service, sender)).medalListV2 ?? []),
      ],
    },
    animationLevel,
    showChannelBanner: animationLevel > AnimationLevel.NO_ANIMATION,
    channelBannerLevel: gift.price >= 2000 ? ChannelBannerLevel.CB_LV2 : ChannelBannerLevel.CB_LV1,
    sendGiftInfo: { giftId: BigInt(data.id), sendGiftType: data.type, imageUri: pictureUrl(data.icon) },
    ...more,
  };
  service.pushToRoom(roomId, GiftPushMessageSchema, { event: { case: 'givingGiftResult', value } });
  tellRoom(service, roomId, {
    case: 'channelContribution',
    value: { onlineCount: peopleIn(service, roomId), ...weeklyContribution(service, roomId) },
  });
  if (price >= ANNOUNCED) {
    const values = { receiver: receivers.map(({ nickname }) => nickname).join(', '), coins: String(price) };
    // The banner carries the names of all receivers but points to the first. There is one, because
    // readWish refuses an empty list.
    const given = { to: receivers[0]!.uid, picture: pictureUrl(data.icon) };
    tellWorld(service, 'world_banner_gift', { roomId, uid: sender, values, given });
  }
  service.given(gift);
}

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.givingGiftV2, (wish, context) => {
    const requestId = requestOf(context);
    return service.database.transaction(() => {
      const gift = readWish(service, context, wish);
      proposeByGift(service, gift);
      // Paying comes before delivering, so too few coins end the request before anything is
      // recorded or shown.
      moveCoins(service, { requestId, from: gift.sender, amount: gift.price, reason: `gift ${gift.data.id}` });
      // winOf runs while these arguments are put together: after the price is taken, and before
      // the room hears of the gift. For gifts that aren't of the lucky type it gives undefined.
      deliver(service, gift, { isAll: wish.isAll, comboEnd: wish.comboEnd, luckyGiftWin: winOf(service, gift, requestId) });
      return { code: SendGiftCode.SEND_GIFT_CODE_OK };
    });
  });
}
