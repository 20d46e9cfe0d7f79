/*
 * Turns the facts of a companion's skill into small pieces of markup: its picture, price, winning
 * promise and tags. The pieces hold no state of their own and draw what they are given, except
 * WinRank, which starts loading the games and looks up a rank's name among their tags.
 * SkillPriceText builds on Amount and percentOff, and SkillTags on powerText. Facts that are
 * missing mostly lead to nothing being drawn, so callers can pass on what they have without
 * checking first.
 */
import { useEffect } from 'preact/hooks';
import { pictureOfGame } from '#features/people/gamePictures';
import { loadGames, tagsOf } from '#features/teams';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { SkillIntroduction } from '#proto/gameaccompany/companion_pb';
import { AccompanyLevelType, type SkillPrice } from '#proto/gameaccompany/companion_tags_pb';
import { LineLimitedWrap } from '#ui/lists/LineLimitedWrap';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { GameTagChip } from '#ui/press/chips';

/** How many per cent a price is reduced. */
export const percentOff = (discount: number | undefined): number =>
  discount === undefined || discount < 0 || discount > 100 ? 0 : 100 - discount;

/** A player's strength: "1000", "1.9k", "25k". */
export function powerText(power: number): string {
  // Exactly 1000 is still written out; shortening starts at 1001, which gives "1k".
  if (power <= 1000) return String(power);
  // Rounds down to one decimal, so a strength is never overstated: 1999 leaves 999, hundreds is 9
  // and the text is "1.9k". With 25050 hundreds is 0, and the decimal is left out: "25k".
  const hundreds = Math.floor((power % 1000) / 100);
  return `${Math.floor(power / 1000)}${hundreds ? `.${hundreds}` : ''}k`;
}

/** An amount with the coin that it is counted in. */
export function Amount({ value, income, class: className = 'text-sm' }: { value: bigint | number; income?: boolean; class?: string }) {
  // A class from the caller replaces text-sm instead of adding to it. The coin measures 1em, so it
  // grows with whatever text size is chosen.
  return (
    <span class={`inline-flex items-center gap-1 font-semibold ${className}`}>
      <Picture
        name={income ? 'assets/ladder_players/ico_diamond_blue.webp' : 'assets/ladder_players/ico_diamond.webp'}
        class="size-[1em]"
      />
      {String(value)}
    </span>
  );
}

/** How far a companion has come with the orders that they have served */
export const levelMarks: { readonly [Level in AccompanyLevelType]?: PictureName } = {
  [AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_SILVER]: 'assets/ladder_players/ico_level_b.webp',
  [AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_GOLD]: 'assets/ladder_players/ico_level_a.webp',
  [AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_PLATINUM]: 'assets/ladder_players/ico_level_s.webp',
  [AccompanyLevelType.ACCOMPANY_LEVEL_TYPE_DIAMOND]: 'assets/ladder_players/ico_level_ss.webp',
};

/** What people are hired for beside games */
const company: Readonly<Record<string, PictureName>> = {
  room_games: 'assets/home/img_home_fun_game_entrance.webp',
  chat: 'assets/home/img_home_curhat_entrance.webp',
  lover: 'assets/home/img_home_pacar_sewaan_entrance.webp',
};

/**
 * Whatever the table above doesn't list counts as a game, ids nobody knows included: "chat" gives
 * false, "mobile_legends" true. Object.hasOwn keeps inherited names such as "toString" from
 * passing for entries.
 */
export const isPlayed = (collectionId: string): boolean => !Object.hasOwn(company, collectionId);

/** What somebody can be hired for */
export const SkillPicture = ({ collectionId = '', class: className }: { collectionId?: string | undefined; class: string }) => (
  <Picture
    name={company[collectionId] ?? pictureOfGame(collectionId) ?? 'assets/my/pro_user_img_gamer.webp'}
    class={`shrink-0 ${className}`}
  />
);

