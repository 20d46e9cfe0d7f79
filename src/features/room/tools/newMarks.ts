import { signal } from '@preact/signals';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { MicMode } from '#proto/core/enums_pb';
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
export const micManagementMark = createNewMark('mic_manage');
export const soundSettingMark = createNewMark('sound_setting');

const { LOBBY_MODE, ENTERTAINMENT_MODE, YOUTUBE_MODE, HIGH_AUDIO_QUALITY_MODE, MINI_GAME_MODE } = MicMode;
const managed: readonly MicMode[] = [ENTERTAINMENT_MODE, YOUTUBE_MODE, HIGH_AUDIO_QUALITY_MODE, MINI_GAME_MODE];

/** Whether this person can set up the seats of this room. */
export function mayManageSeats({ roles, info, seats }: Room): boolean {
  const mode = info.micMode.value;
  return roles.isManager.value && (managed.includes(mode) || (mode === LOBBY_MODE && seats.spaceMode.value !== MicSpaceMode.RANK_MODE));
}

/** Whether something behind "more" waits to be found. */
export const hasNewTools = (room: Room): boolean =>
  room.roles.isManager.value &&
  ((mayManageSeats(room) && micManagementMark.isDue()) || (room.seats.mine.value !== undefined && soundSettingMark.isDue()));
