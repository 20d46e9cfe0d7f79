import { useComputed, useSignal, useSignalEffect } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useCallback, useEffect, useMemo, useRef } from 'preact/hooks';
import { performanceTier } from '#core/performance';
import { lookupMessage } from '#l10n';
import { jumpTo } from '#ui/motion';
import type { ChatLine } from '../ground/message';
import type { Room } from '../room';
import { nextLines } from './flow';
import { createGestures } from './gestures';
import { MessageCard } from './MessageCard';

/** Lines rush by in a full room: only those are drawn that fill the place, and more when the person scrolls up. */
const FIRST_LINES = 4;
const MORE_TO_FILL = 2;
const MORE_LINES = 24;
const NEAR_END = 10;
/** A little more than the place, so that there is something to scroll to. */
const FILLED = 1.25;

interface ChatLinesProps {
  room: Room;
  class?: string;
  /** Lies over the lines */
  children?: ComponentChildren;
}

/**
 * The lines of the chat. It stands at its newest line, where the browser keeps it by itself, since a reversed column
 * scrolls from its end. While the person reads further up, nothing moves: new lines wait until they come back.
 */
export function ChatLines({ room, class: className = '', children }: ChatLinesProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const read = useSignal<readonly ChatLine[] | undefined>(undefined);
  const drawn = useSignal(FIRST_LINES);
  const gestures = useMemo(() => createGestures(room), [room]);
  const { lines, deleted } = room.chat;
  const newestOf = (some: readonly ChatLine[]) => some.at(-1)?.key ?? 0;
  const hasNews = useComputed(() => read.value !== undefined && newestOf(lines.value) > newestOf(read.value));

  const follow = useCallback(() => {
    read.value = undefined;
    drawn.value = FIRST_LINES;
    if (scroller.current) jumpTo(scroller.current, 0);
  }, []);
  function showNews() {
    scroller.current?.focus({ preventScroll: true }); // the button goes, and the focus with it
    follow();
  }

  // Whoever says something wants to see it stand there.
  useSignalEffect(() => {
    if (room.chat.spoken.value) follow();
  });

  useEffect(() => {
    const place = scroller.current!;
    const observer = new ResizeObserver(() => {
      const isFilled = place.scrollHeight > place.clientHeight * FILLED;
      if (!isFilled && drawn.peek() < lines.peek().length) drawn.value += MORE_TO_FILL;
    });
    observer.observe(place);
    observer.observe(place.firstElementChild!);
    return () => observer.disconnect();
  }, [lines]);

  function onScroll() {
    if (!scroller.current) return; // the room was left meanwhile
    const { scrollTop, scrollHeight, clientHeight } = scroller.current;
    const fromEnd = -scrollTop;
    if (fromEnd <= NEAR_END) {
      read.value = undefined;
      drawn.value = FIRST_LINES;
      return;
    }
    read.value ??= lines.peek();
    if (scrollHeight - clientHeight - fromEnd < clientHeight) drawn.value = Math.min(drawn.value + MORE_LINES, read.value.length);
  }

  const frame = useSignal(0);
  const shown = useRef<readonly ChatLine[]>([]);
  const stillRead = read.value?.filter(({ seq }) => !seq || !deleted.value.has(seq));
  const wanted = (stillRead ?? lines.value).slice(-drawn.value);
  shown.current = read.value ? wanted : nextLines(shown.current, wanted);
  const isBehind = shown.current !== wanted;
  useEffect(() => {
    if (!isBehind) return undefined;
    const next = requestAnimationFrame(() => frame.value++);
    return () => cancelAnimationFrame(next);
  }, [frame.value, isBehind]);

  const fades = room.info.has('fadingChat') && performanceTier.value !== 'low';
  return (
    <div class={`relative min-h-0 ${className}`}>
      <div
        ref={scroller}
        role="log"
        aria-live="off"
        aria-label={lookupMessage('channel_message')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls must be reachable with the keyboard
        tabIndex={0}
        class={`scrollbar-none flex h-full flex-col-reverse overflow-y-auto overscroll-contain contain-strict ${fades ? 'mask-[linear-gradient(to_bottom,transparent,black_7%)]' : ''}`}
        onScroll={onScroll}
      >
        <ol {...gestures} class="mb-auto flex flex-col gap-2 px-4 pt-2.5 pb-2">
          {shown.current.map((line) => (
            <MessageCard key={line.key} room={room} line={line} />
          ))}
        </ol>
      </div>
      {hasNews.value && (
        <button
          type="button"
          class="pressable touch-target absolute inset-s-4 bottom-2.5 h-6 w-22.5 rounded-full bg-white text-2xs text-[#E55252]"
          onClick={showNews}
        >
          {lookupMessage('channel_msg_scroll_to_bottom_button')}
        </button>
      )}
      {children}
    </div>
  );
}
