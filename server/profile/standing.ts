import type { MessageInitShape } from '@bufbuild/protobuf';
import { ContributionType } from '#proto/channel/enums_pb';
import { type ChannelOnlineEvent_Enter_EnterItemSchema, EnterToast } from '#proto/channel/presence_pb';
import type { SenderSchema } from '#proto/channel/sender_pb';
import { DecorationType } from '#proto/core/enums_pb';
import type { NumericalSchema } from '#proto/core/user_pb';
import { ContentJSONType, type DecorationInfoSchema } from '#proto/decoration/decoration_pb';
import type { FamilyInfoSchema } from '#proto/family/family_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { UserCharmInfoSchema } from '#proto/profile/charm_pb';
import { Profile } from '#proto/profile/profile_pb';
import { LevelEventSchema } from '#proto/profile/pushes_pb';
import { callerOf } from '#server/caller';
import { intimaciesOf } from '#server/contacts/intimacy';
import { pictureUrl } from '#server/pictures/pictures';
import type { Router, Service } from '#server/service';
import { type Decoration, decorationInfoOf, decorationOf, nameColoursOf } from './decorations';
import { awardMedals, givingMedals } from './medals';
import { vipLevelOf, welcomeBannerOf } from './vipRanks';

type DecorationInfo = MessageInitShape<typeof DecorationInfoSchema>;

/** What a person has earned and wears. */
export interface Standing {
  wealthLevel: number;
  charm: number;
  charmLevel: number;
  vipLevel: number;
  worn: readonly (Decoration & { info: DecorationInfo })[];
  /** The family group that they belong to. */
  family?: Family;
}
interface Family {
  id: bigint;
  name: string;
}

const HIGHEST = 100;
/** The ground of an entrance, by the level of who comes in */
const levelColours = [
  ['#7E4AFE', '#DD2470'],
  ['#2F6BFF', '#7E4AFE'],
  ['#0B7C88', '#2F6BFF'],
  ['#B25B00', '#C9345F'],
  ['#8A6A00', '#7A3E00'],
] as const;
const LEVELS_OF_A_COLOUR = 20;
/** Medals of this kind stand before others and mark who is new. */
const NEWCOMERS = 3;

/** What marks people in their first days, beside their name and when they come in or give something. */
export const newcomerMedal = { id: 1001n, decorationType: DecorationType.AWARD_TAG, secondType: NEWCOMERS, url: pictureUrl('seedling') };

const MOST = 200;
const plain: Standing = { wealthLevel: 0, charm: 0, charmLevel: 0, vipLevel: 0, worn: [] };

/** Each level takes more coins than the one before: 50 for the first, 5000 for the tenth. */
export const levelFor = (coins: number): number => Math.min(HIGHEST, Math.floor(Math.sqrt(coins / 50)));
export const coinsFor = (level: number) => level ** 2 * 50;

interface Earned {
  uid: bigint;
  given: bigint;
  received: bigint;
  vip: bigint;
  vip_frozen: bigint;
}
export interface Piece {
  uid: bigint;
  decoration: bigint;
  begins_at: bigint;
  ends_at: bigint;
}

/** Of several people at once; who has earned nothing yet is left out. */
export function standingsOf({ database, now }: Service, uids: readonly bigint[]): Map<bigint, Standing> {
  const wanted = `[${uids.join()}]`;
  const standings = new Map<bigint, Standing>();
  for (const { uid, given, received, vip, vip_frozen } of database.all<Earned>(
    'SELECT earned.* FROM json_each(?) AS wanted JOIN earned ON uid = wanted.value',
    [wanted],
  )) {
    const charm = Number(received);
    standings.set(uid, {
      wealthLevel: levelFor(Number(given)),
      charm,
      charmLevel: levelFor(charm),
      vipLevel: vip_frozen ? 0 : vipLevelOf(Number(vip)),
      worn: [],
    });
  }
  const pieces = database.all<Piece>(
    'SELECT wardrobe.* FROM json_each(?) AS wanted JOIN wardrobe ON uid = wanted.value WHERE worn AND ends_at > ? ORDER BY decoration',
    [wanted, now()],
  );
  for (const { uid, decoration: id, begins_at, ends_at } of pieces) {
    const decoration = decorationOf(id);
    if (!decoration) continue;
    const standing = standings.get(uid) ?? plain;
    const info = decorationInfoOf(decoration, { begin: Number(begins_at), end: Number(ends_at) });
    standings.set(uid, { ...standing, worn: [...standing.worn, { ...decoration, info }] });
  }
  const families = database.all<Family & { uid: bigint }>(
    `SELECT uid, chat_group.id, name FROM json_each(?) AS wanted JOIN group_member ON uid = wanted.value
     JOIN chat_group ON chat_group.id = group_id WHERE family AND NOT gone AND NOT ended`,
    [wanted],
  );
  for (const { uid, ...family } of families) standings.set(uid, { ...(standings.get(uid) ?? plain), family });
  return standings;
}

