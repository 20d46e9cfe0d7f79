/*
 * Draws one button for each tool it is given and passes taps on to the tool's onPress, with one
 * pause shared by all buttons.
 */
import { Picture } from '#ui/pictures/Picture';
import { RedDot } from '#ui/tell/badges';
import type { Tool } from './tools';

const TAP_PAUSE_MS = 600;
/**
 * Kept outside the component, so it outlives a new rendering. The infinite start lets the very
 * first tap through.
 */
let lastTap = Number.NEGATIVE_INFINITY;

/** The tools below the line for writing. Whatever is tapped, the next tap counts only after a moment. */
export const ToolRow = ({ tools }: { tools: readonly Tool[] }) => (
  <div class="flex h-11 px-6 lowest:h-8">
    {tools.map(({ label, icon, panel, selected, isNew, onPress }) => (
      <button
        key={label}
        type="button"
        aria-label={label}
        aria-pressed={selected}
        data-panel={panel}
        class="pressable grid flex-1 place-items-center"
        onClick={() => {
          // A tap that is ignored doesn't prolong the pause: of taps at 0, 500 and 700 ms, the
          // first and the last count.
          if (performance.now() - lastTap <= TAP_PAUSE_MS) return;
          lastTap = performance.now();
          onPress();
        }}
      >
        <span class="relative">
          <Picture name={icon} class="size-6" />
          {isNew && <RedDot class="absolute -end-1 -top-1" />}
        </span>
      </button>
    ))}
  </div>
);
