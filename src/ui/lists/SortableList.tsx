/*
 * Draws the items as a list and hands each row a grip button to place where it likes. A press on a
 * grip measures all rows into the `drag` ref; pointer moves then shift the rows through their
 * styles alone, without drawing the list again. Letting go clears those styles and reports the
 * move through `onMove`, as the arrow keys do directly. The order itself belongs to the owner, who
 * has to pass new `items` for it to change.
 */
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';

interface SortableListProps<Item> {
  items: readonly Item[];
  keyOf: (item: Item) => string;
  /** What the item is called, for who sorts without seeing */
  nameOf?: (item: Item) => string;
  /** Takes the item at `from` out and puts it where `to` is then. */
  onMove: (from: number, to: number) => void;
  class?: string;
  /** Draws a row; `grip` is what it is dragged by. */
  children: (item: Item, grip: ComponentChildren, index: number) => ComponentChildren;
}

interface Drag {
  from: number;
  to: number;
  startY: number;
  rows: HTMLElement[];
  /** Where the middle of each row was, and how high the dragged one is */
  middles: number[];
  height: number;
}

/** A short list that the person puts into their own order, by dragging, or with the arrow keys. */
export function SortableList<Item>({ items, keyOf, nameOf, onMove, class: className = '', children }: SortableListProps<Item>) {
  const list = useRef<HTMLUListElement>(null);
  const drag = useRef<Drag>(undefined);
  /** The item that the arrow keys move keeps the focus. */
  const held = useRef<string>(undefined);
  // After a move by key this finds the item at its new place and focuses its grip. With nothing
  // held, `findIndex` gives -1, no child is found and the focus stays where it is.
  useLayoutEffect(() => {
    const place = items.findIndex((item) => keyOf(item) === held.current);
    list.current?.children[place]?.querySelector<HTMLElement>('[data-grip]')?.focus();
    held.current = undefined;
  }, [items]);

  function start(event: PointerEvent, from: number) {
    // Further fingers must not replace a drag that is under way.
    if (!event.isPrimary) return;
    const rows = [...(list.current?.children ?? [])] as HTMLElement[];
    const boxes = rows.map((row) => row.getBoundingClientRect());
    // Measured once, before any row is shifted, so that `move` compares with the places at rest.
    const middles = boxes.map(({ top, height }) => top + height / 2);
    drag.current = { from, to: from, startY: event.clientY, rows, middles, height: boxes[from]!.height };
    // With the capture, moves and the release reach this grip even when the pointer has left it.
    (event.currentTarget as Element).setPointerCapture(event.pointerId);
    rows[from]!.dataset.dragged = '';
  }
  function move({ clientY }: PointerEvent) {
    const now = drag.current;
    if (!now) return;
    const { from, rows, middles, height, startY } = now;
    const middle = middles[from]! + clientY - startY;
    // Counting without the dragged row gives its index once it has been taken out, as `onMove`
    // expects. With middles at 20, 60 and 100, row 0 dragged down by 50 has its middle at 70; only
    // 60 lies above, so `to` is 1.
    now.to = middles.filter((other, index) => index !== from && other < middle).length;
    rows.forEach((row, index) => {
      // Rows between the old and the new place make room by the height of the dragged one: upwards
      // when it goes down, downwards when it goes up.
      const shift = index > from && index <= now.to ? -height : index < from && index >= now.to ? height : 0;
      row.style.translate = `0 ${index === from ? clientY - startY : shift}px`;
    });
  }
  function end({ type }: PointerEvent) {
    const now = drag.current;
    drag.current = undefined;
    if (!now) return;
    for (const row of now.rows) row.style.translate = '';
    delete now.rows[now.from]!.dataset.dragged;
    // A cancelled pointer also ends here, but leaves the order as it was.
    if (type === 'pointerup' && now.to !== now.from) onMove(now.from, now.to);
  }
  function moveByKey(event: KeyboardEvent, from: number) {
    const to = from + (event.key === 'ArrowUp' ? -1 : event.key === 'ArrowDown' ? 1 : 0);
    // Other keys leave `to` equal to `from`, and beyond either end there is no item; the key then
    // keeps its usual effect.
    if (to === from || !items[to]) return;
    event.preventDefault();
    // The key is kept rather than the index, which changes with the move.
    held.current = keyOf(items[from]!);
    onMove(from, to);
  }

  return (
    <ul ref={list} class={className}>
      {items.map((item, index) => (
        <li
          key={keyOf(item)}
          class="relative transition-[translate] data-dragged:z-1 data-dragged:shadow-float data-dragged:transition-none motion-reduce:transition-none"
        >
          {children(
            item,
            <button
              type="button"
              data-grip
              aria-label={[lookupMessage('control_move'), nameOf?.(item)].filter(Boolean).join(': ')}
              class="touch-target grid size-6 shrink-0 cursor-grab touch-none place-items-center"
              onPointerDown={(event) => start(event, index)}
              onPointerMove={move}
              onPointerUp={end}
              onPointerCancel={end}
              onKeyDown={(event) => moveByKey(event, index)}
            >
              <Picture name="assets/channel/list_tile_move.webp" class="size-6" />
            </button>,
            index,
          )}
        </li>
      ))}
    </ul>
  );
}
