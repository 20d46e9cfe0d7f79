/** Where the device can. */
export const vibrate = (ms: number): void => void globalThis.navigator?.vibrate?.(ms);
