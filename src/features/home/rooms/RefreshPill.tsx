/*
 * Lays a floating button over a list and ties both to one pill: scrolling feeds `follow`, the
 * pill's state picks words and picture, and a press goes to `tap`.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { Picture } from '#ui/pictures/Picture';
import type { RefreshPill } from './refreshPill';

/**
 * Has an entry for each state but `none`, which draws no button; a new state needs its words here.
 */
const texts = {
  toTop: 'channel_list_to_top_button',
  refresh: 'channel_list_refresh_button',
  refreshing: 'channel_list_refreshing_button',
} as const;

/** A long list with the pill that floats over it. */
export function WithRefreshPill({ pill, children }: { pill: RefreshPill; children: ComponentChildren }) {
  // Reading `value` subscribes the component to the signal, so the button changes without new
  // props.
  const state = pill.state.value;
  return (
    <div
      class="relative flex min-h-0 flex-1 flex-col"
      onScrollCapture={(event) => {
        // Scroll events of elements don't bubble, hence the capture; the target is whichever list
        // inside has moved.
        const element = event.target as HTMLElement;
        // A row of cards that moves sideways is no reading on.
        if (element.scrollHeight > element.clientHeight) pill.follow(element);
      }}
    >
      {children}
      {state !== 'none' && (
        <button
          type="button"
          class="pressable touch-target absolute inset-x-0 top-11 mx-auto flex min-h-7.5 w-fit items-center gap-1.25 rounded-full bg-white px-3 py-1.5 font-semibold text-deep text-xs shadow-[0_0_8px_rgb(0_0_0/0.2)]"
          onClick={pill.tap}
        >
          {state === 'refreshing' ? (
            <LoadingMark size={16} />
          ) : (
            <Picture name={state === 'toTop' ? 'assets/home/ic_16_stick.webp' : 'assets/home/refresh.webp'} class="size-4" />
          )}
          {lookupMessage(texts[state])}
        </button>
      )}
    </div>
  );
}
