/*
 * Draws the strip above the gift panel that tells what is special about the chosen gift, and the
 * row that offers to exchange collected points. GiftBanner decides between three looks: the
 * possible win of a lucky gift, the rank that a gift needs, or the banner that comes with the gift
 * itself. The points come in from outside as signals, so the strip and the row follow them without
 * state of their own. Most taps lead to a linked page or the VIP home.
 */
import { pushRouteLink } from '#core/pages';
import { openVipHome, vipLevelBlocks, vipState } from '#features/people/vip';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import { type Gift, GiftType } from '#proto/gift/gift_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { ProgressBar } from '#ui/tell/ProgressBar';
import type { LuckyPoints } from '../luckyPoints';

interface GiftBannerProps {
  gift: Gift | undefined;
  points: LuckyPoints;
  close: () => void;
}

/** What is special about the chosen gift, above the panel. */
export function GiftBanner({ gift, points, close }: GiftBannerProps) {
  // The order decides where several apply: a possible win hides the rank, and the rank hides the
  // gift's own banner. A multiplier of 0 falls through to the next checks.
  if (gift?.giftType === GiftType.GIFT_TYPE_BACK_COINS_MYSTERY && gift.bannerWinMultiplier > 0) return <LuckyBanner gift={gift} />;
  // With VIP switched off, a gift that needs a rank still shows its own banner, if it has one.
  if (gift && gift.minVipLv > 0 && vipState.value.enabled) return <VipBanner gift={gift} />;
  if (!gift?.banner) return null;
  // The place at the start holds either the picture or the progress. Progress is drawn only for a
  // sum other than 0, so its division is sound: 30 of 120 points fill a quarter of the bar and
  // read 25.00%.
  const { backgroundUri, leadingUri, text, jumpDesc, jumpUri } = gift.banner;
  // For these types the panel stays open beneath the linked page; for others it is closed before
  // the link is followed.
  const staysOpen = [GiftType.GIFT_TYPE_MYSTERY, GiftType.GIFT_TYPE_LUCKY_MYSTERY, GiftType.GIFT_TYPE_SELF_OPEN].includes(gift.giftType);
  return (
    <TapGuard
      disabled={!jumpUri}
      class="relative mx-4 mb-2 flex h-12 items-center gap-2.5 overflow-hidden rounded-card-small bg-linear-to-r from-violet to-[#C088F9] ps-19 pe-3 font-semibold text-[11px] disabled:opacity-100"
      onTap={() => {
        if (!staysOpen) close();
        void pushRouteLink(jumpUri);
      }}
    >
      <NetworkImageView address={backgroundUri} fit="fill" class="absolute! inset-0 size-full" />
      {gift.giftType === GiftType.GIFT_TYPE_LUCKY_MYSTERY && points.collected.value?.sum ? (
        <Progress {...points.collected.value} />
      ) : (
        <NetworkImageView address={leadingUri} fit="contain" class="absolute! inset-s-3 h-full w-15.5" />
      )}
      <span class="relative line-clamp-2 min-w-0 flex-1 text-start leading-tight">{formatIgnoringPound(text)}</span>
      <span class="relative shrink-0">{formatIgnoringPound(jumpDesc)}</span>
      {jumpUri && <Picture name="assets/channel/ic_gift_banner_arrow.webp" class="relative size-3" />}
    </TapGuard>
  );
}

/**
 * The look of the strip from a certain rank on. ground holds only the colour stops, which
 * VipBanner puts into a gradient.
 */
interface VipTheme {
  from: number;
  picture: PictureName;
  ground: string;
  edge: string;
}
/**
 * Must stay sorted from the highest rank down, because the first match is taken: rank 7 fails 9
 * and gets the theme from 6. In ascending order every rank would end up with the theme from 1.
 */
const vipThemes: readonly VipTheme[] = [
  {
    from: 9,
    picture: 'assets/vip/vip_gift_banner_bg_mid_purple.png',
    ground: '#220326, #220326 20%, #490264 50%, #50056D',
    edge: '#FFBD5B',
  },
  { from: 6, picture: 'assets/vip/vip_gift_banner_bg_mid_blue.png', ground: '#03171A, #03171A 20%, #083033 50%, #0B373A', edge: '#15929B' },
  { from: 3, picture: 'assets/vip/vip_gift_banner_bg_mid_cyan.png', ground: '#030D27, #030D27 20%, #0C245B 50%, #0C215B', edge: '#0055D4' },
  {
    from: 1,
    picture: 'assets/vip/vip_gift_banner_bg_mid_bronze.png',
    ground: '#37221D, #37221D 20%, #5D3E3A 50%, #62413D',
    edge: '#B37059',
  },
];

