/*
 * Wraps a scrolling element so that a pull by finger or wheel at its top, or a button, runs a
 * refresh. Both gestures feed one `pull`, which sets the offset and whether letting go will
 * refresh, and one `end`, which acts on that. The phase signal ties it together: it blocks a
 * second refresh, picks the header's text and says when the result may be cleared. Listeners are
 * attached once and reach the present refresh through a ref.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren, RefObject } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { LoadingMark } from './LoadingMark';

const HEADER_HEIGHT = 72;
/**
 * Measured on the stretched offset, not the finger: it takes about 123 pixels of travel to reach
 * 82.
 */
const TRIGGER_DISTANCE = 82;
/**
 * The offset nears this however far the pull goes, and does not pass it.
 */
const FARTHEST = 140;
const RESULT_SHOWN_MS = 1000;
/** A wheel that has rested so long has been let go. */
const WHEEL_REST_MS = 250;

interface PullRefreshProps {
  /** Answers false when it failed. */
  onRefresh: () => Promise<boolean>;
  /** Gets the element that scrolls. */
  scroller?: RefObject<HTMLDivElement | null>;
  class?: string;
  children: ComponentChildren;
}

/** The finger moves the content ever less the farther it pulls. */
const stretched = (distance: number) => FARTHEST * (1 - Math.exp(-distance / FARTHEST));

/** Scrolls its content up and down; pulled down at its top, it refreshes. Fills the height it is given. */
export function PullRefresh({ onRefresh, scroller: given, class: className = '', children }: PullRefreshProps) {
  const own = useRef<HTMLDivElement>(null);
  const scroller = given ?? own;
  const phase = useSignal<'rest' | 'pull' | 'armed' | 'refresh' | 'done' | 'failed'>('rest');
  const offset = useSignal(0);

  async function refresh() {
    if (phase.value === 'refresh') return;
    phase.value = 'refresh';
    offset.value = HEADER_HEIGHT;
    phase.value = (await onRefresh()) ? 'done' : 'failed';
    setTimeout(() => {
      // A new pull or refresh may have begun while the result stood; its phase and offset must
      // stay.
      if (phase.value !== 'done' && phase.value !== 'failed') return;
      phase.value = 'rest';
      offset.value = 0;
    }, RESULT_SHOWN_MS);
  }
  /** A wheel has notches; a finger would only be followed late. */
  const comesInSteps = useRef(false);
  // The listeners below are bound only once and would otherwise keep the first render's
  // `onRefresh`.
  const latestRefresh = useRef(refresh);
  latestRefresh.current = refresh;

  useLayoutEffect(() => {
    const element = scroller.current!;
    let start: Touch | undefined;

    function begin(event: TouchEvent) {
      comesInSteps.current = false;
      // Only a single finger that comes down at the top, with no refresh running, can start a
      // pull.
      start = element.scrollTop <= 0 && event.touches.length === 1 && phase.value !== 'refresh' ? event.touches[0] : undefined;
    }
    function move(event: TouchEvent) {
      const touch = event.touches[0];
      if (!start || !touch) return;
      const distance = touch.clientY - start.clientY;
      const pulling = phase.value === 'pull' || phase.value === 'armed';
      // Asked only until the pull has begun. After that the finger may stray or go back up, and
      // the offset just shrinks to 0.
      if (!pulling && (distance <= 0 || Math.abs(touch.clientX - start.clientX) > distance)) {
        // A scroll or a swipe to the side: not ours until the finger comes down again.
        if (Math.abs(distance) + Math.abs(touch.clientX - start.clientX) > 6) start = undefined;
        return;
      }
      // Keeps the browser from scrolling along, which is why this listener is registered as not
      // passive.
      if (event.cancelable) event.preventDefault();
      pull(distance);
    }
    function pull(distance: number) {
      offset.value = stretched(Math.max(distance, 0));
      phase.value = offset.value >= TRIGGER_DISTANCE ? 'armed' : 'pull';
    }
    function end() {
      start = undefined;
      if (phase.value === 'armed') void latestRefresh.current();
      else if (phase.value === 'pull') {
        phase.value = 'rest';
        offset.value = 0;
      }
    }

    // A wheel pulls as well, when it is turned back at the top: not one that has only just brought the list there.
    let turned: number | undefined;
    let rest: ReturnType<typeof setTimeout> | undefined;
    function turn({ deltaX, deltaY, ctrlKey }: WheelEvent) {
      // No timer means this is the first notch after a rest. Only then can a wheel become a pull:
      // `turned` is a number while it may, and undefined while it may not.
      if (rest === undefined && phase.value === 'rest' && !ctrlKey) turned = 0;
      if (element.scrollTop > 0) turned = undefined;
      // Each notch puts off the letting go, so `end` runs only once the wheel has rested.
      clearTimeout(rest);
      rest = setTimeout(() => {
        rest = undefined;
        if (turned !== undefined) end();
        turned = undefined;
      }, WHEEL_REST_MS);
      if (turned === undefined || Math.abs(deltaX) > Math.abs(deltaY)) return;
      // Turning up gives a negative deltaY, and half of it counts. Two notches of -100 make 100,
      // an offset of about 71; a third makes 150, about 92, which arms it.
      turned = Math.max(turned - deltaY / 2, 0);
      // Turning down at the top is plain scrolling and must not start a pull.
      if (!turned && phase.value === 'rest') return;
      comesInSteps.current = true;
      pull(turned);
    }

    element.addEventListener('wheel', turn, { passive: true });
    element.addEventListener('touchstart', begin, { passive: true });
    element.addEventListener('touchmove', move, { passive: false });
    element.addEventListener('touchend', end);
    element.addEventListener('touchcancel', end);
    return () => {
      clearTimeout(rest);
      element.removeEventListener('wheel', turn);
      element.removeEventListener('touchstart', begin);
      element.removeEventListener('touchmove', move);
      element.removeEventListener('touchend', end);
      element.removeEventListener('touchcancel', end);
    };
  }, []);

  const texts = {
    rest: 'refresh_pull',
    pull: 'refresh_pull',
    armed: 'refresh_release',
    refresh: 'refresh_ing',
    done: 'refresh_completed',
    failed: 'control_load_failed',
  } as const;
  const held = phase.value === 'pull' || phase.value === 'armed';
  // A finger is followed without a transition, a wheel's notches are smoothed briefly, and the way
  // back after letting go takes longer.
  const motion = held && !comesInSteps.current ? '' : `transition-transform ${held ? 'duration-100' : 'duration-300'}`;

  return (
    <div class={`relative flex min-h-0 flex-1 flex-col overflow-hidden ${className}`}>
      <div
        class={`absolute inset-x-0 top-0 flex flex-col items-center justify-center gap-1 text-ink-quiet text-xs ${motion}`}
        style={{ height: HEADER_HEIGHT, transform: `translateY(${Math.min(offset.value, HEADER_HEIGHT) - HEADER_HEIGHT}px)` }}
        role="status"
      >
        {phase.value !== 'rest' && (
          <>
            <LoadingMark size={24} still={phase.value !== 'refresh'} class="text-accent" />
            {lookupMessage(texts[phase.value])}
          </>
        )}
      </div>
      <div
        ref={scroller}
        class={`relative min-h-0 flex-1 overflow-y-auto overscroll-y-contain ${motion}`}
        style={offset.value ? { transform: `translateY(${offset.value}px)` } : undefined}
      >
        <button type="button" class="sr-only focus:not-sr-only focus:block focus:w-full focus:py-3" onClick={refresh}>
          {lookupMessage('state_error_btn_refresh_text')}
        </button>
        {children}
      </div>
    </div>
  );
}
