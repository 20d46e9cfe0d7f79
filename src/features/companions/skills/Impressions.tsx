/*
 * Shows what has been said of a companion as chips with counts, cut to a few lines, and opens a
 * sheet with all of them on a tap.
 */
import { praisesOf } from '#features/people/praises';
import { lookupMessage } from '#l10n';
import { LineLimitedWrap } from '#ui/lists/LineLimitedWrap';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';

/**
 * Limits the preview only; the sheet wraps over as many lines as it needs.
 */
const LINES = 3;
const look = 'flex min-h-6 items-center gap-1 rounded-full bg-surface px-2.5 py-0.5 text-gold text-xs';

/** What teammates say of a companion: the most frequent at a glance, all of it with a tap. */
export function Impressions({ uid }: { uid: bigint }) {
  // Reading `.value` redraws the chips when the praises arrive; until then the list is empty and
  // nothing is shown.
  const impressions = praisesOf(uid).value?.said ?? [];
  if (!impressions.length) return null;
  // Built once per render and used in both places, so preview and sheet look alike. An open sheet
  // keeps the chips from the render in which it was tapped.
  const chips = impressions.map(({ text, count }) => (
    <span key={text} class={look}>
      <bdi>{text}</bdi> <b class="font-semibold">x{count}</b>
    </span>
  ));
  const title = lookupMessage('on_mic_comment_like');
  const openAll = () =>
    showSheet(() => <div class="flex flex-wrap gap-2 bg-gold/10 p-4 pb-8">{chips}</div>, { name: 'impressions', title });
  return (
    <TapGuard class="rounded-card-small bg-gold/20 p-3" onTap={openAll}>
      <LineLimitedWrap
        lines={LINES}
        class="gap-2"
        more={
          <span class="grid h-6 w-8 place-items-center rounded-full bg-surface">
            <Picture name="assets/ladder_players/general_arrows_unfold.webp" class="size-4" />
          </span>
        }
      >
        {chips}
      </LineLimitedWrap>
    </TapGuard>
  );
}
