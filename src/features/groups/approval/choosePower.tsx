/*
 * Asks for a range of power in a sheet with two wheels and gives back what was confirmed. The
 * upper limit comes from the group configuration, which is awaited first, so no sheet opens if
 * that call fails. Both wheels work on two shared signals, and the minimum drives the maximum,
 * which stays at least one step above it.
 */
import { useSignal } from '@preact/signals';
import { lookupMessage } from '#l10n';
import { showSheet } from '#ui/overlay';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Wheel } from '#ui/write/Wheel';
import { groupConfiguration } from '../info/settings';

const STEP = 1000;

export interface PowerRange {
  readonly minPower: number;
  readonly maxPower: number;
}

/**
 * Counts up from `from` in whole steps and stops short of `below`. With a highest power of 5000
 * the first wheel gets steps(0, 4000), which is 0 to 3000, so 4000 is still left for the second.
 */
const steps = (from: number, below: number) =>
  Array.from({ length: Math.max(Math.floor((below - from) / STEP), 0) }, (_, index) => from + index * STEP);

/** Lets somebody choose how strong players have to be. Gives nothing when they leave. */
export async function choosePower(current: PowerRange): Promise<PowerRange | undefined> {
  const { maxPowerValue } = await groupConfiguration();
  return showSheet<PowerRange>((sheet) => <Power current={current} highest={maxPowerValue} onDone={sheet.close} />, {
    title: lookupMessage('group_verify_set_power_dialog_title'),
  });
}

interface PowerProps {
  current: PowerRange;
  highest: number;
  onDone: (range: PowerRange) => void;
}

function Power({ current, highest, onDone }: PowerProps) {
  const minPower = useSignal(current.minPower);
  // A current range of 0 to 0 opens as 0 to 1000.
  const maxPower = useSignal(Math.max(current.maxPower, current.minPower + STEP));
  const label = lookupMessage('group_verify_set_power_dialog_title');
  return (
    <div class="flex flex-col gap-4 px-4 pb-4">
      <p class="text-balance text-center text-ink-quiet text-sm">{lookupMessage('group_verify_set_power_dialog_hint')}</p>
      <div class="flex gap-2" dir="ltr">
        <Wheel
          label={label}
          values={steps(0, highest - STEP)}
          value={minPower.value}
          onChange={(next) => {
            minPower.value = next;
            // Raising the minimum to 3000 pushes a maximum of 2000 up to 4000; lowering it leaves
            // the maximum alone.
            maxPower.value = Math.max(maxPower.value, next + STEP);
          }}
        />
        <Wheel
          label={label}
          values={steps(minPower.value + STEP, highest)}
          value={maxPower.value}
          onChange={(next) => {
            maxPower.value = next;
          }}
        />
      </div>
      <CapsuleButton look="dark" wide onPress={() => onDone({ minPower: minPower.value, maxPower: maxPower.value })}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
