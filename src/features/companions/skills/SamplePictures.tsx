/*
 * Draws a small button that opens a sheet with two imitated game screens, built from markup so
 * that their titles and labels go through lookupMessage like other text. The first sets the
 * current user's own avatar beside bars in place of text, the second shows three fixed figures.
 * Screen supplies the frame and caption that both share, while Line and Fact fill it. Nothing is
 * fetched or kept here.
 */
import type { ComponentChildren } from 'preact';
import { currentUserId } from '#core/session';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';

/** Opens drawings of the two pages of a game that tell customers most. */
export const SamplePictures = () => (
  <button
    type="button"
    class="pressable touch-target flex items-center gap-1 self-start font-semibold text-accent text-sm"
    onClick={() =>
      void showSheet(
        () => (
          <div class="flex flex-col gap-4 px-5 pb-10">
            <Screen title={lookupMessage('game_orc_profile_1')}>
              <AvatarImage uid={currentUserId.value} size={64} />
              <span class="flex flex-1 flex-col gap-2">
                <Line class="w-3/5 bg-white/70" />
                <Line class="w-2/5" />
                <Line class="w-4/5" />
              </span>
              <Picture name="assets/ladder_players/ico_level_ss.webp" class="size-16" />
            </Screen>
            <Screen title={lookupMessage('game_orc_statistics_2')}>
              <Fact label={lookupMessage('game_orc_tile_matches')} value="320" />
              <Fact label={lookupMessage('game_card_win_rate')} value="57%" />
              <Fact label={lookupMessage('login_reg_recommend_user_tag_total_mvp')} value="40" />
            </Screen>
          </div>
        ),
        { title: lookupMessage('ladder_players_edit_skill_pic_tips'), name: 'skill_samples' },
      )
    }
  >
    <Picture name="assets/ladder_players/ic_sk_list_question.webp" class="size-4" />
    {lookupMessage('ladder_players_edit_skill_pic_tips')}
  </button>
);

/**
 * The caption sits above the box, and aspect-video holds the box at 16:9 as long as its content
 * fits.
 */
const Screen = ({ title, children }: { title: string; children: ComponentChildren }) => (
  <figure class="flex flex-col gap-2">
    <figcaption class="font-semibold text-sm">{title}</figcaption>
    <div class="flex aspect-video items-center justify-around gap-4 rounded-card-small bg-gradient-deep px-5 text-white">{children}</div>
  </figure>
);

/**
 * Works only as a flex item, as in the column above: an inline span would ignore its height. The
 * caller gives the width, such as w-3/5.
 */
const Line = ({ class: look }: { class: string }) => <span class={`h-2.5 rounded-full bg-white/25 ${look}`} />;

/**
 * The value keeps its left-to-right direction even where the page runs from right to left.
 */
const Fact = ({ label, value }: { label: string; value: string }) => (
  <span class="flex min-w-0 flex-col items-center gap-1 text-center">
    <b dir="ltr" class="text-2xl">
      {value}
    </b>
    <span class="text-white/70 text-xs">{label}</span>
  </span>
);
