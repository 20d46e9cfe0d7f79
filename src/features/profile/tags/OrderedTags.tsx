/*
 * Renders the chosen tags as buttons that can be dragged, moved by key or removed. The component
 * keeps no order of its own: it reports each move by positions, and the owner has to pass the
 * reordered tags back in. While a drag lasts, a ref remembers where the held tag stands, and
 * pointer moves anywhere on the list are measured against the tags' places.
 */
import { useRef } from 'preact/hooks';
import { lookupMessage } from '#l10n';
import type { Tag } from '#proto/core/tags/tag_pb';
import { Picture } from '#ui/pictures/Picture';

interface OrderedTagsProps {
  tags: readonly Tag[];
  /**
   * Both are positions in tags; to is where the tag stands after the move, not a gap between two
   * others.
   */
  onMove: (from: number, to: number) => void;
  onRemove: (id: string) => void;
}

/**
 * Keys that are not listed here count as a step of 0 in moveByKey, and so do nothing.
 */
const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 };

/** Tags in lines, dragged into the order that their owner wants, or moved with the arrow keys. */
export function OrderedTags({ tags, onMove, onRemove }: OrderedTagsProps) {
  const list = useRef<HTMLUListElement>(null);
  // A ref, since a change of it needs no new render and the next pointer event has to see it at
  // once. Undefined means that nothing is held; 0 is a valid position, so it must not be tested
  // for truthiness.
  const held = useRef<number>(undefined);

  function drag({ clientX, clientY }: PointerEvent) {
    // Pointer moves also arrive when a mouse merely passes over the list.
    if (held.current === undefined) return;
    // The list has one child for each tag, in the same order, so a child's index is a position in
    // tags. In the gaps between them nothing is found, and the result is -1.
    const over = [...list.current!.children].findIndex((place) => {
      const { left, right, top, bottom } = place.getBoundingClientRect();
      return clientX > left && clientX < right && clientY > top && clientY < bottom;
    });
    if (over < 0 || over === held.current) return;
    onMove(held.current, over);
    // The held tag now stands at its new place. With A, B, C and A held, a move over C reports 0
    // to 2 and gives B, C, A; held must become 2, or the next move would take B along.
    held.current = over;
  }
  function moveByKey(event: KeyboardEvent, from: number) {
    const to = from + (steps[event.key] ?? 0);
    // Before the first and after the last tag there is nothing in tags, so a step past either end
    // is ignored, and the key keeps its usual effect.
    if (to === from || !tags[to]) return;
    // Otherwise the arrow key would scroll the page as well.
    event.preventDefault();
    onMove(from, to);
  }
  const release = () => {
    held.current = undefined;
  };

  return (
    <ul
      ref={list}
      class="flex flex-wrap gap-2"
      onPointerMove={drag}
      onPointerUp={release}
      onPointerCancel={release}
      onLostPointerCapture={release}
    >
      {tags.map(({ id, localizedName }, index) => (
        <li key={id} class="flex min-h-9 items-center rounded-full bg-accent/20 font-semibold text-xs">
          <button
            type="button"
            aria-label={`${lookupMessage('control_move')}: ${localizedName}`}
            class="min-h-9 cursor-grab touch-none rounded-full ps-4 pe-2"
            onPointerDown={() => {
              held.current = index;
            }}
            onKeyDown={(event) => moveByKey(event, index)}
          >
            {localizedName}
          </button>
          <button
            type="button"
            aria-label={`${lookupMessage('control_remove')}: ${localizedName}`}
            class="touch-target pe-3"
            onClick={() => onRemove(id)}
          >
            <Picture name="assets/common/ic_general_close.webp" class="size-3" />
          </button>
        </li>
      ))}
    </ul>
  );
}
