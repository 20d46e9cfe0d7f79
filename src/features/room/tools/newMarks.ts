import { signal } from '@preact/signals';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import type { Room } from '../room';

/** A red dot that stays until the person has once opened what it stands at. */
function createNewMark(name: string) {
  const changes = signal(0);
  const key = () => `${name}_${currentUserId.value}`;
  return {
    isDue(): boolean {
      void changes.value;
      return preferenceStore.get(key(), true);
    },
    clear() {
      preferenceStore.set(key(), false);
      changes.value++;
    },
  };
}

export const giftMark = createNewMark('gift_entrance');

/** The same at a tool behind "more", which then has one too. */
const toolMark = (name: string, isFor: (room: Room) => boolean) => ({ ...createNewMark(name), isFor });

export const micManagementMark = toolMark(
  'mic_manage',
  ({ roles, info, seats }) =>
    roles.isManager.value && (info.has('seatSettings') || (info.has('seatQueue') && seats.spaceMode.value !== MicSpaceMode.RANK_MODE)),
);
export const soundSettingMark = toolMark('sound_setting', ({ sound }) => sound.ownVoice !== undefined);

/** Whether something behind "more" waits to be found by those who look after the room. */
export const hasNewTools = (room: Room): boolean =>
  room.roles.isManager.value && [micManagementMark, soundSettingMark].some((mark) => mark.isFor(room) && mark.isDue());
