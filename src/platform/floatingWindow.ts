interface PictureInPicture {
  requestWindow(options: { width: number; height: number }): Promise<Window>;
}
const pictureInPicture = (globalThis as { documentPictureInPicture?: PictureInPicture }).documentPictureInPicture;

/** Whether the browser has windows that stay on top of all others. */
export const hasFloatingWindows = pictureInPicture !== undefined;

export interface FloatingWindow {
  /** Where to draw; it has the look of the app's own page. */
  readonly place: HTMLElement;
  close(): void;
}

/** Opens the one window that stays on top, in place of the one before. Only a tap of the person may ask for it. */
export async function openFloatingWindow(size: { width: number; height: number }, onClosed: () => void): Promise<FloatingWindow> {
  if (!pictureInPicture) throw new Error('this browser has no window that stays on top');
  const opened = await pictureInPicture.requestWindow(size);
  const { document: page } = opened;
  for (const sheet of document.querySelectorAll('style, link[rel="stylesheet"]')) page.head.append(sheet.cloneNode(true));
  const { lang, dir, className } = document.documentElement;
  Object.assign(page.documentElement, { lang, dir, className });
  opened.addEventListener('pagehide', onClosed, { once: true });
  return { place: page.body, close: () => opened.close() };
}
