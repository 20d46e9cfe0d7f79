/** Films are wide: without the browser's bars the phone shows them across, where it can. */
export async function turnWholeScreen(viewer: Element): Promise<void> {
  if (document.fullscreenElement) return document.exitFullscreen();
  await viewer.requestFullscreen();
  const orientation = screen.orientation as ScreenOrientation & { lock?: (wanted: 'landscape') => Promise<void> };
  await orientation.lock?.('landscape').catch(() => {});
}