export const standingOf = (service: Service, uid: bigint): Standing => standingsOf(service, [uid]).get(uid) ?? plain;

const wornOf = ({ worn }: Standing, type: DecorationType) => worn.find((piece) => piece.type === type);
const infosOf = ({ worn }: Standing, ...types: readonly DecorationType[]) =>
  worn.filter(({ type }) => types.includes(type)).map(({ info }) => info);

const nicknameColorsOf = (standing: Standing) => nameColoursOf(wornOf(standing, DecorationType.COLOR_NICKNAME));

const numericalOf = ({ wealthLevel: level, charmLevel }: Standing): MessageInitShape<typeof NumericalSchema> | undefined =>
  level || charmLevel
    ? { level, charm: `${charmLevel}`, userLevel: { level, medalUrl: pictureUrl('money-bag'), ...coloursOf(level) } }
    : undefined;

function coloursOf(level: number) {
  const [startColor, endColor] = levelColours[Math.min(Math.floor(level / LEVELS_OF_A_COLOUR), levelColours.length - 1)]!;
  return { startColor, endColor };
}

const premiumMedalOf = (standing: Standing) => {
  const decorationList = infosOf(standing, DecorationType.PREMIUM_MEDAL);
  return decorationList.length ? { decorationList } : undefined;
};

const charmInfoOf = (uid: bigint, { charm, charmLevel }: Standing): MessageInitShape<typeof UserCharmInfoSchema> => ({
  uid,
  charmLevel,
  charmValue: Math.min(charm, 2 ** 32 - 1),
  charmImg: pictureUrl('sparkling-heart'),
});

export const familyInfoOf = ({ family }: Standing): MessageInitShape<typeof FamilyInfoSchema> | undefined =>
  family && { groupId: family.id, medal: { name: family.name, enable: true } };

/** What a room shows beside a name: in its lists, and beside what the person writes. */
export function badgesOf(standing: Standing) {
  const frame = wornOf(standing, DecorationType.HEADWEAR);
  return {
    numerical: numericalOf(standing),
    nicknameColorsSet: nicknameColorsOf(standing),
    headDecoration: frame && BigInt(frame.id),
    headImageUrl: frame?.picture,
    vipLevel: standing.vipLevel,
    medals: infosOf(standing, DecorationType.AWARD_TAG, DecorationType.PERSONAL_MEDAL),
  };
}

/** The part of a message's sender that tells how they stand. */
export function senderBadgesOf(uid: bigint, standing: Standing): MessageInitShape<typeof SenderSchema> {
  const { medals, ...badges } = badgesOf(standing);
  return {
    ...badges,
    medalListV2: medals,
    family: familyInfoOf(standing),
    premiumMedal: premiumMedalOf(standing),
    chatBubble: wornOf(standing, DecorationType.CHAT_BUBBLE)?.info,
    userCharmInfo: standing.charmLevel ? charmInfoOf(uid, standing) : undefined,
  };
}

interface Arrival {
  name: string;
  /** Among those who gave most this week; 0 for who did not */
  weeklyPlace: number;
  /** Who is in the room already and rides along */
  partner?: bigint | undefined;
  isNew: boolean;
}

/** How a room greets somebody: by what they ride on, their VIP rank, or their place among those who gave most. */
export function entranceBadgesOf(uid: bigint, standing: Standing, { name, weeklyPlace, partner, isNew }: Arrival) {
  const { medals, numerical, vipLevel } = badgesOf(standing);
  const single = wornOf(standing, DecorationType.RIDE)?.info;
  const ride = single && partner ? { ...single, url: (single.url ?? '').replace('/ride_', '/rides_') } : single;
  const face = (of: bigint) => ({ type: ContentJSONType.CONTENTIOUSNESS_IMG, content: `/avatar/user/${of}` });
  const content = {
    head1: face(uid),
    ...(partner && { head2: face(partner) }),
    name1: { type: ContentJSONType.CONTENTIOUSNESS_TXT, content: name },
  };
  const banner = welcomeBannerOf(vipLevel);
  const contribution = { contributionType: ContributionType.WEEK, contributionRank: weeklyPlace };
  const enterItemList: MessageInitShape<typeof ChannelOnlineEvent_Enter_EnterItemSchema>[] = [
    { enterToastType: EnterToast.ENTER_TOAST_COMMON, item: { case: 'enterCommon', value: {} } },
  ];
  const add = (enterToastType: EnterToast, item: (typeof enterItemList)[number]['item']) => enterItemList.push({ enterToastType, item });
  if (ride) add(EnterToast.ENTER_TOAST_RIDE, { case: 'enterRide', value: { ride, contentJson: { content } } });
  if (banner) add(EnterToast.ENTER_TOAST_WELCOME_BANNER, { case: 'welcomeBanner', value: { url: banner } });
  if (weeklyPlace) add(EnterToast.ENTER_TOAST_CONTRIBUTION, { case: 'enterContribution', value: contribution });
  return { medals: isNew ? [...medals, newcomerMedal] : medals, newUser: isNew, numerical, vipLevel, enterItemList };
}

