import { signal } from '@preact/signals';

/** What the person came for and sees once they are signed in: "channel_live?channel_id=600378" */
export const waitingAddresses = signal<readonly string[]>([]);
