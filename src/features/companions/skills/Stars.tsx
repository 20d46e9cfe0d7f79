/*
 * Draws ratings out of five. Stars is the plain row of pictures, Rating sets it beside the average
 * and the number of ratings of a skill, and StarPicker takes a rating and writes it into a signal
 * owned by the caller. Rows run left to right in every language, so that they fill from the same
 * side.
 */
import type { Signal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import type { SkillIntroduction } from '#proto/gameaccompany/companion_pb';
import { Picture } from '#ui/pictures/Picture';
import { formatCompactNumber } from '#ui/tell/compactNumber';

/** How many of five stars, filled by halves. */
export function Stars({ score, size = 12 }: { score: number; size?: number }) {
  // Rounds to the nearest half: 4.3 gives 8.6, so 9 halves. Stars one to four are then full, as 9
  // is at least 8, and the fifth is half, as 9 equals 5 * 2 - 1.
  const halves = Math.round(score * 2);
  // Screen readers get one image with the unrounded score instead of five pictures.
  return (
    <span role="img" aria-label={`${score} / 5`} class="inline-flex" dir="ltr">
      {[1, 2, 3, 4, 5].map((star) => (
        <Picture
          key={star}
          name={
            halves >= star * 2
              ? 'assets/ladder_players/score_start/im_sk_score_star_yellow.webp'
              : halves === star * 2 - 1
                ? 'assets/ladder_players/score_start/im_sk_score_star_yellow_half.webp'
                : 'assets/ladder_players/score_start/im_sk_score_star_white.webp'
          }
          style={{ width: size, height: size }}
        />
      ))}
    </span>
  );
}

/** What customers say of a skill; `otherwise` stands beside empty stars while nobody has said anything. */
export function Rating({ skill: { scoreDetail }, otherwise }: { skill: SkillIntroduction; otherwise?: string }) {
  // A missing average gives NaN, which becomes 0 here and so counts as not yet rated.
  const score = Number(scoreDetail?.avgScoreComposite) || 0;
  if (!scoreDetail || score <= 0) {
    // Callers that pass no text get nothing at all, not even empty stars.
    if (!otherwise) return null;
    return (
      <span class="inline-flex items-center gap-1 text-2xs text-ink-quiet">
        <Stars score={0} /> {otherwise}
      </span>
    );
  }
  // Prints the average as it arrived; the number in score only fills the stars.
  return (
    <span class="inline-flex flex-wrap items-center gap-1 text-2xs">
      <Stars score={score} />
      <span class="font-semibold text-gold">{scoreDetail.avgScoreComposite}</span>
      <span class="text-ink-quiet">({lookupMessage('skill_ratings', { n: formatCompactNumber(scoreDetail.evaluationCount) })})</span>
    </span>
  );
}

/** Lets somebody choose one to five stars. */
export function StarPicker({ label, value }: { label: string; value: Signal<number> }) {
  // Reading the signal here redraws the row after a tap. With 3 chosen, stars one to three are
  // filled and reported as pressed. A tap sets 1 to 5, so a value of 0, with no star filled, can
  // come only from the caller.
  return (
    <fieldset class="flex items-center justify-between gap-3">
      <legend class="float-start font-semibold text-sm">{label}</legend>
      <div class="flex" dir="ltr">
        {[1, 2, 3, 4, 5].map((star) => (
          <button
            key={star}
            type="button"
            aria-label={`${star} / 5`}
            aria-pressed={star <= value.value}
            class="pressable grid size-10 place-items-center"
            onClick={() => {
              value.value = star;
            }}
          >
            <Picture name={star <= value.value ? 'assets/order/im_star_yellow.webp' : 'assets/order/im_star_grey.webp'} class="size-7" />
          </button>
        ))}
      </div>
    </fieldset>
  );
}
