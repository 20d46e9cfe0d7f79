import { signal } from '@preact/signals';
import { begunText } from '#core/store/begun';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import type { Ground } from '../ground/ground';

/** Whether the bar for writing is open, and what other parts of the room want in it. */
export function createInputPanel({ id, chat, scope }: Pick<Ground, 'id' | 'chat' | 'scope'>) {
  const open = signal<'keyboard' | 'emojis' | 'seatEmojis' | undefined>();
  leaveInPeaceWhile(() => open.peek() !== undefined, scope); // who looks through the emojis touches nothing, as who rests
  const text = begunText(`room ${id}`);
  const mentioned = signal<{ uid: bigint; name: string } | undefined>();

  /** Opens the bar, unless the person may not write here: then they are told. */
  function show(panel: 'keyboard' | 'emojis' = 'keyboard'): boolean {
    if (!chat.isOpenToMe.peek()) {
      chat.tellClosed();
      return false;
    }
    open.value = panel;
    return true;
  }

  return {
    open,
    /** What has been written and not sent, also while the page of the room is closed, and after a reload. */
    text,
    /** Who is to be mentioned in the next text; the bar takes it. */
    mentioned,
    show,
    /** Offers the emojis for the own seat, which need no open chat. */
    showSeatEmojis: () => {
      open.value = 'seatEmojis';
    },
    close: () => {
      open.value = undefined;
    },
    /** Opens the bar with a person's name in it. */
    mention(uid: bigint, name: string) {
      if (show()) mentioned.value = { uid, name };
    },
  };
}
