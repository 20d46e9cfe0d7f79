import { openPage } from '#core/pages';
import { openChatsInRoom } from '#features/chat';
import { greetingEntrance } from '#features/chat/greetings/greetings';
import { unreadTotal } from '#features/chat/list/chatList';
import { hasAnyUnread } from '#features/quick-chats/catalogue';
import { mayOpenMusic, openMusic } from '#features/room-media/music/NowPlaying';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import { CloseToTalk, MicMode } from '#proto/core/enums_pb';
import { runWithLoading, showLocalizedToast, showRequestError } from '#ui/overlay';
import type { PictureName } from '#ui/pictures/names';
import type { Room } from '../room';
import { openMicManageSheet } from '../seats/managing/MicManagement';
import { openMicModeSheet } from '../seats/managing/MicModeSheet';
import { toggleRoomLock } from '../settings/lockRoom';
import { updateRoom } from '../settings/updateRoom';
import { mayManageSeats, micManagementMark, soundSettingMark } from './newMarks';
import { openRoomDescription } from './roomTexts';

/** One of the things that can be done with the room as a whole. */
export interface RoomTool {
  title: PlainMessageKey;
  /** What stands there instead of the title */
  label?: (room: Room) => string;
  picture: PictureName;
  /** For a tool that switches something: how it looks while that is off. */
  offPicture?: PictureName;
  isOn?: (room: Room) => boolean;
  /** Tells that something here is new to the person. */
  mark?: { isDue(): boolean; clear?(): void };
  /** How much waits there */
  count?: () => number;
  isVisible: (room: Room) => boolean;
  run: (room: Room) => unknown;
}

const { LOBBY_MODE, ENTERTAINMENT_MODE, KTV_MODE, YOUTUBE_MODE, HIGH_AUDIO_QUALITY_MODE, MINI_GAME_MODE, ORDER_MODE } = MicMode;
const managed: readonly MicMode[] = [LOBBY_MODE, ENTERTAINMENT_MODE, KTV_MODE, YOUTUBE_MODE, HIGH_AUDIO_QUALITY_MODE, MINI_GAME_MODE];
const described: readonly MicMode[] = [KTV_MODE, ENTERTAINMENT_MODE, HIGH_AUDIO_QUALITY_MODE, MINI_GAME_MODE];

const manages = ({ roles }: Room) => roles.isManager.value;
const hasMode = ({ info }: Room, ...modes: readonly MicMode[]) => modes.includes(info.micMode.value);

/** The seats beyond the host's and the boss's, if somebody sits there. */
const takenSeats = ({ seats }: Room) => seats.all.peek().filter(({ micUid }, position) => micUid > 0n && position > 1);

async function clearSeats(room: Room) {
  for (const { micId } of takenSeats(room)) await room.seats.removeFrom(micId);
}

