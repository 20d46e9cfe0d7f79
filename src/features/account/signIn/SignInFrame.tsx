import type { ComponentChildren } from 'preact';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { WelcomeLight } from './WelcomeLight';

interface SignInFrameProps {
  title: string;
  /** What to do here, or where the code went */
  info?: ComponentChildren;
  children: ComponentChildren;
}

/** The common look of the pages on the way in. */
export function SignInFrame({ title, info, children }: SignInFrameProps) {
  return (
    <div class="relative isolate flex size-full flex-col [--top-bar-ground:transparent]">
      <WelcomeLight />
      <ThemedTopBar title={title} />
      <form
        class="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-8 pt-6 pb-[calc(env(safe-area-inset-bottom)+24px)]"
        onSubmit={(event) => event.preventDefault()}
      >
        {info && <p class="whitespace-pre-line text-center text-ink-quiet text-sm">{info}</p>}
        {children}
      </form>
    </div>
  );
}
