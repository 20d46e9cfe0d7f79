import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { type Scope, setScopedTimeout } from '#core/scope';
import type { Conversation } from './conversation';

/** How long, in milliseconds, the page waits for its messages before it shows itself without them */
const PATIENCE = 100;

/** A conversation's whole page. It is drawn once, with its messages: laying it out without them first takes as long again. */
export function Frame({ chat, scope, children }: { chat: Conversation; scope: Scope; children: ComponentChildren }) {
  const isSlow = useSignal(false);
  useState(() => setScopedTimeout(scope, () => (isSlow.value = true), PATIENCE));
  if (!chat.isLoaded.value && !isSlow.value) return <div class="size-full bg-fill" />;
  return <div class="relative flex size-full flex-col bg-fill">{children}</div>;
}

/** What may stand above and below the messages, as long as there is room for both */
export const Besides = ({ children }: { children: ComponentChildren }) => <div class="contents lowest:hidden">{children}</div>;

/** The messages, with what lies over and behind them */
export const Middle = ({ children }: { children: ComponentChildren }) => (
  <div class="relative isolate flex min-h-0 flex-1 flex-col">{children}</div>
);
