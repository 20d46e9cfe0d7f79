/*
 * Turns somebody's standing, that is their levels, their family and the pieces they wear, into the
 * badge fields of room lists, message senders, room entrances and profiles, and answers four
 * lookups by uid. Small pickers each read one thing from a standing, and the exported builders put
 * their results together, so that a badge is made the same way wherever it appears. A picker gives
 * undefined where there is nothing to show, and the message then goes without that field. Nothing
 * is written here: standings come from the caller or are read for each request.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { ContributionType } from '#proto/channel/enums_pb';
import { type ChannelOnlineEvent_Enter_EnterItemSchema, EnterToast } from '#proto/channel/presence_pb';
import type { SenderSchema } from '#proto/channel/sender_pb';
import { DecorationType } from '#proto/core/enums_pb';
import type { NumericalSchema } from '#proto/core/user_pb';
import { ContentJSONType } from '#proto/decoration/decoration_pb';
import type { FamilyInfoSchema } from '#proto/family/family_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import type { UserCharmInfoSchema } from '#proto/profile/charm_pb';
import { Profile } from '#proto/profile/profile_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { intimaciesOf } from '#server/contacts/intimacy';
import { pictureUrl } from '#server/pictures/pictures';
import { nameColoursOf } from './decorations';
import { nothingEarned, type Standing, standingOf, standingsOf } from './standing';
import { welcomeBannerOf } from './vipRanks';

/** The ground of an entrance, by the level of who comes in */
const levelColours = [
  ['#7E4AFE', '#DD2470'],
  ['#2F6BFF', '#7E4AFE'],
  ['#0B7C88', '#2F6BFF'],
  ['#B25B00', '#C9345F'],
  ['#8A6A00', '#7A3E00'],
] as const;
/**
 * Levels 0 to 19 take the first pair of colours, 20 to 39 the second, and so on; from 80 upwards
 * the last pair stays.
 */
const LEVELS_OF_A_COLOUR = 20;
/** Medals of this kind stand before others and mark who is new. */
const NEWCOMERS = 3;

/** What marks people in their first days, beside their name and when they come in or give something. */
export const newcomerMedal = { id: 1001n, decorationType: DecorationType.AWARD_TAG, secondType: NEWCOMERS, url: pictureUrl('seedling') };

/**
 * How many ids one batch request may ask about. Those beyond it are dropped without an error, so a
 * caller with 250 ids hears only of the first 200.
 */
const MOST = 200;

/**
 * Takes the first worn piece of the kind, so if several of one kind are worn, their order in
 * `worn` decides.
 */
const wornOf = ({ worn }: Standing, type: DecorationType) => worn.find((piece) => piece.type === type);
/**
 * Keeps the order of `worn`, whatever the order in which the kinds are passed.
 */
const infosOf = ({ worn }: Standing, ...types: readonly DecorationType[]) =>
  worn.filter(({ type }) => types.includes(type)).map(({ info }) => info);

/**
 * Undefined both for who wears no coloured name and for a piece that has no colours.
 */
const nicknameColorsOf = (standing: Standing) => nameColoursOf(wornOf(standing, DecorationType.COLOR_NICKNAME));

/**
 * One level above zero is enough: somebody with charm level 3 and wealth level 0 gets `level: 0`
 * with the first pair of colours. Only when both are zero is the whole record left out. The charm
 * level travels as text here, unlike in charmInfoOf.
 */
const numericalOf = ({ wealthLevel: level, charmLevel }: Standing): MessageInitShape<typeof NumericalSchema> | undefined =>
  level || charmLevel
    ? { level, charm: `${charmLevel}`, userLevel: { level, medalUrl: pictureUrl('money-bag'), ...coloursOf(level) } }
    : undefined;

/**
 * Expects a level of zero or more, as a negative one would find no pair and fail on taking it
 * apart.
 */
function coloursOf(level: number) {
  // Level 45 gives floor(45 / 20) = 2, the third pair. Level 130 gives 6, which is held at 4, the
  // last index.
  const [startColor, endColor] = levelColours[Math.min(Math.floor(level / LEVELS_OF_A_COLOUR), levelColours.length - 1)]!;
  return { startColor, endColor };
}