/** In the order in which they are offered. */
const tools: readonly RoomTool[] = [
  {
    title: 'channel_topic_title',
    picture: 'assets/channel/ic_room_more_topic.webp',
    isVisible: (room) => hasMode(room, ...described),
    run: (room) => void openRoomDescription(room),
  },
  {
    title: 'contact_title_tab_group',
    picture: 'assets/channel/ic_room_more_me_group.webp',
    isVisible: (room) => hasMode(room, ...described),
    run: async (room) => void (await import('./RoomGroups')).openRoomGroups(room),
  },
  {
    title: 'channel_message',
    picture: 'assets/channel/ic_54_room_message.webp',
    count: () => unreadTotal.value,
    isVisible: () => true,
    run: () => void openChatsInRoom(),
  },
  {
    title: 'close_friend_batch_greet_dialog_title',
    picture: 'assets/channel/channel_find_newer.webp',
    isVisible: () => greetingEntrance.value?.newerListEnter ?? false,
    run: async () => void (await import('#features/chat/greetings/NewcomerSheet')).openNewcomerSheet(),
  },
  {
    title: 'lock_room',
    picture: 'assets/channel/ic_54_room_lockroom.webp',
    offPicture: 'assets/channel/room_lock_off.webp',
    isOn: ({ info }) => info.isLocked.value,
    // Who looks after the room tells its friends how to get in.
    label: ({ info }) => /^\d{4}$/.exec(info.password.value)?.[0] ?? '',
    isVisible: manages,
    run: (room) => void toggleRoomLock(room),
  },
  {
    title: 'channel_mic_mode',
    picture: 'assets/channel/ic_54_room_switchmic.webp',
    isVisible: (room) => manages(room) && hasMode(room, LOBBY_MODE),
    run: (room) => void openMicModeSheet(room),
  },
  {
    title: 'automatic_lock_mic',
    picture: 'assets/channel/room_lockmic_on.webp',
    offPicture: 'assets/channel/room_lockmic_off.webp',
    isOn: ({ seats }) => seats.autoLock.value,
    isVisible: (room) => manages(room) && !hasMode(room, ...managed),
    async run({ seats }) {
      const isOn = !seats.autoLock.peek();
      await seats.setAutoLock(isOn);
      showLocalizedToast(isOn ? 'channel_automatic_on_toast' : 'channel_automatic_off_toast');
    },
  },
  {
    title: 'channel_mic_manage',
    picture: 'assets/channel/room_lockmic_on.webp',
    mark: micManagementMark,
    isVisible: mayManageSeats,
    run: (room) => void openMicManageSheet(room),
  },
  {
    title: 'forbid_publish_channel_msg',
    picture: 'assets/channel/ic_54_room_closescreen.webp',
    offPicture: 'assets/channel/room_clearscreen_off.webp',
    isOn: ({ info }) => info.isChatClosed.value,
    isVisible: manages,
    run: ({ id, info }) => updateRoom(id, { closeToTalk: info.isChatClosed.peek() ? CloseToTalk.ALL_ALLOWED : CloseToTalk.NOT_ALLOWED }),
  },
  {
    title: 'channel_no_picture',
    picture: 'assets/channel/ic_54_room_picture_on.webp',
    offPicture: 'assets/channel/room_nopicture_off.webp',
    isOn: ({ info }) => info.areFiguresProhibited.value,
    isVisible: manages,
    run: ({ id, info }) => updateRoom(id, { prohibitionOfFigure: !info.areFiguresProhibited.peek() }),
  },
  {
    title: 'channel_music',
    picture: 'assets/channel/channel_more_function_music.png',
    isVisible: mayOpenMusic,
    run: openMusic,
  },
  {
    title: 'channel_video_btn_play_text',
    picture: 'assets/channel/ic_48_playvideo.webp',
    isVisible: (room) => manages(room) && room.films.isCinema.value,
    run: async (room) => {
      if (!room.films.mayOperate.peek()) return showLocalizedToast('channel_video_play_no_permission');
      void (await import('#features/room-media/films/FilmSheet')).openFilmSheet(room);
    },
  },
  {
    title: 'quick_chat_setting_page_title',
    picture: 'assets/channel/channel_bottom_icon_voiceball.webp',
    mark: { isDue: hasAnyUnread },
    isVisible: ({ seats }) => seats.mine.value !== undefined,
    run: async (room) => void (await import('#features/quick-chats/openQuickChats')).openQuickChats(room),
  },
  {
    title: 'volume_setting',
    picture: 'assets/channel/music_volume_plus.png',
    mark: soundSettingMark,
    isVisible: ({ sound }) => sound.ownVoice !== undefined,
    run: async ({ sound, microphone }) =>
      void (await import('#features/room-media/VolumeSheet')).openVolumeSheet(sound, microphone.isSeated),
  },
  {
    title: 'feed_back',
    picture: 'assets/channel/ic_54_room_feedback.webp',
    isVisible: () => true,
    run: () => void openPage('mySettingFeedback'),
  },
  {
    title: 'ladder_channel_clear_mic',
    picture: 'assets/channel/ic_54_room_mic_off.webp',
    isVisible: (room) => manages(room) && hasMode(room, ORDER_MODE),
    run: clearSeats,
  },
  {
    title: 'batch_lock',
    picture: 'assets/channel/room_lock_all_mic2.webp',
    isVisible: (room) => manages(room) && hasMode(room, ORDER_MODE),
    async run(room) {
      await clearSeats(room);
      await room.seats.setAll(MicStatus.LOCK);
    },
  },
  {
    title: 'batch_unlock',
    picture: 'assets/channel/room_unlock_all_mic2.webp',
    isVisible: (room) => manages(room) && hasMode(room, ORDER_MODE),
    run: ({ seats }) => seats.setAll(MicStatus.NORMAL),
  },
];

/** What this person can do with this room now. */
export const roomToolsFor = (room: Room): readonly RoomTool[] => tools.filter(({ isVisible }) => isVisible(room));

export function runTool(room: Room, { run, mark }: RoomTool): Promise<unknown> {
  mark?.clear?.();
  return runWithLoading(async () => run(room)).catch(showRequestError);
}

export const toolLabel = ({ title, label }: RoomTool, room: Room): string => label?.(room) || lookupMessage(title);
