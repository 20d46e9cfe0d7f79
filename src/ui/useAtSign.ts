import { type ReadonlySignal, useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';

/** Tells that an "@" was typed at the end of a text: it asks whom it is meant for. */
export function useAtSign(text: ReadonlySignal<string>, onTyped: (text: string) => void): void {
  const before = useRef(text.peek());
  useSignalEffect(() => {
    const now = text.value;
    const isTyped = now.length > before.current.length;
    before.current = now;
    if (isTyped && now.endsWith('@')) onTyped(now);
  });
}
