import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import {
  DisplayType,
  type FlowBannerConfSchema,
  UniformFlowBannerConfUpdatePushSchema,
  UniformFlowBannerPushScene,
  UniformFlowBannerPushSchema,
  UniformFlowBannerPushWithExtSchema,
} from '#proto/core/banner_pb';
import type { LocalizableStringSchema } from '#proto/core/text_pb';
import type { Service } from '#server/base/service';
import { bannerEffectUrl } from '#server/pictures/effects';
import { userInfoOf } from '#server/profile/people';

/** From this price on, in coins, everybody hears of a gift. */
export const ANNOUNCED = 2999;
/** A lucky gift that has won so many times its price is told in large. */
const GREAT = 100;

const {
  UniformFlowBannerScene_GiftCommon: GIFT,
  UniformFlowBannerScene_GiftBox: BOX,
  UniformFlowBannerScene_Common: COMMON,
  UniformFlowBannerScene_Greed: GAME,
} = UniformFlowBannerPushScene;

/** What is told in all rooms at once. The app has the texts under these keys; ours are for apps that don't know them yet. */
const kinds = {
  world_banner_gift: {
    id: 1,
    display: DisplayType.DisplayType_GIFT,
    scene: GIFT,
    icon: 'sparkles',
    text: '<b>{name}</b> gave <b>{receiver}</b> a gift worth <b>{coins}</b> coins',
  },
  world_banner_lucky_bag: {
    id: 2,
    display: DisplayType.DisplayType_RED_PACKET,
    scene: COMMON,
    icon: 'coin',
    text: '<b>{name}</b> left a lucky bag with <b>{coins}</b> coins',
  },
  world_banner_box: {
    id: 3,
    display: DisplayType.DisplayType_CUSTOM,
    scene: BOX,
    icon: 'glowing-star',
    text: '<b>{name}</b> opened a treasure box in <b>{room}</b>',
  },
  world_banner_win: {
    id: 4,
    display: DisplayType.DisplayType_LUCKY_GIFT,
    scene: GIFT,
    icon: 'four-leaf-clover',
    text: '<b>{name}</b> won <b>{coins}</b> coins with a lucky gift',
  },
  world_banner_game: {
    id: 5,
    display: DisplayType.DisplayType_GAME,
    scene: GAME,
    icon: 'game-die',
    text: '<b>{name}</b> won <b>{coins}</b> coins in a game',
  },
} as const;
type Kind = keyof typeof kinds;

/** From the last day of a year to the second of the next, wherever that is. */
const isNewYear = (now: number) => new Date(now + DAY_MS).getUTCFullYear() !== new Date(now - 2 * DAY_MS).getUTCFullYear();

/** How each kind looks now: around New Year all have fireworks behind their text. */
export const bannerKindsAt = (now: number): MessageInitShape<typeof FlowBannerConfSchema>[] =>
  Object.values(kinds).map(({ id, display, icon }) => ({
    bannerId: id,
    displayType: display,
    url: bannerEffectUrl(isNewYear(now) ? 'fireworks' : icon),
    isValid: 1,
  }));

/** Tells open apps when the banners look different from now on. A second may come late, and to hear it twice does no harm. */
export function renewBanners(service: Service): void {
  const now = service.now();
  if (isNewYear(now) === isNewYear(now - 2000)) return;
  service.pushToAll(UniformFlowBannerConfUpdatePushSchema, { data: bannerKindsAt(now) });
}

/** Puts the faces of both, and what was given, around the text. */
const GIFT_BANNER = `
  <flw_row main-size="max" main-align="start">
    <img src="{giver}" width="32" height="32" style="circle">
    <flw_container p-end="8"></flw_container>
    <flw_text color="#FFFFFFFF" font-size="12" font-weight="500" line-height="16" is-expand="true">{text}</flw_text>
    <flw_container p-end="8"></flw_container>
    <img src="{receiver}" width="32" height="32" style="circle">
    <img src="{gift}" width="32" height="32">
  </flw_row>`;

interface News {
  roomId: bigint;
  /** Whose doing it is */
  uid: bigint;
  /** The values of the text, but for "name" and "room" */
  values?: Readonly<Record<string, string>>;
  /** More for the link into the room */
  link?: string;
  /** Who has been given what, for a banner with pictures */
  given?: { to: bigint; picture: string };
  /** How many times its price a lucky gift has won */
  multiplier?: number;
}

function giftBannerOf(uid: bigint, { to, picture }: NonNullable<News['given']>, text: MessageInitShape<typeof LocalizableStringSchema>) {
  const plain = (arg: string) => ({ value: { case: 'arg', value: arg } }) as const;
  const args = {
    giver: plain(`/avatar/user/${uid}`),
    receiver: plain(`/avatar/user/${to}`),
    gift: plain(picture),
    text: { value: { case: 'localizableArg', value: text } } as const,
  };
  return { namespace: 'world_banner', defaultValue: GIFT_BANNER, arguments: { case: 'namedArgumentsV2', value: { args } } } as const;
}

/** The text of a banner, for wherever else it is told. Markup. */
export function bannerText(service: Service, kind: Kind, { uid, values }: Pick<News, 'uid' | 'values'>, room = '') {
  const args = { name: userInfoOf(service, uid).nickname ?? '', room, ...values };
  return { id: kind, defaultValue: kinds[kind].text, arguments: { case: 'namedArguments', value: { args } } } as const;
}

/** Tells everybody who has the app open, unless the room is locked: who can't come in has nothing of it. */
export function tellWorld(service: Service, kind: Kind, { roomId, uid, values, link = '', given, multiplier }: News): void {
  const room = service.database.get<{ name: string; password: string }>('SELECT name, password FROM room WHERE id = ?', [roomId]);
  if (!room || room.password) return;
  const { id, scene } = kinds[kind];
  const localizableString = bannerText(service, kind, { uid, values }, room.name);
  const push = {
    bannerId: id,
    bannerIdNew: id,
    scene,
    winnerUid: uid,
    bindingRoute: `ombrel://channel_live?channel_id=${roomId}${link}`,
    localizableString,
    localizableStringNew: given && giftBannerOf(uid, given, localizableString),
  } as const;
  if (!multiplier) {
    service.pushToAll(UniformFlowBannerPushSchema, push);
    return;
  }
  const { nickname, avatarObjectKey } = userInfoOf(service, uid);
  const ext = { multiplier, isBig: multiplier >= GREAT, sender: { uid, nickname, avatarObjectKey } };
  service.pushToAll(UniformFlowBannerPushWithExtSchema, { base: push, ext });
}
