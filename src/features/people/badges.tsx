/*
 * Turns what a record tells of a person into small badges. `userBadges` picks from the data, fixes
 * the order and returns an array of elements for the caller to place; the components below it draw
 * one badge each. With `leadsOn` the badges that have somewhere to lead become buttons, otherwise
 * they are bare pictures and labels that can stand inside a larger button. Pictures and colours
 * come from the record where it has them, with fallbacks for the level and family labels.
 */
import type { ComponentChildren } from 'preact';
import { openPage, pushRouteLink } from '#core/pages';
import { formatIgnoringPound } from '#l10n/serverText';
import { DecorationType } from '#proto/core/enums_pb';
import type { IdentityTag, Numerical } from '#proto/core/user_pb';
import type { DecorationInfo, Decorations } from '#proto/decoration/decoration_pb';
import type { FamilyInfo } from '#proto/family/family_pb';
import { showLocalizedToast } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { CharmLevelTag, UserLevelTag, withText } from '#ui/tell/levelTags';
import { parseColour } from '#ui/tell/parseColour';
import { openLevels } from './levels';
import { badgePicture } from './packedBadges';
import { openVipHome, vipBadgeIconUrl, vipTagUrl } from './vip';

/** What a person wears beside their name, as the records of senders and profiles tell it. */
export interface Badges {
  numerical?: Numerical;
  charmLevel?: number;
  vipLevel?: number;
  premiumMedal?: Decorations;
  family?: FamilyInfo;
  /**
   * Order matters: of the newcomer and the SVIP kind the last one in the list is taken, and the
   * others are shown as they are listed.
   */
  medals: readonly DecorationInfo[];
}

/** Only newcomers wear it. */
const PROMINENT = 3;
const explainNewcomer = () => showLocalizedToast('new_user_only_toast');
/**
 * Name and address are searched as one text without regard to case, so a `nameId` such as
 * "Medal_SVIP" is enough, whatever the address says.
 */
const isSvipAward = ({ decorationType, nameId, url }: DecorationInfo) =>
  decorationType === DecorationType.AWARD_TAG && (nameId + url).toLowerCase().includes('svip');

/** The rank of a VIP as a small label. Nothing without a rank, or where VIP is off. */
export function VipLevelTag({ level, height = 16 }: { level: number; height?: number }) {
  // Level 0 never reaches `vipTagUrl`; an empty address from there hides the label too.
  const url = level > 0 ? vipTagUrl(level) : '';
  return url ? <img src={url} alt={`VIP${level}`} draggable={false} class="w-auto shrink-0" style={{ height: withText(height) }} /> : null;
}

/** The medal of a VIP's rank. */
export function VipPicture({ level, size = 26 }: { level: number; size?: number }) {
  const url = vipBadgeIconUrl(level);
  return url ? (
    <NetworkImageView address={url} shown={{ width: size }} label={`VIP${level}`} class="shrink-0" style={{ width: size, height: size }} />
  ) : null;
}

/**
 * `badgePicture` reads signals while this renders, so a badge that comes as an archive shows
 * `imgUrl` first and changes by itself once the archive is unpacked or the language changes.
 */
export const Medal = ({ medal, height }: { medal: DecorationInfo; height: number }) => (
  <img
    src={badgePicture(medal)}
    alt={medal.nameId}
    draggable={false}
    decoding="async"
    class="w-auto shrink-0"
    style={{ height: withText(height) }}
  />
);

