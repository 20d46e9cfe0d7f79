import { topPage } from '#core/pages';
import { currentHomeTab, isHomeFilled } from '#core/pages/home';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { isForeground } from '#platform/foreground';
import { whenIdle } from '#platform/idle';
import { localTexts } from '#platform/localTexts';
import { LAST_LOOK, type LastLook, stylesOfPage } from './lastLook';

/** Keeps what home looks like, for the next start: once it has its rooms, and again whenever the person turns away from the app there. */
export function keepLastLook(scope: Scope): void {
  watch(scope, () => {
    if (!currentUserId.value) return undefined;
    const session = sessionScope();
    session.own(() => localTexts.remove(LAST_LOOK));
    return watch(session, () => {
      if (isHomeFilled.value && !isForeground.value) keep();
      else if (isHomeFilled.value) void whenIdle().then(() => session.ended || keep());
    });
  });
}

function keep() {
  const home = document.querySelector('.layer[data-page="main"][data-state="shown"]:not([inert])');
  const isSeen = topPage.peek()?.name === 'main' && currentHomeTab.peek() === 'entertainment';
  const isAtTop = home && ![...home.querySelectorAll('ul')].some((list) => list.parentElement?.scrollTop);
  if (!home || !isSeen || !isAtTop) return;
  const copy = seenOf(home);
  copy.removeAttribute('data-page'); // it isn't one
  const look: LastLook = { html: copy.outerHTML, dir: document.dir, width: innerWidth, styles: stylesOfPage() };
  try {
    localTexts.set(LAST_LOOK, JSON.stringify(look));
  } catch {
    localTexts.remove(LAST_LOOK); // no room for it
  }
}

/** A copy without what lies below the screen, or in a tab that isn't shown. */
function seenOf(element: Element): Element {
  const copy = element.cloneNode(false) as Element;
  for (const child of element.childNodes) {
    if (!(child instanceof Element)) copy.append(child.cloneNode());
    else if (child.getAttribute('data-state') !== 'covered' && child.getBoundingClientRect().top < innerHeight) copy.append(seenOf(child));
  }
  return copy;
}
