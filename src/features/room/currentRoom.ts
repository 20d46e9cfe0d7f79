import { computed, signal } from '@preact/signals';
import type { Room } from './room';

/** The room that the person is in, also while its page is minimised. */
export const currentRoom = signal<Room | undefined>(undefined);

/** 0n outside a room. */
export const currentRoomId = computed(() => currentRoom.value?.id ?? 0n);
