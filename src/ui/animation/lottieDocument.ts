import type { DrawnPicture } from './composition';

const pictures = new Map<string, DrawnPicture>();

/** What the next animation finds under the addresses of its pictures. */
export function providePictures(drawn: ReadonlyMap<string, DrawnPicture>): void {
  for (const [address, picture] of drawn) pictures.set(address, picture);
}

/** Stands for an `<img>`. */
export class PictureElement extends EventTarget {
  drawn: DrawnPicture | undefined;
  set src(address: string) {
    this.drawn = pictures.get(address);
    pictures.delete(address);
    queueMicrotask(() => this.dispatchEvent(new Event('load')));
  }
}

// The little that the player of Lottie files asks of a page, for a worker has none.
Object.assign(globalThis, {
  window: globalThis,
  document: {
    readyState: 'complete',
    createElement: (tag: string) => (tag === 'img' ? new PictureElement() : new OffscreenCanvas(1, 1)),
    getElementsByClassName: () => [],
    getElementsByTagName: () => [],
  },
});
