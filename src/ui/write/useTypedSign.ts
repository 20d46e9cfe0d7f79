import { type ReadonlySignal, useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';

/** Tells that a sign was typed at the end of a text: an "@" asks whom it is meant for, a "#" what it is about. */
export function useTypedSign(sign: '@' | '#', text: ReadonlySignal<string>, onTyped: (text: string) => void): void {
  const before = useRef(text.peek());
  useSignalEffect(() => {
    const now = text.value;
    const isTyped = now.length > before.current.length;
    before.current = now;
    if (isTyped && now.endsWith(sign)) onTyped(now);
  });
}
