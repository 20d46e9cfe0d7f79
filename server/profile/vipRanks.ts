/*
 * Works out what each VIP rank looks like and brings, once, when the module loads. The position of
 * a threshold decides its level, and looks, rights and decorations are then gathered for that
 * level. The functions at the end turn points into a level and a level into a banner or a yes or
 * no, reading the same tables, so all of them agree on what a rank is.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { DecorationType } from '#proto/core/enums_pb';
import type { VIPPrivilegeSchema } from '#proto/vemo/vip/vip_pb';
import { badgeUrl, coverUrl, pictureUrl } from '#server/pictures/pictures';
import { decorations } from './decorations';

/**
 * NonNullable removes the unset state, so that a case always comes with its value.
 */
type Privilege = NonNullable<MessageInitShape<typeof VIPPrivilegeSchema>['privilege']>;

/** The points from which each rank applies. A coin that was bought brings one. */
const thresholds = [500, 1500, 5000, 12_000, 30_000, 60_000, 120_000, 250_000, 500_000, 1_000_000, 2_000_000];

/**
 * Each look applies up to and including its "until", and the first that fits is taken, so they
 * must be in rising order: level 3 skips the first and gets the second. The last has to reach the
 * highest rank, or building vipRanks fails on load.
 */
const looks: readonly { until: number; icon: string; colours: readonly [string, string] }[] = [
  { until: 2, icon: 'crown', colours: ['D8A893', 'A96F58'] },
  { until: 5, icon: 'crown', colours: ['77D9D6', '2E9FA6'] },
  { until: 8, icon: 'crown', colours: ['82B5FF', '3D63E8'] },
  { until: 11, icon: 'crown', colours: ['EDAD4F', 'B8650C'] },
];

/**
 * Which privilege announces a decoration of each type. One whose type is missing here is still in
 * decorationIds but isn't listed among the privileges.
 */
const worn: { readonly [Type in DecorationType]?: Privilege['case'] } = {
  [DecorationType.HEADWEAR]: 'avatarBorder',
  [DecorationType.CHAT_BUBBLE]: 'messageBubble',
  [DecorationType.RIDE]: 'vipEntranceRide',
  [DecorationType.COLOR_NICKNAME]: 'nicknameColorsSet',
  [DecorationType.MIC_WAVE_ANIMATION]: 'micWave',
};

/** What comes with a rank besides things to wear */
const rights: readonly { vip: number; privilege: Privilege }[] = [
  { vip: 1, privilege: { case: 'vipSeat', value: {} } },
  { vip: 2, privilege: { case: 'welcomeToTheRoom', value: {} } },
  { vip: 4, privilege: { case: 'flyMessage', value: {} } },
  { vip: 6, privilege: { case: 'avatarAnimation', value: {} } },
];

export interface VipRank {
  /**
   * Counts from 1, so a rank is at index level - 1 in vipRanks; 0 means no rank.
   */
  level: number;
  threshold: number;
  tagUrl: string;
  badgeUrl: string;
  privileges: Privilege[];
  /** The things to wear that this rank and those below bring */
  decorationIds: number[];
}

export const vipRanks: readonly VipRank[] = thresholds.map((threshold, index) => {
  const level = index + 1;
  const { icon, colours } = looks.find(({ until }) => level <= until)!;
  // A decoration without a VIP rank counts as infinitely high and so belongs to none.
  const brought = decorations.filter(({ vip = Number.POSITIVE_INFINITY }) => vip <= level);
  const tagUrl = badgeUrl(icon, colours, `VIP${level}`);
  const badge = pictureUrl(`medal-${icon}-${colours[0]}`);
  return {
    level,
    threshold,
    tagUrl,
    badgeUrl: badge,
    decorationIds: brought.map(({ id }) => id),
    privileges: [
      { case: 'vipTag', value: { tagUrl } },
      { case: 'vipBadge', value: { iconUrl: badge } },
      ...rights.filter(({ vip }) => vip <= level).map(({ privilege }) => privilege),
      ...brought.flatMap(({ id, type }) => (worn[type] ? [{ case: worn[type], value: { decorationId: BigInt(id) } } as Privilege] : [])),
    ],
  };
});

/**
 * The index of the last threshold reached, plus one: 499 points give -1 and so level 0, 500 give
 * 1, 1500 give 2. Beyond the last threshold the level stays 11.
 */
export const vipLevelOf = (points: number): number => thresholds.findLastIndex((threshold) => points >= threshold) + 1;

/** What lies behind the name of a VIP who comes into a room. */
export const welcomeBannerOf = (level: number): string | undefined => {
  // Level 0 finds a look as well, so it is the check of the right that keeps the banner from those
  // below rank 2.
  const look = looks.find(({ until }) => level <= until);
  return look && hasVipRight(level, 'welcomeToTheRoom') ? coverUrl(look.icon, look.colours) : undefined;
};

/** Whether a rank brings this privilege. */
export const hasVipRight = (level: number, right: Privilege['case']): boolean =>
  vipRanks[level - 1]?.privileges.some((privilege) => privilege.case === right) ?? false;
