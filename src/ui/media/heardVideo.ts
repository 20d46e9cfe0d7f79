import { signal } from '@preact/signals';

/** A video that the person has opened plays, with its sound. What sounds in the background makes way for it. */
export const isVideoHeard = signal(false);

/** A room shows a film to all who are in it: nothing else moves by itself meanwhile. */
export const isRoomFilmShown = signal(false);
