/** Writes a number onto the icon of the installed app; 0 takes it away. Not every device has one. */
export function numberIcon(count: number): void {
  const { navigator } = globalThis;
  const done = count > 0 ? navigator?.setAppBadge?.(count) : navigator?.clearAppBadge?.();
  done?.catch(() => {}); // not installed
}
