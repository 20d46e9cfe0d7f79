/*
 * Asks for the length of a PK in a sheet and starts it when the room allows one. The sheet fetches
 * the configuration, keeps the pressed length as a place in the offered list and closes with the
 * seconds found there. Only then are the kind of the room and its number of seats checked, so what
 * counts is the state at the moment of starting and not when the sheet opened. The PK itself shows
 * up through the events of the room.
 */
import { useSignal } from '@preact/signals';
import { canHoldPk } from '#core/pkSides';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { GetChannelPkConfigResp } from '#proto/channel/pk_pb';
import { Fetched } from '#ui/lists/Fetched';
import { showLocalizedToast, showRequestError, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { openMicManageSheet } from '../seats/managing/MicManagement';

/** Lets a manager start a PK between the seats of the room. */
export async function openStartPk(room: Room): Promise<void> {
  // Three outcomes: undefined when the sheet closed without a choice, 0n when there was no length
  // to choose, otherwise the seconds.
  const duration = await showSheet<bigint>((sheet) => <StartPk room={room} onStart={sheet.close} />, {
    label: 'in_channel_pk_enter_start_title',
    name: 'in_channel_pk_start',
    inRoom: true,
  });
  // Compared with undefined on purpose of the 0n case: that one still goes through the checks
  // below, and so can still tell the person why this room can't hold a PK.
  if (duration === undefined) return;
  if (room.info.kind.peek() !== 'party') return showLocalizedToast('in_channel_pk_mic_mode_unsupport');
  // With an unsuitable number of seats the person is offered the seat sheet instead. Nothing
  // begins by itself afterwards; they have to open the start sheet again.
  if (!canHoldPk(room.seats.all.peek().length)) {
    const wantsOther = await showTwoButtonDialog({
      title: lookupMessage('present_send_gift_fail_dialog_title'),
      message: lookupMessage('in_channel_pk_mic_count_unsupport'),
      confirmLabel: lookupMessage('in_channel_pk_unsupport_change_title'),
    });
    return wantsOther ? openMicManageSheet(room) : undefined;
  }
  // 0n is falsy and sends nothing. A refusal by the service is shown to the person here and
  // doesn't reject the promise of this function.
  if (duration) await room.pk.begin(duration).catch(showRequestError);
}

/** Closes with the chosen length in seconds, or 0 when the service offers none. */
const StartPk = ({ room, onStart }: { room: Room; onStart: (duration: bigint) => void }) => (
  <Fetched fetch={room.pk.fetchConfig} class="h-90">
    {(config) => <Choice config={config} onStart={onStart} />}
  </Fetched>
);

function Choice({ config, onStart }: { config: GetChannelPkConfigResp; onStart: (duration: bigint) => void }) {
  const { duration: durations, ruleList: rules, defeatDurationIndex } = config;
  // A place in durations, not a number of seconds. The configured index only sets the first
  // choice; if it lies outside the list no button looks pressed, and starting closes the sheet
  // with 0n.
  const chosen = useSignal(Number(defeatDurationIndex));
  return (
    <div class="flex flex-col gap-3 px-4 pb-6">
      <Picture name="assets/channel/in_channel_start_pk_logo.webp" class="mx-auto h-20 w-auto" />
      <h3 class="font-semibold text-sm">{lookupMessage('in_channel_pk_start_duration')}</h3>
      <div class="scrollbar-none flex h-9 gap-2 overflow-x-auto">
        {durations.map((seconds, index) => (
          <button
            key={seconds}
            type="button"
            aria-pressed={index === chosen.value}
            class={`pressable h-9 shrink-0 rounded-full px-4 text-sm ${index === chosen.value ? 'bg-violet text-white' : 'border-2 border-white/20 text-white/60'}`}
            onClick={() => {
              // Redraws the buttons, since each compares its own index with this value. Their
              // labels round down to whole minutes: 300 seconds read as 5, 90 as 1.
              chosen.value = index;
            }}
          >
            {lookupMessage('in_channel_pk_start_mins', { num: Math.floor(Number(seconds) / 60) })}
          </button>
        ))}
      </div>
      <h3 class="font-semibold text-sm">{lookupMessage('in_channel_pk_start_rules')}</h3>
      <ul class="flex h-25 flex-col gap-1 overflow-y-auto text-sm text-white/60">
        {rules.map((rule) => (
          <li key={rule.defaultValue}>{formatIgnoringPound(rule)}</li>
        ))}
      </ul>
      <button
        type="button"
        class="pressable h-12 rounded-full bg-festive font-semibold text-white"
        onClick={() => onStart(durations[chosen.value] ?? 0n)}
      >
        {lookupMessage('in_channel_pk_enter_start_title')}
      </button>
    </div>
  );
}
