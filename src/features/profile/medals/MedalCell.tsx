/*
 * Draws one medal as a button and, on a tap, opens the dialog that fits it. The medal comes as an
 * activity decoration, which has an end time, or as an achievement, which has a level. Where both
 * are set, the activity decides the picture, the name and the dialog.
 */
import { lookupMessage } from '#l10n';
import type { GetUserMedalsV2Resp, UserMedalsV2Child } from '#proto/profile/medals_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { isActive, kindOf, timeLeft } from './medals';
import { showActivityMedal, showMedalLevels } from './showMedal';

interface MedalCellProps {
  medal: UserMedalsV2Child;
  /** All that the person has, to show the other levels beside it */
  medals: GetUserMedalsV2Resp;
  isMine: boolean;
}

/** One medal that somebody has. A tap tells more of it. */
export function MedalCell({ medal: { achievementMedalInfo: achievement, decorationInfo: activity }, medals, isMine }: MedalCellProps) {
  const config = achievement?.medalConfig;
  // Only an activity can run out, so an achievement keeps its full colour here.
  const isValid = !activity || isActive(activity);
  function open() {
    if (activity) return void showActivityMedal(activity);
    if (!achievement) return;
    const kind = kindOf(achievement, medals);
    // The levels follow the order of the configs, so the place of the tapped one is looked up by
    // levelId: level 2 among 1, 2, 3 gives 1.
    const start = kind.list.findIndex(({ medalConfig }) => medalConfig?.levelId === config?.levelId);
    // A level that is not found gives -1, for which the dialog would draw nothing, so it falls
    // back to the first.
    void showMedalLevels(kind, Math.max(start, 0));
  }
  return (
    <button
      type="button"
      class={`pressable relative flex h-31.5 w-full flex-col items-center ${isValid ? '' : 'saturate-50'}`}
      onClick={open}
    >
      {isValid && <Picture name="assets/lottie/medal_bg_anim/data.json" class="absolute -top-3.5 size-28" />}
      <NetworkImageView address={activity?.imgUrl ?? config?.iconUrl ?? ''} shown={{ width: 84 }} fit="contain" class="relative size-21" />
      <span class="relative -mt-2 grid h-10 w-full place-items-center pb-1.75">
        <Picture name="assets/home/personal_medal_item_bottom_bg.webp" fit="fill" class="absolute inset-0 size-full" />
        <span class="relative max-w-19 truncate font-bold text-[11px] text-gold-pale">{activity?.nameId ?? config?.name}</span>
      </span>
      {activity && (isMine || !isValid) && <span class="absolute bottom-0 text-2xs text-white/80">{leftText(activity)}</span>}
    </button>
  );
}

/**
 * The count goes in as day whatever the unit is: with 7200 seconds left, the hour message gets day
 * 2.
 */
function leftText(activity: { end: bigint }): string {
  const { unit, count: day } = timeLeft(activity);
  return unit === 'expired' ? lookupMessage('medal_expire_expired') : lookupMessage(`medal_expire_${unit}`, { day });
}
