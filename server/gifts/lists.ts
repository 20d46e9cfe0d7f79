import type { MessageInitShape } from '@bufbuild/protobuf';
import { GiftPayType } from '#proto/gift/enums_pb';
import { GiftComboType, GiftLevel, type GiftSchema, GiftSendType, GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { languageOf } from '#server/base/caller';
import type { Router } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { effectUrl } from '#server/pictures/effects';
import { pictureUrl } from '#server/pictures/pictures';
import { vipRanks } from '#server/profile/vipRanks';
import { type GiftData, giftCategories } from './giftList';
import names from './giftNames.json' with { type: 'json' };

/** Changes with the prices: an app that still shows the old ones is told so. */
export const GIFT_VERSION = 1;

const counts = [1, 10, 66, 99, 520, 1314];
const { GIFT_TYPE_BACK_COINS_MYSTERY, GIFT_TYPE_CP, GIFT_TYPE_DEFAULT, GIFT_TYPE_LUCKY_MYSTERY } = GiftType;
/** These can be given again and again with quick taps. */
const counted = [GIFT_TYPE_DEFAULT, GIFT_TYPE_BACK_COINS_MYSTERY];

/** The more of a lucky gift come in a row, the brighter they shine. */
const comboEffectTiers = (
  [
    [1, ['#0E9197', '#00CCA6'], ['#FFF9C0', '#FFCB2E']],
    [10, ['#1B7F3B', '#7ED957'], ['#FFFFFF', '#E4FF8A']],
    [50, ['#1C3FA8', '#4FB4FF'], ['#FFFFFF', '#9BF6FF']],
    [200, ['#5B2BB5', '#C07BFF'], ['#FFFFFF', '#FFD0F5']],
    [520, ['#A3145F', '#FF6FA5'], ['#FFFFFF', '#FFE27A']],
    [1314, ['#A33B00', '#FFB400'], ['#FFFFFF', '#FFF27A']],
  ] as const
).map(([requiredSendCount, backgroundGradientColors, textGradientColors], index) => ({
  tierLevel: index + 1,
  requiredSendCount,
  style: { backgroundGradientColors: [...backgroundGradientColors], textGradientColors: [...textGradientColors] },
}));

export const HIGHEST_WIN = 500;

/** What each gift of a kind brings that collects points, and what a great gift takes. */
export const POINTS = { each: 10, needed: 100 } as const;

/** What the panel says about such a gift. */
const pointsOf = (icon: string, language: string) => ({
  luckyPoint: POINTS.each,
  luckyPointSum: POINTS.needed,
  banner: {
    leadingUri: pictureUrl(icon),
    text: { defaultValue: nameIn(language, 'Each wand brings 10 points. 100 points make a great gift!') },
    indexDesc: { defaultValue: nameIn(language, 'Give a great gift for 100 points') },
  },
});

const translations: Readonly<Record<string, Readonly<Record<string, string>>>> = names;

/** A gift's or category's name in a language such as "pt-BR". */
export const nameIn = (language: string, name: string): string => translations[name]?.[spokenIn(language)] ?? name;

/** Small signs on the picture. The app reads from their addresses what they mean. */
const marksOf = ({ mark, vip }: GiftData): string[] => [
  ...(vip ? [vipRanks[vip - 1]!.badgeUrl] : []),
  ...(mark ? [`${pictureUrl(mark === 'hot' ? 'fire' : 'new-button')}?gift_${mark}`] : []),
];

/** A gift as the app knows it, in the reader's language. */
export function giftRecordOf(gift: GiftData, language = 'en'): MessageInitShape<typeof GiftSchema> {
  const { id, icon, price, level, type = GIFT_TYPE_DEFAULT } = gift;
  const name = nameIn(language, gift.name);
  const isLucky = type === GIFT_TYPE_BACK_COINS_MYSTERY;
  return {
    giftId: BigInt(id),
    name: { defaultValue: name },
    localizedName: name,
    imageUri: pictureUrl(icon),
    // Small gifts fly by without an effect of their own.
    resourceUri: level === GiftLevel.LOW ? '' : effectUrl(icon, level === GiftLevel.HIGH ? 'full' : 'middle'),
    price,
    level,
    version: GIFT_VERSION,
    payType: GiftPayType.COIN,
    comboType: level !== GiftLevel.HIGH && counted.includes(type) ? GiftComboType.COMMON : GiftComboType.NOT_SUPPORTED,
    giftType: type,
    sendType: type === GIFT_TYPE_CP ? GiftSendType.SEND_TYPE_SINGLE : GiftSendType.SEND_TYPE_MULTI,
    minVipLv: gift.vip ?? 0,
    markIcon: marksOf(gift),
    multiPreset: counts.map((count) => ({ count, desc: '' })),
    ...(type === GIFT_TYPE_LUCKY_MYSTERY && pointsOf(icon, language)),
    ...(isLucky && { comboEffectTiers, bannerWinMultiplier: HIGHEST_WIN }),
  };
}

export function routes(router: Router) {
  router.rpc(GiftSrv.method.getGiftListV2, (_request, context) => {
    const language = languageOf(context);
    return {
      category: giftCategories.map(({ name, gifts }, index) => ({
        id: BigInt(index + 1),
        name: { defaultValue: nameIn(language, name) },
        list: gifts.map((gift) => giftRecordOf(gift, language)),
      })),
    };
  });
  router.rpc(GiftSrv.method.getGiftConfig, () => ({
    giftList: giftCategories.flatMap(({ gifts }) => gifts.map((gift) => giftRecordOf(gift))),
  }));
}
