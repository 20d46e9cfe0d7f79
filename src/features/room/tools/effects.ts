import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { track } from '#core/tracking/track';
import type { Room } from '../room';

/** Which gifts may fill the screen with their effects. */
export type GiftEffectMode = 'showAll' | 'expensive' | 'closeAll';
export const giftEffectModes: readonly GiftEffectMode[] = ['showAll', 'expensive', 'closeAll'];

const giftKey = () => `channel_gift_effect_${currentUserId.value}`;
const rideKey = () => `channel_ride_effect_${currentUserId.value}`;

export const giftEffectMode = (): GiftEffectMode => giftEffectModes[preferenceStore.get(giftKey(), 0)] ?? 'showAll';
export const setGiftEffectMode = (mode: GiftEffectMode) => preferenceStore.set(giftKey(), giftEffectModes.indexOf(mode));

/** Whether the vehicles in which people arrive cross the screen. */
export const showsRides = (): boolean => preferenceStore.get(rideKey(), true);
export const setShowsRides = (shown: boolean) => preferenceStore.set(rideKey(), shown);

export const areEffectsReduced = (): boolean => giftEffectMode() !== 'showAll' || !showsRides();

/** Shows the room without effects and banners, or with them again. */
export function setCleanMode({ id, isClean }: Room, isOn: boolean): void {
  isClean.value = isOn;
  track('change_room_effect_setting', { type: 'fresh', result: isOn ? 'on' : 'off', room_id: Number(id) });
}
