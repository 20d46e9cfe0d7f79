const REST_MS = 500;
/** One film plays at a time. */
let current: HTMLVideoElement | undefined;

/** Films start by themselves only where that costs nothing, and for people who want things to move. */
function mayStart(): boolean {
  const { connection } = navigator as { connection?: { type?: string; saveData?: boolean } };
  const isCostly = connection?.type === 'cellular' || connection?.saveData;
  return !isCostly && !matchMedia('(prefers-reduced-motion: reduce)').matches;
}

/** Starts a film without sound when its list comes to rest with it in the middle, and pauses it out of view. */
export function playInMiddle(video: HTMLVideoElement): () => void {
  let isInMiddle = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function start() {
    if (!video.paused || !mayStart()) return;
    if (current !== video) current?.pause();
    current = video;
    video.muted = true;
    video.play().catch(() => {}); // the browser wants a tap first, and there is a mark to tap
  }
  function waitForRest() {
    clearTimeout(timer);
    if (isInMiddle) timer = setTimeout(start, REST_MS);
  }
  const middle = new IntersectionObserver(
    (entries) => {
      isInMiddle = entries.at(-1)!.isIntersecting;
      waitForRest();
    },
    { rootMargin: '-50% 0px' },
  );
  const view = new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting || video.pause());
  middle.observe(video.closest('article') ?? video);
  view.observe(video);
  document.addEventListener('scroll', waitForRest, { capture: true, passive: true });
  return () => {
    clearTimeout(timer);
    middle.disconnect();
    view.disconnect();
    document.removeEventListener('scroll', waitForRest, { capture: true });
    if (current === video) current = undefined;
  };
}
