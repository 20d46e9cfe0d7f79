import { signal } from '@preact/signals';

/** Orders that wait for the signed-in person: to be accepted, or to be paid. Those that came last stand first. */
export const waitingOrderIds = signal<readonly string[]>([]);
