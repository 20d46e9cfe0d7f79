/*
 * Shows a pressable card that is lifted by an upward drag and tells its owner either to open or to
 * dismiss. Pressing records the start, moving sets the lift, and letting go decides; the click
 * that follows opens only if the press never became a swipe.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';

interface BannerCardProps {
  onOpen: () => unknown;
  onDismiss: () => unknown;
  class?: string;
  /** A button at the end, for what can be done at once */
  action?: ComponentChildren;
  children: ComponentChildren;
}

const SWIPE = 10;

/** News over the page. A tap leads to it; it follows a finger upwards, and then is gone. */
export function BannerCard({ onOpen, onDismiss, class: className = 'py-2.5', action, children }: BannerCardProps) {
  const from = useRef<number>(undefined);
  const isSwiped = useRef(false);
  const lift = useSignal(0);
  function follow({ clientY, isPrimary }: PointerEvent) {
    if (from.current === undefined || !isPrimary) return;
    // Pressed at 100, a finger at 85 lifts the card by 15 pixels; at 120 it stays at 0.
    lift.value = Math.min(0, clientY - from.current);
    // Stays true when the finger comes back, so a swipe that was taken back neither dismisses nor
    // opens.
    isSwiped.current ||= lift.peek() < -SWIPE;
  }
  function end({ type, isPrimary }: PointerEvent) {
    if (!isPrimary) return;
    from.current = undefined;
    // A cancelled pointer never dismisses; the card drops back instead.
    if (type === 'pointerup' && lift.peek() < -SWIPE) onDismiss();
    else lift.value = 0;
  }
  return (
    <div class="flex w-full items-center rounded-card bg-surface text-ink shadow-float" style={{ translate: `0 ${lift.value}px` }}>
      <button
        type="button"
        class={`pressable flex min-w-0 flex-1 touch-none items-center gap-3 rounded-card px-3 text-start ${className}`}
        onPointerDown={(event) => {
          if (!event.isPrimary) return;
          from.current = event.clientY;
          isSwiped.current = false;
          // Keeps moves and the release coming here once the finger has left the card.
          event.currentTarget.setPointerCapture(event.pointerId);
        }}
        onPointerMove={follow}
        onPointerUp={end}
        onPointerCancel={end}
        onClick={() => !isSwiped.current && onOpen()}
      >
        {children}
      </button>
      {action}
    </div>
  );
}
