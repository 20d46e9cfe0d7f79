/*
 * Gives entries that aren't single chats the same shape as a chat row: picture, title and time
 * above, a free line and a badge below. It keeps no state; callers decide what the lower line says
 * and what a tap does.
 */
import type { ComponentChildren } from 'preact';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { chatTimeText } from '../conversation/messageTime';

interface EntranceProps {
  /**
   * Drawn at a fixed size and never squeezed by a long title.
   */
  icon: PictureName;
  title: string;
  /** When something last came there */
  time: number;
  /** How much waits there */
  badge: ComponentChildren;
  onTap: () => void;
  /**
   * Takes the width that the badge leaves over, so long text in it should be able to truncate.
   */
  children: ComponentChildren;
}

/** A row among the chats that isn't one: it leads to several people at once. */
export const Entrance = ({ icon, title, time, badge, onTap, children }: EntranceProps) => (
  <button
    type="button"
    class="pressable flex min-h-18 w-full select-none items-center gap-3 px-4 py-2 text-start -outline-offset-2 active:bg-fill"
    onClick={onTap}
  >
    <Picture name={icon} class="size-13.5 shrink-0" />
    <span class="flex min-w-0 flex-1 flex-col gap-1">
      <span class="flex items-center gap-3">
        <span class="min-w-0 flex-1 truncate font-semibold text-base">{title}</span>
        <time class="shrink-0 text-2xs text-ink-quiet">{chatTimeText(time)}</time>
      </span>
      <span class="flex min-h-4.5 items-center gap-1 text-ink-quiet text-xs">
        <span class="flex min-w-0 flex-1 items-center gap-0.5">{children}</span>
        {badge}
      </span>
    </span>
  </button>
);
