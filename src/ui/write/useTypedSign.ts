import { type ReadonlySignal, useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';

/** Whether nothing but the sign was put into a text, wherever that was. */
export function isJustTyped(sign: string, before: string, now: string): boolean {
  if (now.length !== before.length + sign.length) return false;
  let same = 0;
  while (same < before.length && before[same] === now[same]) same++;
  return now === before.slice(0, same) + sign + before.slice(same);
}

/** Tells that a sign was typed: an "@" asks whom a text is meant for, a "#" what it is about. */
export function useTypedSign(sign: '@' | '#', text: ReadonlySignal<string>, onTyped: () => void): void {
  const before = useRef(text.peek());
  useSignalEffect(() => {
    const now = text.value;
    const isTyped = isJustTyped(sign, before.current, now);
    before.current = now;
    if (isTyped) onTyped();
  });
}