/** Which rank opens the gift, and whether the person has it. */
function VipBanner({ gift: { minVipLv, markIcon } }: { gift: Gift }) {
  // GiftBanner comes here only with a rank above 0, and the last theme starts at 1, so there is a
  // match. Another caller would have to keep to that too.
  const { picture, ground, edge } = vipThemes.find(({ from }) => minVipLv >= from)!;
  // Three cases: the rank is reached, the person has some rank but too low a one, or they have
  // none yet and are invited to join.
  const state: PlainMessageKey = !vipLevelBlocks(minVipLv)
    ? 'vip_gift_banner_btn_is_on'
    : vipState.value.level
      ? 'vip_gift_banner_btn_upgrade'
      : 'join_group';
  return (
    <TapGuard
      class="relative mx-4 mb-2 flex h-12 items-center gap-3 overflow-hidden rounded-card-small border px-4"
      style={{ background: `linear-gradient(to right, ${ground})`, borderColor: edge }}
      onTap={() => openVipHome('present_vip_gift')}
    >
      <Picture name={picture} fit="cover" class="absolute inset-0 size-full opacity-40 rtl:-scale-x-100" />
      <NetworkImageView address={markIcon[0] ?? ''} shown={{ width: 40 }} class="relative size-10 shrink-0" />
      <span class="relative min-w-0 flex-1 truncate font-medium text-gold-pale text-sm">
        {lookupMessage('vip_gift_banner_desc', { level: minVipLv })}
      </span>
      <span class="relative shrink-0 rounded-full bg-golden px-4 py-0.75 font-medium text-on-gold text-xs">{lookupMessage(state)}</span>
    </TapGuard>
  );
}

/** How many of the points are collected. */
const Progress = ({ point, sum }: { point: number; sum: number }) => (
  <span dir="ltr" class="absolute inset-s-3 flex h-full w-15.5 flex-col items-center justify-center gap-1 text-2xs leading-none">
    <ProgressBar part={point / sum} class="h-1.25 w-12.5 bg-white/20" fill="bg-[#FFEB3B]" />
    {point}/{sum}
    <span>{((point / sum) * 100).toFixed(2)}%</span>
  </span>
);

/** Offers to give the points for a great gift, once there are enough. */
export function ExchangeRow({ gift, points }: { gift: Gift | undefined; points: LuckyPoints }) {
  // Nothing is offered until the points are complete, and only for this type of gift. The banner
  // is required because the row takes its picture and words from it.
  if (gift?.giftType !== GiftType.GIFT_TYPE_LUCKY_MYSTERY || !gift.banner || !points.isComplete.value) return null;
  // isExchanging sets both the pressed state and the tick, so what is read aloud and what is seen
  // agree.
  return (
    <button
      type="button"
      aria-pressed={points.isExchanging.value}
      class="pressable touch-target mx-4 flex min-h-6.25 items-center gap-1 bg-linear-to-r from-violet/60 to-transparent px-2 text-xs"
      onClick={points.toggleExchange}
    >
      <NetworkImageView address={gift.banner.leadingUri} fit="contain" class="size-6" />
      <span class="min-w-0 flex-1 truncate text-start">{formatIgnoringPound(gift.banner.indexDesc)}</span>
      <Picture
        name={points.isExchanging.value ? 'assets/present/ic_lucky_banner_sel.webp' : 'assets/present/ic_lucky_banner_unsel.webp'}
        class="size-4"
      />
    </button>
  );
}

/** Tells how much a lucky gift can win. The panel covers its lower edge. */
function LuckyBanner({ gift: { bannerWinMultiplier, bannerWinH5Url } }: { gift: Gift }) {
  const most = `x ${bannerWinMultiplier}`;
  // The line break stands in for the number, so that the translated sentence can be cut there and
  // the multiplier set in bold between the halves, wherever the language puts it. A text without
  // that place leaves the second half empty, and the number comes last.
  const [before = '', after = ''] = lookupMessage('lucky_gift_desc_banner_content', { time: '\n' }).split('\n');
  return (
    <TapGuard
      disabled={!bannerWinH5Url}
      class="-mb-7.5 relative h-26.5 overflow-hidden rounded-t-card-small disabled:opacity-100"
      onTap={() => void pushRouteLink(bannerWinH5Url)}
    >
      <Picture name="assets/channel/lucky_gift_top_banner.png" fit="cover" class="size-full" />
      <p class="absolute inset-s-7.5 top-3.5 w-55 font-bold text-xl italic leading-6">
        {before}
        <b dir="ltr" class="whitespace-nowrap text-gift">
          {most}
        </b>
        {after}
      </p>
    </TapGuard>
  );
}
