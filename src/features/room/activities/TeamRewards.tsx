/*
 * Shows a box with the number of rewards that wait, or a red dot for a beginner who has none
 * waiting. The number is loaded whenever the room is the top page. Taking a seat may bring up the
 * tip about team rewards, and opening the box hides it again.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { type HowOften, isDue, noteShown } from '#core/store/howOften';
import { lookupMessage } from '#l10n';
import { App, DiamondLevel, type GetUserMLBBFreeDiamondResp } from '#proto/app/app_pb';
import type { ChannelActivity } from '#proto/channel/activities_pb';
import { Animation } from '#ui/animation/Animation';
import { showRequestError } from '#ui/overlay';
import { CountBadge, RedDot } from '#ui/tell/badges';
import type { Room } from '../room';
import { openActivity } from './activities';

/**
 * Two separate marks: opening the box notes this one, which rules the red dot, and the tip notes
 * the other. So having seen the tip doesn't take away the dot.
 */
const onceADay: HowOften = { key: 'DiamondCountModel', nights: 1 };
const proposed: HowOften = { key: 'channel_team_up_tip', nights: 1 };

/** A box at the edge of a team room: how many rewards of their tasks the person can take. */
export default function TeamRewards({ room, activity }: { room: Room; activity: ChannelActivity }) {
  const standing = useSignal<GetUserMLBBFreeDiamondResp | undefined>(undefined);
  // Reading topPage here runs this again when the person comes back from another page, where they
  // may have taken rewards. If the call fails, the last known standing stays.
  useSignalEffect(() => {
    if (topPage.value?.name !== 'channel_live') return;
    const loading = unaryCall(App.method.getUserMLBBFreeDiamond, {}, { silent: true, signal: room.scope.signal });
    void loading.then(
      (found) => {
        standing.value = found;
      },
      () => {}, // the way to the tasks is there all the same
    );
  });
  // Kept as a boolean on purpose of the effect below: moving from one seat to another leaves it
  // true, so the effect doesn't run again.
  const isSeated = room.seats.mine.value !== undefined;
  useEffect(() => {
    if (!isSeated || !isDue(proposed)) return;
    noteShown(proposed);
    room.activities.showTip();
  }, [isSeated]);

  async function open() {
    // Noted and hidden before the wait, so both hold even when the page fails to open.
    noteShown(onceADay);
    room.activities.hideTip();
    await openActivity(activity, room).catch(showRequestError);
  }
  // An unknown standing counts as none waiting. The number goes before the dot: with 3 waiting the
  // badge says 3, whatever the level.
  const waiting = standing.value?.missionFinishedUndone ?? 0;
  const isNew = standing.value?.diamondLevel === DiamondLevel.ELEMENTARY && isDue(onceADay);
  return (
    <button
      type="button"
      aria-label={lookupMessage('channel_team_up_activity_tips')}
      class="pressable relative mb-1 grid size-14 place-items-center"
      onClick={open}
    >
      <Animation name="assets/lottie/channel/mlbb_box/data.json" class="size-12" />
      {waiting > 0 ? (
        <CountBadge count={waiting} class="absolute! inset-e-1 top-1 text-2xs!" />
      ) : (
        isNew && <RedDot size={10} class="absolute inset-e-1.5 top-1.5" />
      )}
    </button>
  );
}
