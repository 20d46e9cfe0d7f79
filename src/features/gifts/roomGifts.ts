/*
 * Builds the gift model of one room and ties its parts to the room's scope. Giving runs through
 * the shared calls, with one queue of turns for the panel and the quick ways of giving. What
 * others give arrives as pushes: each given gift goes to the chat, the records and the rebates,
 * and then, depending on its level and the person's settings, to bands and effects. The parts are
 * created in order of need, as later ones take earlier ones or their functions.
 */
import { create } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { subscribePush } from '#core/push';
import { countLoad } from '#core/roomLoad';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { createTurns } from '#core/turns';
import { myUserInfo } from '#features/account';
import { followInBeat } from '#features/room/ground/beat';
import type { Ground } from '#features/room/ground/ground';
import { giftLines, isToAll } from '#features/room/messages/giftLines';
import { giftEffectMode } from '#features/room/tools/effects';
import { ChannelBannerLevel, type Gift, GiftComboType, GiftType, type GivingGift, GivingGiftSchema } from '#proto/gift/gift_pb';
import { type ChannelGiftRecord, ChannelGiftRecordSchema } from '#proto/gift/gift_srv_pb';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { createBands } from './bands/bands';
import { createChoice } from './choice';
import { createCombo } from './combo';
import { createEffects } from './effects/effects';
import type { GiftSendStatus } from './failures';
import { createCalls } from './giving';
import { createLuckyCombo } from './luckyCombo';
import { createLuckyPoints } from './luckyPoints';
import { createMayGet } from './offers/mayGet';
import { createRebates } from './offers/rebates';
import type { ChosenBefore } from './receivers';
import { createSending } from './sending';
import { createShop } from './shop';

/** An expensive gift, until the service says otherwise. */
const EXPENSIVE = 20_000;
/**
 * For a single gift's band; a band that belongs to a row stays COMBO_STAY_MS, so that further
 * presses can still reach it.
 */
const STAY_MS = 2000;
const COMBO_STAY_MS = 6000;

/**
 * The parts of the room's ground that gifts use; naming them keeps the rest out of reach here.
 */
type Needed = 'id' | 'beat' | 'chat' | 'info' | 'isClean' | 'on' | 'scope' | 'seats';

