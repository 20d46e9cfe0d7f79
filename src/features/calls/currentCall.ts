import { signal } from '@preact/signals';
import type { Call } from './call';

/** The call that the person is in, that rings for them, or that they make. */
export const currentCall = signal<Call | undefined>(undefined);
