/*
 * Draws the rewards of one mode as a row of rounds, followed by the points for losers and for
 * playing with a newcomer where these exist. The button in the heading opens the guide with the
 * name of the mode. It keeps no state and draws just what it is given.
 */
import { lookupMessage } from '#l10n';
import type { GameMode } from '#proto/champion/game_mode_pb';
import { Picture } from '#ui/pictures/Picture';
import { showGuide } from './guide';

/**
 * The two kinds of points are hidden by different rules: the loser's at 0, the newcomer's only
 * when undefined, so a newcomer bonus of 0 would read "+0".
 */
interface Props {
  /**
   * Rounds are expected to count from 1, since an arrow stands before each index above 1. With
   * three rounds there are two arrows and each box is numbered; a single round gets neither arrow
   * nor number. Of a reward only the first item is shown, and a round without one has an empty
   * amount.
   */
  mode: GameMode;
  /** For a victory together with somebody who is new */
  newcomerPoints: number | undefined;
}

/** What each round of a mode wins for a player, and what a lost game is still worth. */
export const ModeRewards = ({ mode: { desc, round, loserEncourageRankPoint }, newcomerPoints }: Props) => (
  <section class="flex flex-col gap-2 rounded-card bg-white/5 p-3">
    <h2 class="flex items-center justify-between font-semibold text-sm">
      {lookupMessage('championship_event_rewards')}
      <button
        type="button"
        class="pressable touch-target flex items-center gap-1 rounded-full bg-white/10 px-2 py-1 text-2xs text-gold-pale"
        onClick={() => void showGuide(desc?.modeName?.value)}
      >
        <Picture name="assets/championship/ic_question_yellow.webp" class="size-4" />
        {lookupMessage('champion_menu_guild')}
      </button>
    </h2>
    <ol class="flex items-stretch gap-1">
      {round.map(({ index, reward }) => (
        <li key={index} class="flex flex-1 items-center gap-1">
          {index > 1 && <Picture name="assets/championship/ic_right_arrow_double.webp" class="size-3 shrink-0" />}
          <span class="flex flex-1 flex-col items-center gap-1 rounded-chip bg-black/30 py-2 text-2xs">
            {round.length > 1 && `${lookupMessage('championship_round')} ${index}`}
            <Picture name="assets/championship/ic_game_crystal.webp" class="size-6" />
            <b class="font-bold tabular-nums">{reward?.item[0]?.num?.value}</b>
          </span>
        </li>
      ))}
    </ol>
    {loserEncourageRankPoint > 0 && (
      <p class="flex items-center gap-1 text-white/70 text-xs">
        <Picture name="assets/championship/ic_integral_point.webp" class="size-4" />
        {lookupMessage('championship_loser_encourage_content', { points: loserEncourageRankPoint })}
      </p>
    )}
    {newcomerPoints !== undefined && (
      <p class="flex items-center gap-1 text-white/70 text-xs">
        <Picture name="assets/championship/ic_new_user_badge.webp" class="size-4" />
        {lookupMessage('championship_team_up_new_user_hint')}
        <b dir="ltr" class="font-semibold text-accent-bright">
          +{newcomerPoints}
        </b>
      </p>
    )}
  </section>
);
