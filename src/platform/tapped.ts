/** Whether the person has done something in the last few seconds, so that they may be waiting for what follows from it. */
export const hasJustTapped = (): boolean => navigator.userActivation?.isActive ?? true;
