import type { ComponentChildren } from 'preact';

interface LimitPanelProps {
  label: string;
  /** A tap beside it; without it only its own buttons lead on. */
  onTapBeside?: () => void;
  class?: string;
  children: ComponentChildren;
}

/** Lies over the lower half of a conversation that can't go on, and dims the rest. */
export const LimitPanel = ({ label, onTapBeside, class: className = '', children }: LimitPanelProps) => (
  <div class="absolute inset-0 z-10 flex animate-appear-late flex-col justify-end bg-black/50">
    <button type="button" tabIndex={-1} aria-hidden="true" class="min-h-0 flex-1" onClick={onTapBeside} />
    <section
      role="dialog"
      aria-label={label}
      class={`relative max-h-[85%] overflow-y-auto rounded-t-sheet px-4 pb-[calc(env(safe-area-inset-bottom)+24px)] ${className}`}
    >
      {children}
    </section>
  </div>
);
