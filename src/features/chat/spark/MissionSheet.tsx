/*
 * Opens a sheet with the coins a host has earned from one person, the most they can earn, and a
 * row for each task. Fetched asks for the reply once the sheet is drawn and passes it to Mission,
 * which shows the totals and hands every task to a MissionRow. A row works out its own deadline
 * from the time left in the reply and counts down to it on the device's clock.
 */
import { useMemo } from 'preact/hooks';
import { clockText, longClockText } from '#core/clock';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import {
  AnchorWorkerApi,
  type AnchorWorkerTask,
  type GetAnchorWorkerChatDetailReply,
  AnchorWorkerTaskStatus as Status,
} from '#proto/vemo/hostmanager/hostmanager_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showSheet } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { HighlightText } from '#ui/tell/HighlightText';
import { useSecondsLeft } from '#ui/tell/secondsLeft';

/**
 * In seconds, like the countdown it is compared with: 3599 is written by clockText, 3600 by
 * longClockText.
 */
const HOUR = 3600;

/** Tells a host what they can earn by talking with somebody, and how long they still can. */
export const openMission = (peerUid: bigint, taskProgressId: bigint, nickname: string) =>
  showSheet(
    () => (
      <Fetched fetch={() => unaryCall(AnchorWorkerApi.method.getAnchorWorkerChatDetail, { peerUid, taskProgressId })} class="min-h-62">
        {(mission) => <Mission mission={mission} />}
      </Fetched>
    ),
    { name: 'SparkMissionDialog', title: lookupMessage('spark_mission_dialog_title', { nickname }), inRoom: true },
  );

function Mission({ mission: { progress, tasks } }: { mission: GetAnchorWorkerChatDetailReply }) {
  // This same string goes into the sentence and to HighlightText as the keyword, so that the
  // number found is the number written. A reply without progress gives "0" here and for the coins
  // earned, and the tasks are still listed.
  const most = `${progress?.coinTotal ?? 0n}`;
  return (
    <div class="flex flex-col gap-4 px-4 pb-4">
      <section class="flex flex-col items-center gap-1 rounded-card bg-white/10 p-4 text-center text-sm">
        {lookupMessage('spark_mission_dialog_obtain_tips')}
        <b class="flex items-center gap-1 text-3xl text-gold">
          <Picture name="assets/channel/ico_goldcoin.webp" class="size-7" />
          {`${progress?.coinCurrent ?? 0n}`}
        </b>
        <span class="text-white/70">
          <HighlightText text={lookupMessage('spark_mission_dialog_max_tips', { totalCoin: most })} keyword={most} look={standsOut} />
        </span>
      </section>
      <ul>
        {tasks.map((task) => (
          <MissionRow key={task.title} task={task} />
        ))}
      </ul>
    </div>
  );
}

const standsOut = 'bg-transparent font-semibold text-gold';

/** What a host can do, and whether it is done, over, or how long there is time. */
function MissionRow({ task: { title, description, status, validityMs } }: { task: AnchorWorkerTask }) {
  // validityMs is a time left, not a moment, so it is added to the clock once and remembered:
  // 90000 makes a deadline 90 seconds ahead. Without useMemo each render would move the deadline
  // further away. The status is looked at before the countdown: a finished task stays complete
  // after its time is over, one with NoStatus shows nothing, and only the others turn to expired
  // when less than a second is left.
  const seconds = useSecondsLeft(useMemo(() => Date.now() + Number(validityMs), [validityMs]));
  return (
    <li class="flex min-h-14 items-center gap-3 border-white/10 border-b py-2 last:border-0">
      <span class="flex min-w-0 flex-1 flex-col gap-0.5">
        <span class="line-clamp-6 text-sm">{title}</span>
        <span dir="ltr" class="self-start text-white/60 text-xs">
          <HighlightText text={description?.content ?? ''} keyword={description?.highlight ?? ''} look={standsOut} />
        </span>
      </span>
      <span class="flex shrink-0 flex-col items-end gap-0.5 text-xs">
        {status === Status.AnchorWorkerTaskStatus_Finished ? (
          <span class="flex items-center gap-0.5 font-semibold text-gold">
            <Picture name="assets/home/spark_mission_complete_ic.png" class="size-3" />
            {lookupMessage('spark_mission_dialog_status_complete')}
          </span>
        ) : status === Status.AnchorWorkerTaskStatus_NoStatus ? null : seconds < 1 ? (
          <span class="text-white/50">{lookupMessage('spark_mission_dialog_status_expired')}</span>
        ) : (
          <>
            {lookupMessage('spark_mission_dialog_status_to_be_completed')}
            <span class="flex items-center gap-0.5 tabular-nums">
              <Picture name="assets/home/spark_mission_remain_time_ic.png" class="size-3" />
              {seconds < HOUR ? clockText(seconds) : longClockText(seconds)}
            </span>
          </>
        )}
      </span>
    </li>
  );
}