/** The badges of a person in their order. Each stands only with its data; of some kinds only the newest counts. */
export function userBadges(
  { numerical, charmLevel = 0, vipLevel = 0, premiumMedal, family, medals }: Badges,
  height = 16,
  /** Not within something that is tapped as a whole */
  leadsOn = false,
): ComponentChildren[] {
  // Both kinds get places of their own in the result, so the rest of the medals must leave them
  // out. Of three newcomer medals the last is shown and the other two vanish.
  const isSpecial = (medal: DecorationInfo) => medal.secondType === PROMINENT || isSvipAward(medal);
  // A medal that fits both kinds counts as a newcomer's only; without the first condition it could
  // appear twice under the same key.
  const svip = medals.findLast((medal) => medal.secondType !== PROMINENT && isSvipAward(medal));
  const prominent = medals.findLast((medal) => medal.secondType === PROMINENT);
  const premium = premiumMedal?.decorationList.find(({ decorationType }) => decorationType === DecorationType.PREMIUM_MEDAL);
  // `??` falls through only where a record is missing: a `userLevel` with level 0 stays 0 and
  // shows no badge, even if `numerical.level` is 5.
  const level = numerical?.userLevel?.level ?? numerical?.level ?? 0;
  // Whichever element comes out is a direct member of the array, so button and bare badge both
  // need the key. That is why callers give the same key twice.
  const leading = (key: string, open: (() => unknown) | undefined, badge: ComponentChildren) =>
    leadsOn && open ? (
      <button
        key={key}
        type="button"
        class="pressable touch-target inline-flex shrink-0 after:start-0 after:-top-1"
        onClick={() => void open()}
      >
        {badge}
      </button>
    ) : (
      badge
    );
  // The newcomer's explanation goes before a `jumpUrl`; with neither, the medal stays a bare
  // picture even when `leadsOn` is set. Undefined passes through and is filtered out at the end.
  const medal = (one: DecorationInfo | undefined) =>
    one &&
    leading(
      `medal ${one.id}`,
      one.secondType === PROMINENT ? explainNewcomer : one.jumpUrl ? () => pushRouteLink(one.jumpUrl) : undefined,
      <Medal key={`medal ${one.id}`} medal={one} height={height} />,
    );
  // Conditions that fail leave false or undefined, which the filter removes. `FamilyTag` decides
  // only when it renders whether it has a name to show, so the length of the array can exceed the
  // number of visible badges.
  return [
    medal(svip),
    medal(premium),
    level > 0 &&
      leading(
        'level',
        () => openLevels('level'),
        <UserLevelTag key="level" level={level} picture={numerical?.userLevel?.labelUrl} height={height} />,
      ),
    charmLevel > 0 && leading('charm', () => openLevels('charm'), <CharmLevelTag key="charm" level={charmLevel} height={height} />),
    family && family.groupId > 0n && <FamilyTag key="family" family={family} height={height} leadsOn={leadsOn} />,
    medal(prominent),
    vipLevel > 0 && leading('vip', () => openVipHome('my_profile'), <VipLevelTag key="vip" level={vipLevel} height={height + 2} />),
    ...medals.filter((one) => !isSpecial(one)).map(medal),
  ].filter(Boolean);
}

/** What somebody is in Vemo, in a word: a host, a pro gamer. */
export function IdentityTagChip({ tag: { name, textColor, boxContentColor } }: { tag: IdentityTag }) {
  // The two colours are used only as a pair: if either can't be parsed, both give way to the
  // default, so that text and ground always belong together.
  const [text, ground] = [parseColour(textColor), parseColour(boxContentColor)];
  return (
    <span
      class="inline-flex items-center rounded-full px-2 py-0.5 font-semibold text-2xs"
      style={text && ground ? { color: text, background: ground } : { color: '#FFAF1B', background: '#FFAF1B33' }}
    >
      {formatIgnoringPound(name)}
    </span>
  );
}

/**
 * Takes a colour with or without its sign: "6BB4F9" and "#6BB4F9" both give "#6BB4F9". Missing or
 * empty text gives the default; the digits themselves aren't checked.
 */
const colour = (text: string | undefined, otherwise: string) => (text ? `#${text.replace(/^#/, '')}` : otherwise);

/** The family that the person belongs to, in its colours; it can lead to it. */
function FamilyTag({ family, height, leadsOn }: { family: FamilyInfo; height: number; leadsOn: boolean }) {
  const { groupId, medal, rankDecoration } = family;
  if (!medal?.name) return null;
  // Without a rank decoration all three are undefined, and `colour` fills in the defaults.
  const { startColor, endColor, textColor } = rankDecoration ?? {};
  const Tag = leadsOn ? 'button' : 'span';
  return (
    <Tag
      {...(leadsOn && { type: 'button', onClick: () => void openPage('group_info_page', { groupId }) })}
      class={`inline-flex max-w-24 shrink-0 items-center rounded-full px-2 font-semibold text-2xs leading-none ${leadsOn ? 'pressable touch-target after:start-0 after:-top-1' : ''}`}
      style={{
        height: withText(height),
        color: colour(textColor, '#fff'),
        backgroundImage: `linear-gradient(to right, ${colour(startColor, '#6BB4F9')}, ${colour(endColor, '#D28FFF')})`,
      }}
    >
      <bdi class="truncate">{medal.name}</bdi>
    </Tag>
  );
}
