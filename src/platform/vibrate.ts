/** Browsers let a page do it only after the person has touched it. */
export const canVibrate = (): boolean =>
  Boolean(globalThis.navigator?.vibrate) && globalThis.navigator.userActivation?.hasBeenActive !== false;

/** Where the device can: for so many milliseconds, or by turns on and off. */
export const vibrate = (pattern: number | number[]): void => void globalThis.navigator?.vibrate?.(pattern);