/** Everything about gifts in one room: giving them, and what is seen of those that others give. */
export function createRoomGifts({ id: channelId, beat, chat, info, isClean, on, scope, seats }: Pick<Ground, Needed>) {
  const shop = createShop(channelId, scope);
  const calls = createCalls(channelId, shop);
  // What is given twice on purpose is never taken for one request.
  const inTurn = createTurns();
  const combo = createCombo(scope);
  // Choice takes the combo's flush, so the combo has to exist first.
  const choice = createChoice(combo.flush);
  const points = createLuckyPoints(choice, scope);
  // One object for as long as the room model lives, so whoever reads it from the returned model
  // shares the same uids.
  const chosenBefore: ChosenBefore = { uids: [] };
  const lucky = createLuckyCombo(channelId, scope, calls.giveLucky);

  // The second half is for the person's own previews, which carry no comboId but have comboEnd
  // set: they stay 6000 ms, while another person's single gift stays 2000 ms.
  const isRow = ({ comboId, comboEnd, senderId }: GivingGift) => comboId !== '' || (comboEnd && senderId === currentUserId.peek());
  const bands = createBands(scope, { slots: 2, stayMs: (gift) => (isRow(gift) ? COMBO_STAY_MS : STAY_MS) });
  const coinBands = createBands(scope, { slots: 3, stayMs: () => COMBO_STAY_MS });
  const wins = createBands(scope, { slots: 1, stayMs: ({ isBigReward }) => (isBigReward ? 3200 : 1500) });
  const effects = createEffects(scope);
  const mayGet = createMayGet({ on });
  // The condition is passed as a function because the room's further info may arrive after this is
  // built. Until then it answers false.
  const rebates = createRebates(shop, mayGet, () => info.more.peek()?.enterEvent?.enterWelcome?.newUserDialogShow === true);
  const records = signal<readonly ChannelGiftRecord[]>([]);

  /** Whether the person wants to see this gift. */
  function isWanted(gift: Gift | undefined): boolean {
    const mode = giftEffectMode();
    if (isClean.peek() || !gift) return false;
    // With "expensive", a missing amount or one of 0 falls back to EXPENSIVE: a price of 20000 is
    // then shown and 19999 is not.
    return mode === 'showAll' || (mode === 'expensive' && gift.price >= (info.more.peek()?.giftEffectExpensiveAmount || EXPENSIVE));
  }

  // One gift can appear in several places: as a win, among the coin bands, and as an ordinary
  // band. The checks for the first two come before the returns below, so the giver sees those even
  // at the end of their own row.
  function showBands(given: GivingGift) {
    if (isClean.peek()) return;
    const { backCoins, comboId, receivers, comboEnd, senderId, gift } = given;
    const count = Object.keys(receivers).length;
    if (given.comboTier > 0 && given.multiplier > 0) wins.offer(given);
    // The coins are multiplied by the number of receivers: 50n with three receivers is shown as
    // 150n.
    if (comboId && backCoins > 0n) coinBands.offer({ ...given, backCoins: backCoins * BigInt(count) });
    if (given.luckyGiftWin) coinBands.offer(given);
    // Who gives a row of gifts has seen it from the first one on.
    if (comboEnd && senderId === currentUserId.peek()) return;
    // Gifts of the COMMON combo type get their band whatever the effect mode is; others have to
    // pass isWanted.
    if (gift?.comboType !== GiftComboType.COMMON && !isWanted(gift)) return;
    // A gift to all outside a row takes one band. Otherwise each receiver gets a band with only
    // their own name: three receivers make three bands.
    if (!comboId && isToAll(given, seats.all.peek())) bands.offer(given);
    else for (const [uid, name] of Object.entries(receivers)) bands.offer({ ...given, receivers: { [uid]: name } });
  }

  function keepRecords({ receivers, senderId, senderNickname, gift, amount }: GivingGift) {
    // Taken from the device's clock, in whole seconds, and shared by all receivers of this gift.
    const createTime = BigInt(Math.floor(Date.now() / 1000));
    const fresh = Object.entries(receivers).map(([uid, receiverName]) =>
      create(ChannelGiftRecordSchema, {
        sender: senderId,
        senderName: senderNickname,
        receiver: BigInt(uid),
        receiverName,
        giftId: gift?.giftId,
        giftImg: gift?.imageUri,
        giftAmount: amount,
        createTime,
      }),
    );
    // The newest come first, and the oldest beyond 500 drop out: two receivers on top of 499
    // records make 501, so one goes. A new array is needed for the signal to notice, and it leaves
    // lists already handed out unchanged.
    records.value = [...fresh.reverse(), ...records.peek()].slice(0, 500);
  }

  subscribePush(
    GiftPushMessageSchema,
    ({ event }) => {
      // Counted before the filter below, so pushes that are then ignored still show up in the load
      // figures.
      countLoad(event.case === 'givingGiftResult' ? 'giftResult' : event.case === 'onMicCharmChange' ? 'charm' : 'otherGift');
      if (event.case !== 'givingGiftResult') return;
      const given = event.value;
      giftLines(given, seats.all.peek()).forEach(chat.add);
      keepRecords(given);
      rebates.take(given);
      // Other banner levels get no band, but their chat lines and records have been kept above,
      // and their effect is still decided below.
      if (given.channelBannerLevel === ChannelBannerLevel.CB_LV1 || given.channelBannerLevel === ChannelBannerLevel.CB_LV2)
        showBands(given);
      if (isWanted(given.gift)) effects.offer(given);
    },
    scope,
  );
  // While isClean is on, isWanted keeps new effects out; this removes those that are already there
  // when it is turned on.
  watch(scope, () => void (isClean.value && effects.clear()));

  /** Shows an own gift before the service has told everybody. */
  const preview = (gift: Gift, amount: number, { uid, name }: { uid: bigint; name: string }) =>
    bands.offer(
      create(GivingGiftSchema, {
        gift,
        amount,
        senderId: currentUserId.peek(),
        senderNickname: myUserInfo.peek()?.nickname,
        receivers: { [`${uid}`]: name },
        comboEnd: true,
      }),
    );

  /** Gives one to one person without the panel: an owned one, if there is any. */
  const giveOne = (gift: Gift, uid: bigint, isOwned: boolean): Promise<GiftSendStatus> =>
    inTurn(async () => {
      const delivery = { gift, amount: 1, receivers: [uid], from: 'quick_send' };
      // This type goes through the lucky row whether it is owned or not. The empty comboId begins
      // a new row instead of continuing the running one.
      if (gift.giftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY) return lucky.give({ ...delivery, comboId: '' });
      return (await (isOwned ? calls.giveOwned(delivery) : calls.give(delivery))).status;
    });

  /** The gift that costs a new person nothing */
  const giveFirst = (gift: Gift, receivers: readonly bigint[]): Promise<GiftSendStatus> =>
    inTurn(async () => (await calls.giveOwned({ gift, amount: 1, receivers, from: 'new_user_send_free' })).status);

  /** The person sings on the stage of a karaoke room. */
  const isOnStage = () => info.has('songStage') && seats.all.peek()[0]?.micUid === currentUserId.peek();
  // Sharing inTurn with giveOne and giveFirst puts rows from the panel into the same queue as
  // quick gifts.
  const sending = createSending({ shop, choice, combo, lucky, points, calls, inTurn, scope, isOnStage, preview });
  /** Ends what the person has just chosen not to see. */
  const dropUnwanted = () => effects.keep(({ gift }) => isWanted(gift));
  return {
    shop,
    choice,
    chosenBefore,
    combo,
    lucky,
    points,
    bands,
    coinBands,
    wins,
    effects,
    dropUnwanted,
    mayGet,
    rebates,
    records: followInBeat(records, beat, scope),
    giveOne,
    giveFirst,
    ...sending,
  };
}

/**
 * Derived from the returned object, so a part added there appears in the type by itself.
 */
export type RoomGifts = ReturnType<typeof createRoomGifts>;
