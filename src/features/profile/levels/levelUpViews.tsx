/*
 * Draws the two ways in which a new level is told: a toast for somebody in a room, and a view over
 * the whole screen with the medal and the prizes. keepLevelUps imports these views only when there
 * is a level to tell of, and passes in the LevelUp that it read from the push. Both go through
 * showInTurn, the toast as news that also needs a room on the route stack, the full view as a
 * celebration without such a condition.
 */
import { routeStackContains } from '#core/pages';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { UnlockPrize } from '#proto/profile/pushes_pb';
import { showAppDialog, showInTurn, showToast } from '#ui/overlay';
import { GridPages } from '#ui/pages/GridPages';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { DIALOG, type LevelUp } from './levelUps';

/** Tells of a new level without taking the person out of what they do, or lying over the gift that brought it. */
export const showLevelUpToast = (levelUp: LevelUp): void =>
  void showInTurn(() => tell(levelUp), { kind: 'news', when: () => routeStackContains('channel_live') });

/**
 * Tests from against undefined and not for truth, so that a rise from 0 to 1 still reads LV0,
 * arrow, LV1. A level that was handed down has no from and shows only the new number.
 */
const tell = ({ level, from, medalUrl }: LevelUp): void =>
  showToast(
    <span class="flex items-center gap-2 font-bold text-xs">
      <NetworkImageView address={medalUrl} class="size-7 shrink-0" />
      {lookupMessage('user_level_channel_toast_lv_up')}
      {from !== undefined && (
        <>
          <span>LV{from}</span>
          <Picture name="assets/my/img_user_level_arrow_small.webp" class="size-3.5" />
        </>
      )}
      <span>LV{level}</span>
    </span>,
    { ms: 5000 },
  );

/** The new level over the whole screen, with all that comes with it. */
export const showLevelUp = (levelUp: LevelUp): Promise<unknown> =>
  showInTurn(
    () =>
      showAppDialog((dialog) => <LevelUpView {...levelUp} onClose={() => dialog.close()} />, {
        name: DIALOG,
        label: lookupMessage('user_level_channel_toast_lv_up'),
        place: 'full',
        dimmed: false,
      }),
    { kind: 'celebration' },
  );

/**
 * The prefix is sized in em, half the number beside it, so the caller's text class sets both:
 * text-[28px] gives a number of 28px and a prefix of 14px.
 */
const Level = ({ level, class: className }: { level: number; class: string }) => (
  <b class={`font-black italic ${className}`}>
    <small class="text-[0.5em]">Lv</small>
    {level}
  </b>
);

/**
 * Gets the fields of the LevelUp spread into its props, and an onClose that showLevelUp ties to
 * its own dialog. The prizes take one of three forms by their count: none leaves the whole section
 * out, one to four stand in a single centred row, and five or more go to GridPages.
 */
function LevelUpView({ level, from, medalUrl, prizes, onClose }: LevelUp & { onClose: () => void }) {
  // The column is centred with my-auto, which shrinks to nothing when the content is taller than
  // the screen, so the top can still be scrolled to. On the plate for the levels, the span with
  // the numbers is relative because an unpositioned one would be painted beneath the absolute
  // background. In the short row of prizes, mx-0 on the children cancels the mx-auto that
  // drawPrize gives each cell, so that the gap alone spaces them.
  return (
    <div class="flex size-full flex-col overflow-y-auto bg-black/80 text-center text-white">
      <button
        type="button"
        aria-label={lookupMessage('close')}
        class="absolute end-4 top-[calc(env(safe-area-inset-top)+16px)] z-1"
        onClick={onClose}
      >
        <Picture name="assets/my/img_user_level_close.webp" class="size-8" />
      </button>
      <div class="my-auto flex flex-col items-center py-6">
        <div class="relative grid aspect-square w-full max-w-97.5 place-items-center">
          <Picture name="assets/lottie/user_level/mission_rotate/data.json" class="absolute inset-0 size-full" />
          <NetworkImageView address={medalUrl} fit="contain" class="size-37.5" />
          <Picture name="assets/my/img_user_level_up.webp" class="absolute top-6 h-10.5" />
          <div class="absolute bottom-6 grid h-12 w-56.25 place-items-center">
            <Picture name="assets/my/img_user_level_bg.webp" class="absolute inset-0 size-full" />
            <span class="relative flex items-center gap-2.25">
              {from !== undefined && (
                <>
                  <Level level={from} class="text-white/50 text-xl" />
                  <Picture name="assets/my/img_user_level_arrow.webp" class="size-5" />
                </>
              )}
              <Level level={level} class="text-[28px]" />
            </span>
            <Picture name="assets/lottie/user_level/mission_levellight/data.json" class="absolute inset-0 size-full" />
          </div>
        </div>
        {prizes.length > 0 && (
          <section class="flex w-full flex-col pb-3">
            <h2 class="flex items-center justify-center gap-5 pb-4 text-xs before:h-0.5 before:w-15 before:bg-linear-to-r before:from-transparent before:to-white after:h-0.5 after:w-15 after:bg-linear-to-l after:from-transparent after:to-white rtl:before:bg-linear-to-l rtl:after:bg-linear-to-r">
              {lookupMessage('user_level_dialog_obtain_tips')}
            </h2>
            {prizes.length > 4 ? (
              <GridPages items={prizes} rows="auto-rows-[86px] gap-y-5" draw={drawPrize} />
            ) : (
              <div class="flex justify-center gap-5 *:mx-0">{prizes.map(drawPrize)}</div>
            )}
          </section>
        )}
        <p class="px-6.5 text-white/80 text-xs">{lookupMessage('user_level_dialog_more_tips')}</p>
      </div>
    </div>
  );
}

/**
 * Serves both as the callback of map and as the draw function of GridPages, so it sets the key
 * itself. The corner mark follows the flag cornerMarkExist, not whether its text is empty. The
 * name is cut to one line and the subtitle to two, which keeps long texts from stretching a cell.
 */
const drawPrize = ({ name, subTitle, iconUrl, cornerMarkExist, cornerMark }: UnlockPrize) => (
  <div key={iconUrl} class="relative mx-auto flex w-18 flex-col items-center text-2xs">
    <NetworkImageView address={iconUrl} fit="contain" class="mb-1 size-12" />
    {cornerMarkExist && (
      <span class="absolute end-0 top-0 max-w-10 truncate rounded-full bg-linear-to-b from-[#FF8310] to-[#FFDE7D] px-1.5 font-semibold text-on-gold text-2xs">
        {formatIgnoringPound(cornerMark)}
      </span>
    )}
    <b class="w-full truncate">{formatIgnoringPound(name)}</b>
    <span class="line-clamp-2 text-white/50">{subTitle}</span>
  </div>
);
