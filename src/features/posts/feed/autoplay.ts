import { isDataCostly } from '#platform/connection/network';
import { shownRoomFilms } from '#ui/media/heardVideo';
import { wantsStillness } from '#ui/motion';

/** One film plays at a time. */
let current: HTMLVideoElement | undefined;

/** Films start by themselves only where that costs nothing, and for people who want things to move. */
const mayStart = () => !isDataCostly() && !shownRoomFilms.peek() && !wantsStillness();

/** Does something whenever a list has rested that long with the element in its middle. */
export function onRest(element: Element, ms: number, action: () => void): () => void {
  let isInMiddle = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function wait() {
    clearTimeout(timer);
    if (isInMiddle) timer = setTimeout(action, ms);
  }
  const middle = new IntersectionObserver(
    (entries) => {
      isInMiddle = entries.at(-1)!.isIntersecting;
      wait();
    },
    { rootMargin: '-50% 0px' },
  );
  middle.observe(element);
  document.addEventListener('scroll', wait, { capture: true, passive: true });
  return () => {
    clearTimeout(timer);
    middle.disconnect();
    document.removeEventListener('scroll', wait, { capture: true });
  };
}

/** Starts a film without sound when its list comes to rest with it in the middle, and pauses it out of view. */
export function playInMiddle(video: HTMLVideoElement): () => void {
  const stopWaiting = onRest(video.closest('article') ?? video, 500, () => {
    // Another page may have come over the list meanwhile.
    if (!video.paused || !mayStart() || video.closest('[inert], [data-state=covered]')) return;
    if (current !== video) current?.pause();
    current = video;
    video.muted = true;
    video.play().catch(() => {}); // the browser wants a tap first, and there is a mark to tap
  });
  const view = new IntersectionObserver((entries) => entries.at(-1)!.isIntersecting || video.pause());
  view.observe(video);
  return () => {
    stopWaiting();
    view.disconnect();
    if (current === video) current = undefined;
  };
}