/** The part of a profile that tells how the person stands. */
export function profileBadgesOf(standing: Standing) {
  const colours = nicknameColorsOf(standing);
  const isSpecial = wornOf(standing, DecorationType.COLOR_ID);
  return {
    numerical: numericalOf(standing),
    vipLevel: standing.vipLevel,
    premiumMedal: premiumMedalOf(standing),
    familyInfo: familyInfoOf(standing),
    medalListV2: infosOf(standing, DecorationType.AWARD_TAG, DecorationType.PERSONAL_MEDAL),
    premiumExtStyle: colours && { premiumNicknameColors: colours.darkNicknameColors },
    niceidStyle: isSpecial && { icon: isSpecial.picture, rgbId: '#B25B00', rgbIdBg: '#FFE9B8' },
  };
}

/** Counts a gift for both sides, and tells who has come up a level. */
export function countGiven(service: Service, sender: bigint, receiver: bigint, coins: number, language = 'en'): void {
  if (coins <= 0) return;
  const before = standingsOf(service, [sender, receiver]);
  const count = (uid: bigint, given: number, received: number) =>
    service.database.run(
      `INSERT INTO earned (uid, given, received) VALUES (?1, ?2, ?3)
       ON CONFLICT DO UPDATE SET given = given + ?2, received = received + ?3`,
      [uid, given, received],
    );
  count(sender, coins, 0);
  count(receiver, 0, coins);
  for (const uid of [sender, receiver]) awardMedals(service, uid);
  const after = standingsOf(service, [sender, receiver]);
  const from = (uid: bigint) => before.get(uid) ?? plain;
  const { wealthLevel } = after.get(sender)!;
  if (wealthLevel > from(sender).wealthLevel) {
    const fromLevel = from(sender).wealthLevel;
    const prizeList = givingMedals(coinsFor(fromLevel), coinsFor(wealthLevel), language).map(({ name, iconUrl }) => ({
      name: { defaultValue: name },
      iconUrl,
    }));
    const value = { fromLevel, toLevel: wealthLevel, medalUrl: pictureUrl('money-bag'), prizeList };
    service.pushToUser(sender, LevelEventSchema, { event: { case: 'levelUpgrade', value } });
  }
  const { charmLevel } = after.get(receiver)!;
  if (charmLevel > from(receiver).charmLevel) {
    const value = { uid: receiver, fromLevel: from(receiver).charmLevel, toLevel: charmLevel };
    service.pushToUser(receiver, LevelEventSchema, { event: { case: 'charmLevelUpgrade', value } });
  }
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getUserCurrentDecoration, ({ uid, decorationType }) => ({
    decorationInfo: wornOf(standingOf(service, uid), decorationType)?.info,
  }));

  router.rpc(Profile.method.batchGetUserColorNickname, ({ uids }) => {
    const coloured = [...standingsOf(service, uids.slice(0, MOST))].flatMap(([uid, standing]) => {
      const colours = nicknameColorsOf(standing);
      return colours ? [[`${uid}`, colours] as const] : [];
    });
    return { uidToColorNickname: Object.fromEntries(coloured) };
  });

  router.rpc(Profile.method.batchGetUserCharmInfo, ({ uidList }) => {
    const standings = standingsOf(service, uidList.slice(0, MOST));
    return { userCharmInfoList: uidList.slice(0, MOST).map((uid) => charmInfoOf(uid, standings.get(uid) ?? plain)) };
  });

  // Only those come back of whom there is something to tell.
  router.rpc(Friendship.method.batchGetFriendsIdentityTags, ({ uidList }, context) => {
    const uids = uidList.slice(0, MOST);
    const standings = standingsOf(service, uids);
    const intimacies = intimaciesOf(service, callerOf(context), uids);
    const known = uids.filter((uid) => standings.has(uid) || intimacies.has(uid));
    const friends = known.map((uid) => {
      const standing = standings.get(uid) ?? plain;
      const { charmLevel, vipLevel, worn } = standing;
      const tags = { decorationList: worn.map(({ info }) => info) };
      const levels = { numerical: numericalOf(standing), charmLevel, vipLevel, nicknameColorsSet: nicknameColorsOf(standing) };
      return [`${uid}`, { tags, ...levels, intimacyInfo: intimacies.get(uid) }] as const;
    });
    return { friends: Object.fromEntries(friends) };
  });
}
