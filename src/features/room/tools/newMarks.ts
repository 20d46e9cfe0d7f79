import { currentUserId } from '#core/session';
import { createNewMark } from '#core/store/newMark';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import type { Room } from '../room';

const ownMark = (name: string) => createNewMark(() => `${name}_${currentUserId.value}`, { ofDevice: true });

export const giftMark = ownMark('gift_entrance');

/** The same at a tool behind "more", which then has one too. */
const toolMark = (name: string, isFor: (room: Room) => boolean) => ({ ...ownMark(name), isFor });

export const micManagementMark = toolMark(
  'mic_manage',
  ({ roles, info, seats }) =>
    roles.isManager.value && (info.has('seatSettings') || (info.has('seatQueue') && seats.spaceMode.value !== MicSpaceMode.RANK_MODE)),
);
export const soundSettingMark = toolMark('sound_setting', ({ sound }) => sound.ownVoice !== undefined);

/** Whether something behind "more" waits to be found by those who look after the room. */
export const hasNewTools = (room: Room): boolean =>
  room.roles.isManager.value && [micManagementMark, soundSettingMark].some((mark) => mark.isFor(room) && mark.isDue());
