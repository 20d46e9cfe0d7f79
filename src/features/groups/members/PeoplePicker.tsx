import type { Signal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { VisibilityWatch } from '#ui/tell/VisibilityWatch';

interface PeoplePickerProps {
  people: readonly { uid: bigint; nickname: string; caption?: string }[];
  chosen: Signal<readonly bigint[]>;
  max?: number | undefined;
  onLimit: () => void;
  /** What to say when there is nobody to choose */
  empty: string;
  /** There are more people; told when the end comes into view. */
  onEnd?: (() => unknown) | undefined;
  /** Scrolls away with the people */
  header?: ComponentChildren;
}

/** A list of people of whom some can be ticked. */
export function PeoplePicker({ people, chosen, max = Number.POSITIVE_INFINITY, onLimit, empty, onEnd, header }: PeoplePickerProps) {
  function toggle(uid: bigint) {
    if (chosen.value.includes(uid)) chosen.value = chosen.value.filter((other) => other !== uid);
    else if (chosen.value.length < max) chosen.value = [...chosen.value, uid];
    else {
      chosen.value = [...chosen.value]; // drawn again, without the tick that the browser has set by itself
      onLimit();
    }
  }
  if (!people.length && !onEnd) return <EmptyStateView text={empty} class="flex-1" />;
  return (
    <div class="min-h-0 flex-1 overflow-y-auto">
      {header}
      <ul>
        {people.map(({ uid, nickname, caption }) => (
          <li key={String(uid)}>
            <label class="flex cursor-pointer items-center gap-3 px-4 py-2.5 active:bg-fill">
              <AvatarImage uid={uid} size={44} />
              <span class="flex min-w-0 flex-1 flex-col">
                <span dir="auto" class="max-w-full self-start truncate font-semibold text-sm">
                  {nickname}
                </span>
                {caption && <span class="text-ink-quiet text-xs">{caption}</span>}
              </span>
              <input type="checkbox" checked={chosen.value.includes(uid)} class="size-5 accent-accent" onChange={() => toggle(uid)} />
            </label>
          </li>
        ))}
      </ul>
      {onEnd && (
        <VisibilityWatch onChange={(visible) => void (visible && onEnd())} class="h-8">
          {null}
        </VisibilityWatch>
      )}
    </div>
  );
}