/**
 * An empty list becomes undefined, so that no empty medal record is sent.
 */
const premiumMedalOf = (standing: Standing) => {
  const decorationList = infosOf(standing, DecorationType.PREMIUM_MEDAL);
  return decorationList.length ? { decorationList } : undefined;
};

/**
 * The value is held at 4294967295, the largest that fits an unsigned 32-bit number; the level is
 * passed on as it stands and isn't worked out from the capped value. Zeros are fine here, which
 * batchGetUserCharmInfo relies on for people who have earned nothing.
 */
const charmInfoOf = (uid: bigint, { charm, charmLevel }: Standing): MessageInitShape<typeof UserCharmInfoSchema> => ({
  uid,
  charmLevel,
  charmValue: Math.min(charm, 2 ** 32 - 1),
  charmImg: pictureUrl('sparkling-heart'),
});

/**
 * Shared by message senders and profiles, so a change here shows in both.
 */
export const familyInfoOf = ({ family }: Standing): MessageInitShape<typeof FamilyInfoSchema> | undefined =>
  family && { groupId: family.id, medal: { name: family.name, enable: true } };

/** What a room shows beside a name: in its lists, and beside what the person writes. */
export function badgesOf(standing: Standing) {
  // The number and the picture come from the same piece, so the two are either both there or both
  // missing. The number is turned into a bigint for the message.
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
  // A sender carries the medals under another field name, so they are taken out before the rest is
  // spread.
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

/**
 * What an entrance needs beyond the standing, to be found out by the caller.
 */
interface Arrival {
  name: string;
  /** Among those who gave most this week; 0 for who did not */
  weeklyPlace: number;
  /** Who is in the room already and rides along */
  partner?: bigint | undefined;
  /**
   * Both adds the newcomer's medal and sets the `newUser` flag.
   */
  isNew: boolean;
}

/** How a room greets somebody: by what they ride on, their VIP rank, or their place among those who gave most. */
export function entranceBadgesOf(uid: bigint, standing: Standing, { name, weeklyPlace, partner, isNew }: Arrival) {
  const { medals, numerical, vipLevel } = badgesOf(standing);
  const single = wornOf(standing, DecorationType.RIDE)?.info;
  // Two riders need another animation: "/effects/ride_rocket.json" becomes
  // "/effects/rides_rocket.json". The info is copied first, so the one in the standing keeps its
  // address for the next entrance alone. A partner changes nothing for somebody who wears no ride.
  const ride = single && partner ? { ...single, url: (single.url ?? '').replace('/ride_', '/rides_') } : single;
  const face = (of: bigint) => ({ type: ContentJSONType.CONTENTIOUSNESS_IMG, content: `/avatar/user/${of}` });
  // Fills the places in the ride's animation: one face, a second only with a partner, and the
  // name. It is sent only along with a ride.
  const content = {
    head1: face(uid),
    ...(partner && { head2: face(partner) }),
    name1: { type: ContentJSONType.CONTENTIOUSNESS_TXT, content: name },
  };
  const banner = welcomeBannerOf(vipLevel);
  const contribution = { contributionType: ContributionType.WEEK, contributionRank: weeklyPlace };
  // The common greeting is always in the list and comes first; ride, banner and weekly place
  // follow in this order, each only where it applies. Somebody with a ride and place 2 but no
  // banner gets three items.
  const enterItemList: MessageInitShape<typeof ChannelOnlineEvent_Enter_EnterItemSchema>[] = [
    { enterToastType: EnterToast.ENTER_TOAST_COMMON, item: { case: 'enterCommon', value: {} } },
  ];
  const add = (enterToastType: EnterToast, item: (typeof enterItemList)[number]['item']) => enterItemList.push({ enterToastType, item });
  if (ride) add(EnterToast.ENTER_TOAST_RIDE, { case: 'enterRide', value: { ride, contentJson: { content } } });
  if (banner) add(EnterToast.ENTER_TOAST_WELCOME_BANNER, { case: 'welcomeBanner', value: { url: banner } });
  // Place 0 means that the person gave nothing this week, and so adds no item.
  if (weeklyPlace) add(EnterToast.ENTER_TOAST_CONTRIBUTION, { case: 'enterContribution', value: contribution });
  return { medals: isNew ? [...medals, newcomerMedal] : medals, newUser: isNew, numerical, vipLevel, enterItemList };
}

/** Four equal digits in a row make a number that one keeps in mind. */
const isNiceId = (username = '') => /(\d)\1{3}/.test(username);
/**
 * One style for everybody, whether the digits of the username earn it or a worn COLOR_ID piece
 * does: "ana7777" gets it by its digits, "ana7747" only with the piece.
 */
const niceIdStyle = { icon: pictureUrl('gem-stone'), rgbId: '#B25B00', rgbIdBg: '#FFE9B8' };

/** The part of a profile that tells how the person stands. */
export function profileBadgesOf(standing: Standing, username: string | undefined) {
  // Only the colours for dark grounds go into a profile's style; the light ones are left out.
  const colours = nicknameColorsOf(standing);
  return {
    numerical: numericalOf(standing),
    vipLevel: standing.vipLevel,
    premiumMedal: premiumMedalOf(standing),
    familyInfo: familyInfoOf(standing),
    medalListV2: infosOf(standing, DecorationType.AWARD_TAG, DecorationType.PERSONAL_MEDAL),
    premiumExtStyle: colours && { premiumNicknameColors: colours.darkNicknameColors },
    niceidStyle: isNiceId(username) || wornOf(standing, DecorationType.COLOR_ID) ? niceIdStyle : undefined,
  };
}

export function routes(router: Router, service: Service) {
  router.rpc(Profile.method.getUserCurrentDecoration, ({ uid, decorationType }) => ({
    decorationInfo: wornOf(standingOf(service, uid), decorationType)?.info,
  }));

  router.rpc(Profile.method.batchGetUserColorNickname, ({ uids }) => {
    // An empty array from the callback drops the person, so the answer holds only those with a
    // coloured name. The keys are texts, as an object can't have bigint keys.
    const coloured = [...standingsOf(service, uids.slice(0, MOST))].flatMap(([uid, standing]) => {
      const colours = nicknameColorsOf(standing);
      return colours ? [[`${uid}`, colours] as const] : [];
    });
    return { uidToColorNickname: Object.fromEntries(coloured) };
  });

  router.rpc(Profile.method.batchGetUserCharmInfo, ({ uidList }) => {
    const standings = standingsOf(service, uidList.slice(0, MOST));
    // Answers for each uid asked about, in the order of the request and with repeats kept. Who has
    // no standing gets a row of nothingEarned instead of being left out, unlike in the two lookups
    // that answer by uid.
    return { userCharmInfoList: uidList.slice(0, MOST).map((uid) => charmInfoOf(uid, standings.get(uid) ?? nothingEarned)) };
  });

  // Only those come back of whom there is something to tell.
  router.rpc(Friendship.method.batchGetFriendsIdentityTags, ({ uidList }, context) => {
    // Cut once, so that standings, intimacies and the final filter all work on the same ids.
    const uids = uidList.slice(0, MOST);
    const standings = standingsOf(service, uids);
    const intimacies = intimaciesOf(service, callerOf(context), uids);
    // Either one is enough. Somebody without a standing but close to the caller is kept, and the
    // next step fills their levels from nothingEarned.
    const known = uids.filter((uid) => standings.has(uid) || intimacies.has(uid));
    const friends = known.map((uid) => {
      const standing = standings.get(uid) ?? nothingEarned;
      const { charmLevel, vipLevel, worn } = standing;
      const tags = { decorationList: worn.map(({ info }) => info) };
      const levels = { numerical: numericalOf(standing), charmLevel, vipLevel, nicknameColorsSet: nicknameColorsOf(standing) };
      return [`${uid}`, { tags, ...levels, intimacyInfo: intimacies.get(uid) }] as const;
    });
    return { friends: Object.fromEntries(friends) };
  });
}
