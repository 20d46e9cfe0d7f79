/** Whether the person asked the system for less motion. What moves by itself, stays still then. */
export const wantsStillness = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;
