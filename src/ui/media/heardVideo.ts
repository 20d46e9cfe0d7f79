import { signal } from '@preact/signals';

/** A video that the person has opened plays, with its sound. What sounds in the background makes way for it. */
export const isVideoHeard = signal(false);

/**
 * In how many places the film of a room is shown: nothing else moves by itself meanwhile. It is two for a moment when the
 * room is minimised, and the film goes on elsewhere before its page has gone.
 */
export const shownRoomFilms = signal(0);