/** The companion promises to win. */
export const WinMark = () => (
  <span class="inline-flex shrink-0 items-center gap-0.5 rounded-sm bg-gold px-1 font-semibold text-2xs text-on-gold leading-[1.5]">
    <Picture name="assets/ladder_players/ic_win.webp" class="size-3" />
    {lookupMessage('ladder_order_config_jamin_win')}
  </span>
);

/** Up to which rank: "≤ Epic" */
export function WinRank({ rankId }: { rankId: string }) {
  // Runs once after the first render. The void keeps the promise from being returned to useEffect,
  // which expects a cleanup function or nothing. As long as no tag has this id, the component
  // draws nothing.
  useEffect(() => void loadGames(), []);
  const rank = tagsOf('mobile_legends', 'rank').find(({ id }) => id === rankId)?.localizedName;
  return rank ? <span>≤ {rank}</span> : null;
}

/**
 * The id needs only to contain the game's name. Comparing with true turns a missing orderConfig
 * into false, so the result is always a boolean.
 */
export const promisesWin = ({ collectionId, orderConfig }: SkillIntroduction): boolean =>
  collectionId.includes('mobile_legends') && orderConfig?.openWinWin === true;

interface SkillPriceTextProps {
  price: SkillPrice | undefined;
  /**
   * Makes the amount bigger and drops its gold colour.
   */
  large?: boolean;
  /** Something beside it says how much less it is. */
  isExplained?: boolean;
}

/** What one game costs: "48 60 /Game 20% OFF". */
export function SkillPriceText({ price, large, isExplained }: SkillPriceTextProps) {
  if (!price) return null;
  // The discount is the share still to be paid: 80 gives off = 20, so a price of 60 is struck
  // through beside 48. A missing discount, or one outside 0 to 100, gives 0 and no struck price. A
  // price for new customers takes the label's place even when off is above 0, and isExplained
  // hides the label but not the struck price.
  const off = percentOff(price.discount);
  return (
    <span class="inline-flex flex-wrap items-center gap-x-1">
      <Amount value={price.discountedPrice} class={large ? 'text-xl' : 'text-gold text-sm'} />
      {off > 0 && <s class="text-ink-quiet text-xs">{price.price}</s>}
      <span class="text-ink-quiet text-xs">/{price.unit}</span>
      {(off > 0 || price.newCustomerPrice) && !isExplained && (
        <span class="rounded-sm bg-danger px-1 font-semibold text-2xs text-white leading-[1.3]">
          {price.newCustomerPrice
            ? lookupMessage('ladder_order_new_customer_tag')
            : lookupMessage('play_mate_discounted_price', { n: off })}
        </span>
      )}
    </span>
  );
}

/**
 * Just the fields that are drawn, so that a caller needn't have a whole introduction at hand.
 */
type TagsOfSkill = Pick<SkillIntroduction, 'opsTagList' | 'skillTagList' | 'primaryTag' | 'power'>;

/** What the service praises a companion for. */
export function SkillTags({ opsTagList, skillTagList, primaryTag, power, class: className }: TagsOfSkill & { class?: string }) {
  // The order here is the order on screen: primary tags, then those from opsTagList, then those
  // from skillTagList. Empty names are dropped so that they neither make blank chips nor count in
  // the check below.
  const texts = [
    ...primaryTag.map(({ localizedName }) => localizedName),
    ...[...opsTagList, ...skillTagList].map(({ name }) => formatIgnoringPound(name)),
  ].filter(Boolean);
  // The power is a bigint, and 0n is falsy like 0. Without this return an empty wrapper would stay
  // in the layout.
  if (!texts.length && !power) return null;
  return (
    <LineLimitedWrap lines={2} class={className}>
      {power > 0n && (
        <GameTagChip highlighted icon={<Picture name="assets/entertainment/ic_power.webp" class="size-3" />}>
          {powerText(Number(power))}
        </GameTagChip>
      )}
      {texts.map((text) => (
        <GameTagChip key={text}>{text}</GameTagChip>
      ))}
    </LineLimitedWrap>
  );
}
