import { useEffect, useState } from 'preact/hooks';
import { lessMotion, wantsStillness } from '../motion';

/** Whether an element is worth moving: it is in view, in a page that shows, on a device that wants motion. */
export function useMotion(element: { readonly current: Element | null }): boolean {
  const [isInView, setInView] = useState(false);
  const [isWanted, setWanted] = useState(wantsMotion);

  useEffect(() => {
    if (!element.current) return undefined;
    const observer = new IntersectionObserver((entries) => setInView(entries.at(-1)!.isIntersecting));
    observer.observe(element.current);
    const update = () => setWanted(wantsMotion());
    document.addEventListener('visibilitychange', update);
    lessMotion().addEventListener('change', update);
    return () => {
      observer.disconnect();
      document.removeEventListener('visibilitychange', update);
      lessMotion().removeEventListener('change', update);
    };
  }, [element]);
  return isInView && isWanted;
}

const wantsMotion = () => !wantsStillness() && !document.hidden;
