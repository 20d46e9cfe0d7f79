import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';

interface VisibilityWatchProps {
  /** Told whether any of the content is on the screen: once at the start, then at each change. */
  onChange: (visible: boolean) => void;
  class?: string;
  children: ComponentChildren;
}

export function VisibilityWatch({ onChange, class: className, children }: VisibilityWatchProps) {
  const box = useRef<HTMLDivElement>(null);
  const tell = useRef(onChange);
  tell.current = onChange;

  useEffect(() => {
    const observer = new IntersectionObserver((entries) => tell.current(entries.at(-1)!.isIntersecting));
    observer.observe(box.current!);
    return () => observer.disconnect();
  }, []);

  return (
    <div ref={box} class={className}>
      {children}
    </div>
  );
}
