import type { Scope } from '#core/scope';
import { comebacks } from '#platform/connection/network';

/** Browsers don't ask again for a picture that could not come: its label would stand there until the page is left. */
export function askForLatePictures(scope: Scope): void {
  const ask = (comeback: number) => {
    if (!comeback) return;
    for (const image of document.images) if (image.complete && !image.naturalWidth) image.setAttribute('src', image.src);
  };
  scope.own(comebacks.subscribe(ask));
}
