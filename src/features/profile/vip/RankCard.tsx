/*
 * Draws the card of one rank: its badge, a status line, a progress bar and the points against a
 * goal. What it shows depends on how the card's rank, called "of" here, compares with the person's
 * level. On their own rank the bar and the goal look towards the next rank, on the others towards
 * the card's own threshold. A frozen rank swaps the status line for a tappable one that leads
 * through explainFrozen to feedback.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { GetVIPHomeInfoResp_Item } from '#proto/vemo/vip/vip_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { ProgressBar } from '#ui/tell/ProgressBar';
import { bandOf } from './bands';

interface RankCardProps {
  rank: GetVIPHomeInfoResp_Item;
  /** Where the person stands */
  level: number;
  /**
   * Printed as a bigint, so the text stays exact; the bar works with Number, which is exact up to
   * 2^53 and enough for a ratio.
   */
  points: bigint;
  /** The points of the rank after this one; nothing on the highest */
  next: bigint | undefined;
  /**
   * Set by the page for the ranks up to the person's level, so cards above it keep their usual
   * status line.
   */
  isFrozen: boolean;
  /** Stands there only so that the ranks go round */
  isCopy: boolean;
}

/** On the person's own rank, the way to the next; below it all is done, above it some is. */
function progressOf(points: number, threshold: number, next: number | undefined, isOwn: boolean): number {
  if (!isOwn) return points / threshold;
  // With a threshold of 100, a next of 300 and 150 points this gives 50 / 200 = 0.25. The highest
  // rank has no next and counts as full.
  return next ? (points - threshold) / (next - threshold) : 1;
}

export function RankCard({ rank: { level: of, threshold, badgeUrl }, level, points, next, isFrozen, isCopy }: RankCardProps) {
  const { accent } = bandOf(of);
  const isReached = of <= level;
  // Someone at level 0 owns no card when ranks start at 1; the shine then falls on rank 1 through
  // Math.max(level, 1).
  const isOwn = of === level;
  const goal = isOwn && next ? next : threshold;
  const reached = next ? 'vip_home_not_unlocked' : 'vip_home_max_level_reached';
  const missing = level ? 'vip_home_unlocked' : 'vip_home_earn_vip_growth';
  return (
    <section
      inert={isCopy}
      class={`relative flex h-33 w-full shrink-0 snap-center flex-col justify-between overflow-hidden rounded-card border p-4 ${of === Math.max(level, 1) ? 'shining' : ''}`}
      style={{ borderColor: `${accent}66`, background: `linear-gradient(120deg, ${accent}55, ${accent}11)` }}
    >
      {isOwn && !isCopy && <span class="edge-light" style={{ color: accent }} />}
      <NetworkImageView address={badgeUrl} shown={{ width: 96 }} class="absolute! inset-e-3 top-3 size-24" />
      <h2 class="font-extrabold text-[40px] leading-none" style={{ color: accent }}>
        VIP{of}
      </h2>
      <div class="flex flex-col gap-1.5 pe-28">
        {isFrozen ? (
          <TapGuard class="text-2xs text-gold-pale" onTap={explainFrozen}>
            {lookupMessage('vip_home_frozen')} <Picture name="assets/vip/vip_home_icon_help.png" class="inline size-3.5" />
          </TapGuard>
        ) : (
          <span class="text-2xs text-white/80">{lookupMessage(isReached ? reached : missing)}</span>
        )}
        <ProgressBar
          part={progressOf(Number(points), Number(threshold), next === undefined ? next : Number(next), isOwn)}
          label={`VIP${of}`}
          class="h-1 bg-white/15"
          colour={accent}
        />
        <span dir="ltr" class="text-2xs text-white/60 rtl:text-end">
          {String(points)} / {String(goal)}
        </span>
      </div>
    </section>
  );
}

/** A suspended rank is a matter for the people of the app. */
async function explainFrozen(): Promise<void> {
  const answer = await showTwoButtonDialog({
    message: lookupMessage('vip_home_frozen_toast'),
    cancelLabel: lookupMessage('feed_back'),
    confirmLabel: lookupMessage('ok'),
  });
  // The feedback button takes the cancel place of the dialog, hence the test for exactly false;
  // any other answer, undefined included, opens nothing.
  if (answer === false) await openPage('mySettingFeedback');
}
