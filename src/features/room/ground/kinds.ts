import { computed, type ReadonlySignal } from '@preact/signals';
import { type RoomFeature, roomHas, roomKindOf } from '#core/roomKinds';
import type { MicMode } from '#proto/core/enums_pb';

/** Tells parts of a room where they are: `info.has('films')`, or `info.kind` for what only one kind does. */
export const createKind = (micMode: ReadonlySignal<MicMode>) => ({
  /** What people call such a room */
  kind: computed(() => roomKindOf(micMode.value)),
  /** Whether rooms of this kind have it */
  has: (feature: RoomFeature): boolean => roomHas(micMode.value, feature),
});
