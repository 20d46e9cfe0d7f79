import type { ComponentChildren } from 'preact';
import { useEffect, useRef } from 'preact/hooks';

interface VisibilityWatchProps {
  /** How much of the content has to be on the screen, from 0 (any of it) to 1 */
  over?: number;
  /** Told whether the content is on the screen: once at the start, then at each change. */
  onChange: (visible: boolean) => void;
  class?: string;
  children: ComponentChildren;
}

export function VisibilityWatch({ over = 0, onChange, class: className, children }: VisibilityWatchProps) {
  const box = useRef<HTMLDivElement>(null);
  const tell = useRef(onChange);
  tell.current = onChange;

  useEffect(() => {
    const isSeen = ({ isIntersecting, intersectionRatio }: IntersectionObserverEntry) =>
      isIntersecting && (!over || intersectionRatio > over);
    const observer = new IntersectionObserver((entries) => tell.current(isSeen(entries.at(-1)!)), { threshold: over });
    observer.observe(box.current!);
    return () => observer.disconnect();
  }, []);

  return (
    <div ref={box} class={className}>
      {children}
    </div>
  );
}
