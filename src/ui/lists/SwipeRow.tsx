import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';

interface SwipeAction {
  icon: PictureName;
  danger?: boolean;
  onPress: () => unknown;
}

interface SwipeRowProps {
  /** What the row offers when it is pushed aside. It has to be offered elsewhere too: not everybody can swipe. */
  actions: readonly SwipeAction[];
  /** The row itself, as wide as the list */
  children: ComponentChildren;
}

/** A row of a list that can be swiped aside. */
export function SwipeRow({ actions, children }: SwipeRowProps) {
  const row = useRef<HTMLDivElement>(null);
  const shut = () => row.current?.scrollTo({ left: 0, behavior: 'smooth' });
  return (
    <div
      ref={row}
      class="scrollbar-none flex snap-x snap-mandatory overflow-x-auto overscroll-x-contain *:shrink-0"
      onPointerLeave={({ pointerType }) => pointerType === 'mouse' && shut()}
    >
      <div class="w-full snap-start">{children}</div>
      <div aria-hidden="true" class="flex snap-end">
        {actions.map(({ icon, danger, onPress }) => (
          <button
            key={icon}
            type="button"
            tabIndex={-1}
            class={`pressable grid w-18 place-items-center text-white ${danger ? 'bg-danger' : 'bg-ink-quiet'}`}
            onClick={() => {
              shut();
              void onPress();
            }}
          >
            <Picture name={icon} class="size-6" />
          </button>
        ))}
      </div>
    </div>
  );
}
